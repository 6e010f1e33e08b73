import type { FeedbackAnswer, StoredFeedback } from "../../../protocol/rest/feedback-calls.ts";
import { distinctNames } from "../../../protocol/webinar/registration-rules.ts";
import type { ChartItem } from "../../core/look/chart.ts";

/** One person and what they sent, the earliest first. */
export interface Respondent {
  key: string;
  name: string;
  email: string;
  submissions: StoredFeedback[];
}

/** Groups answers by address. Whoever was last to answer first stands first. */
export function groupFeedbackRows(rows: readonly StoredFeedback[]): Respondent[] {
  const respondents = new Map<string, Respondent>();
  for (const row of [...rows].sort((one, other) => one.submittedAt - other.submittedAt)) {
    const key = row.attendeeEmail.trim().toLowerCase() || `name ${row.attendeeName.trim().toLowerCase()}`;
    const known = respondents.get(key);
    if (known) known.submissions.push(row);
    else
      respondents.set(key, { key, name: row.attendeeName || "Attendee", email: row.attendeeEmail, submissions: [row] });
  }
  return [...respondents.values()].reverse();
}

/** The questions' names and each row's answers to them. A renamed question counts as another one. */
export function answersByQuestion(rows: readonly StoredFeedback[]) {
  const keyOf = ({ questionId, questionLabel }: FeedbackAnswer) => JSON.stringify([questionId, questionLabel]);
  const questions = new Map(rows.flatMap(({ responses }) => responses.map((one) => [keyOf(one), one.questionLabel])));
  const answers = rows.map(({ responses }) => {
    const own = new Map(responses.map((one) => [keyOf(one), [one.answer].flat().join(", ")]));
    return [...questions.keys()].map((key) => own.get(key) ?? "");
  });
  return { questions: distinctNames([...questions.values()]), answers };
}

export interface QuestionFigures {
  id: string;
  question: string;
  type: string;
  answers: number;
  /** How many sent their answers without one to this question. */
  skipped: number;
  /** What can be counted, in its order. */
  items: Required<ChartItem>[];
  /** What people wrote, the latest first. */
  texts: { name: string; text: string }[];
  /** The share of those who would recommend it less that of those who wouldn't, in percent, from scores of 0 to 10. */
  npsScore?: number;
  /** The mean of the stars, with one decimal. */
  average?: number;
}

const counted = ["nps", "star_rating", "radio", "checkbox", "dropdown"];
const tenth = (value: number) => Math.round(10 * value) / 10;
const itemOf = (label: string, count: number, all: number) => ({
  label,
  count,
  share: Math.round((100 * count) / all),
});

/** Sums up the answers to each question. A question with other words counts as another one. */
export function figuresOf(rows: readonly StoredFeedback[]): QuestionFigures[] {
  const questions = new Map<string, (FeedbackAnswer & { name: string })[]>();
  for (const { attendeeName: name, responses } of rows)
    for (const answer of responses) {
      const key = JSON.stringify([answer.questionId, answer.questionLabel, answer.questionType]);
      const known = questions.get(key);
      if (known) known.push({ ...answer, name });
      else questions.set(key, [{ ...answer, name }]);
    }
  return [...questions].flatMap(([id, answers]) => {
    const first = answers[0];
    if (!first) return [];
    const { questionLabel: question, questionType: type } = first;
    const figures = { id, question, type, answers: answers.length, skipped: rows.length - answers.length };
    if (counted.includes(type)) return { ...figures, texts: [], ...totalsOf(type, answers) };
    const texts = answers.map(({ name, answer }) => ({ name, text: String(answer) })).reverse();
    return { ...figures, items: [], texts };
  });
}

function totalsOf(type: string, answers: FeedbackAnswer[]) {
  const chosen = answers.flatMap(({ answer }) => answer);
  const countedItem = (value: unknown, label = String(value)) =>
    itemOf(label, chosen.filter((one) => one === value).length, answers.length);
  if (type === "nps") {
    const scores = chosen.map(Number);
    const share = (isMeant: (score: number) => boolean) => (100 * scores.filter(isMeant).length) / scores.length;
    return {
      items: Array.from({ length: 11 }, (_, score) => countedItem(score)),
      npsScore: Math.round(share((score) => score >= 9) - share((score) => score <= 6)),
    };
  }
  const values = [...new Set(chosen)];
  if (type === "star_rating")
    return {
      items: values
        .sort((one, other) => Number(one) - Number(other))
        .map((stars) => countedItem(stars, `${String(stars)} ${stars === 1 ? "star" : "stars"}`)),
      average: tenth(chosen.reduce<number>((sum, stars) => sum + Number(stars), 0) / chosen.length),
    };
  return { items: values.map((value) => countedItem(value)).sort((one, other) => other.count - one.count) };
}

/** How many people answered how many questions. */
export function completenessOf(rows: readonly StoredFeedback[]) {
  const lengths = rows.map(({ responses }) => responses.length);
  const steps = [
    ["1-2 answers", 0, 2],
    ["3-5 answers", 3, 5],
    ["6-8 answers", 6, 8],
    ["9+ answers", 9, Infinity],
  ] as const;
  return {
    average: rows.length ? tenth(lengths.reduce((sum, length) => sum + length, 0) / rows.length) : 0,
    items: steps.map(([label, least, most]) =>
      itemOf(label, lengths.filter((length) => length >= least && length <= most).length, rows.length),
    ),
  };
}

/** The whole score in words. */
export const getNpsLabel = (score: number) =>
  score >= 50 ? "Excellent" : score >= 20 ? "Good" : score >= 0 ? "Fair" : "Poor";

/** Those who registered and have sent no feedback. */
export function missingFeedback<Person extends { email: string; status: string }>(
  people: readonly Person[],
  rows: readonly StoredFeedback[],
) {
  const heard = new Set(rows.map(({ attendeeEmail }) => attendeeEmail.trim().toLowerCase()));
  return people.filter(
    ({ email, status }) => ["confirmed", "paid"].includes(status) && !heard.has(email.trim().toLowerCase()),
  );
}
