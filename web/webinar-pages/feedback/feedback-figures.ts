import type { FeedbackAnswer, StoredFeedback } from "../../../protocol/rest/feedback-calls.ts";
import { distinctNames } from "../../../protocol/webinar/registration-rules.ts";

/** One person, and all that they sent, the earliest first. */
export interface Respondent {
  key: string;
  name: string;
  email: string;
  submissions: StoredFeedback[];
}

/** By the address; whoever was last to join them stands first. */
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

/** Names of the questions, and what each of the rows has answered to them. Who has renamed one has asked another. */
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
  /** The bars, in their order. */
  items: { label: string; count: number; share: number }[];
  /** Of a score from 0 to 10: those who would recommend it less those who wouldn't, in per cent. */
  npsScore?: number;
  /** Of stars, with one decimal. */
  average?: number;
}

const counted = ["nps", "star_rating", "radio", "checkbox", "dropdown"];
const tenth = (value: number) => Math.round(10 * value) / 10;

/** What the answers to each question add up to. Questions of other words are other questions, whatever they are about. */
export function figuresOf(rows: readonly StoredFeedback[]): QuestionFigures[] {
  const questions = new Map<string, FeedbackAnswer[]>();
  for (const answer of rows.flatMap(({ responses }) => responses)) {
    const key = JSON.stringify([answer.questionId, answer.questionLabel, answer.questionType]);
    const known = questions.get(key);
    if (known) known.push(answer);
    else questions.set(key, [answer]);
  }
  return [...questions].flatMap(([id, answers]) => {
    const first = answers[0];
    if (!first || !counted.includes(first.questionType)) return [];
    const { questionLabel: question, questionType: type } = first;
    return { id, question, type, answers: answers.length, ...totalsOf(type, answers) };
  });
}

function totalsOf(type: string, answers: FeedbackAnswer[]) {
  const chosen = answers.flatMap(({ answer }) => answer);
  const countOf = (value: unknown) => chosen.filter((one) => one === value).length;
  const itemOf = (label: string, count: number) => ({
    label,
    count,
    share: Math.round((100 * count) / answers.length),
  });
  if (type === "nps") {
    const scores = chosen.map(Number);
    const share = (isMeant: (score: number) => boolean) => (100 * scores.filter(isMeant).length) / scores.length;
    return {
      items: Array.from({ length: 11 }, (_, score) => itemOf(String(score), countOf(score))),
      npsScore: Math.round(share((score) => score >= 9) - share((score) => score <= 6)),
    };
  }
  const values = [...new Set(chosen)];
  if (type === "star_rating")
    return {
      items: values
        .sort((one, other) => Number(one) - Number(other))
        .map((stars) => itemOf(`${String(stars)} ${stars === 1 ? "star" : "stars"}`, countOf(stars))),
      average: tenth(chosen.reduce<number>((sum, stars) => sum + Number(stars), 0) / chosen.length),
    };
  return {
    items: values.map((value) => itemOf(String(value), countOf(value))).sort((one, other) => other.count - one.count),
  };
}

/** In words, for the score of the whole. */
export const getNpsLabel = (score: number) =>
  score >= 50 ? "Excellent" : score >= 20 ? "Good" : score >= 0 ? "Fair" : "Poor";

/** Who registered and has said nothing. */
export function missingFeedback<Person extends { email: string; status: string }>(
  people: readonly Person[],
  rows: readonly StoredFeedback[],
) {
  const heard = new Set(rows.map(({ attendeeEmail }) => attendeeEmail.trim().toLowerCase()));
  return people.filter(
    ({ email, status }) => ["confirmed", "paid"].includes(status) && !heard.has(email.trim().toLowerCase()),
  );
}
