/*
 * Checks the feedback sums on small sets of rows made by one helper: grouping by person, the table
 * for export, and the figures for each kind of question.
 */
import { expect, it } from "vitest";
import type { FeedbackAnswer, StoredFeedback } from "../../../protocol/rest/feedback-calls.ts";
import {
  answersByQuestion,
  completenessOf,
  figuresOf,
  groupFeedbackRows,
  missingFeedback,
} from "./feedback-figures.ts";

/**
 * The time doubles as the row's id, and the type as the question's id and label, so answers of one
 * type in different rows belong to one question.
 */
const row = (
  attendeeEmail: string,
  submittedAt: number,
  ...answers: [type: string, answer: FeedbackAnswer["answer"]][]
) =>
  ({
    feedbackId: submittedAt,
    eventId: 1,
    attendeeName: attendeeEmail,
    attendeeEmail,
    submittedAt,
    responses: answers.map(([questionType, answer]) => ({
      questionId: questionType,
      questionLabel: questionType,
      questionType,
      answer,
    })),
  }) satisfies StoredFeedback;

it("takes who answers twice for one person with two answers", () => {
  const rows = [row("Nora@x.org ", 3), row("bo@x.org", 2), row("nora@x.org", 1)];
  // By time the order is Nora, Bo, Nora. Nora was first to answer at 1 and Bo at 2, so Bo leads,
  // and case and spaces don't split Nora in two.
  const [bo, nora] = groupFeedbackRows(rows);
  expect([bo?.submissions.length, nora?.submissions.map(({ submittedAt }) => submittedAt)]).toEqual([1, [1, 3]]);
  const people = ["nora@x.org", "ida@x.org"].map((email) => ({ email, status: "paid" }));
  // Nora has answered and Sam's status doesn't count, which leaves Ida.
  expect(missingFeedback([...people, { email: "sam@x.org", status: "rejected" }], rows)).toEqual([people[1]]);
});

it("keeps the answers to two questions of one name apart", () => {
  const rows = [row("a", 1, ["nps", 10], ["text", "Tea"]), row("b", 2, ["checkbox", ["Talks", "Tea"]])];
  // With one label for all, the question ids alone keep the columns apart.
  for (const one of rows.flatMap(({ responses }) => responses)) one.questionLabel = "What did you like?";
  expect(answersByQuestion(rows)).toEqual({
    questions: ["What did you like?", "What did you like? (2)", "What did you like? (3)"],
    answers: [
      ["10", "Tea", ""],
      ["", "", "Talks, Tea"],
    ],
  });
});

it("adds up each kind of question", () => {
  const rows = [
    row("a", 1, ["nps", 10], ["star_rating", 5], ["checkbox", ["Tea", "Tokens"]], ["text", "Hi"]),
    row("b", 2, ["nps", 9], ["star_rating", 4], ["checkbox", ["Tea"]]),
    row("c", 3, ["nps", 0], ["star_rating", 4]),
  ];
  const [nps, stars, topics, texts, ...others] = figuresOf(rows);
  // Two of three scores are 9 or more and one is 6 or less: 66.7 - 33.3 gives 33.
  expect(nps?.npsScore).toBe(33);
  expect(nps?.items).toHaveLength(11);
  expect(stars).toMatchObject({ average: 4.3, items: [{ label: "4 stars", count: 2 }, { label: "5 stars" }] });
  // Shares are of the two people who answered this question, not of all three rows, so they can
  // add up to more than 100.
  expect(topics?.items).toEqual([
    { label: "Tea", count: 2, share: 100 },
    { label: "Tokens", count: 1, share: 50 },
  ]);
  expect(texts).toMatchObject({ answers: 1, skipped: 2, items: [], texts: [{ name: "a", text: "Hi" }] });
  expect(others).toEqual([]);
  // The rows hold 4, 3 and 2 answers: one falls in the first step, two in the second.
  expect(completenessOf(rows)).toMatchObject({ average: 3, items: [{ share: 33 }, { share: 67 }, {}, {}] });
});
