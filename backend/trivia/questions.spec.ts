/*
 * Tests the host's own trivia questions through the backend's calls: storing, editing, listing and
 * deleting them. Each test signs up its accounts and creates its own event, whose `eventNumber`
 * serves as the `eventId` inside questions, while deleting the event takes the inner `eventId`.
 */
import { expect, it } from "vitest";
import { testBackend } from "../testing.ts";

const backend = testBackend();

const eventOf = (token: string) => backend.createEvent({ isTriviaMode: true }, token);

/**
 * A question that is accepted as it stands. `change` is spread last, so a test replaces just the
 * fields it is about.
 */
const question = (eventId: string, change: object = {}) => ({
  questionBank: {
    eventId,
    triviaType: "normal",
    questionText: " Which planet has the shortest day? ",
    optionA: "Jupiter",
    optionB: "Mars",
    correctOption: "A",
    time: "30000",
    ...change,
  },
});

it("keeps an event's questions in their order, for its owner alone, as long as the event", async () => {
  const [hanna, ana] = [await backend.signUp("hanna@vimo.test"), await backend.signUp("ana@vimo.test")];
  const { eventId, eventNumber } = await eventOf(hanna);
  const list = (token: string) => backend.call(`/trivia/getQuestionByIdByType/${eventNumber}/normal`, undefined, token);
  const ids: string[] = [];
  for (const questionText of ["One?", "Two?"]) {
    const answer = await backend.call("/trivia/submitNewQuestion", question(eventNumber, { questionText }), hanna);
    ids.push((answer["questionBank"] as { questionId: string }).questionId);
  }
  const [questionId = "", second = ""] = ids;
  const changed = question(eventNumber, { questionId, questionText: "One and only?" });
  expect(await backend.call("/trivia/editQuestion", changed, hanna)).toMatchObject({ status: 200 });
  // The edited question keeps its first place, and the time sent as the text "30000" comes back as
  // a number.
  expect(await list(hanna)).toMatchObject({
    questionBank: [{ questionText: "One and only?", time: 30_000 }, { questionText: "Two?" }],
  });

  // Ana is signed in but doesn't own the event. She gets 404, the same status as for a question
  // that is gone.
  for (const [path, body] of [
    ["submitNewQuestion", question(eventNumber)],
    ["editQuestion", changed],
    ["deleteQuestionBank", { questionId }],
    ["deleteQuestionById", { questionId }],
    ["deleteAllQuestion", { eventId: eventNumber }],
  ] as const)
    expect(await backend.call(`/trivia/${path}`, body, ana)).toMatchObject({ status: 404 });
  expect(await list(ana)).toMatchObject({ status: 404 });

  // Both paths get the same id, so the second deletion must also answer 200 although the first has
  // already run.
  for (const path of ["deleteQuestionBank", "deleteQuestionById"])
    expect(await backend.call(`/trivia/${path}`, { questionId }, hanna)).toMatchObject({ status: 200 });
  expect(await list(hanna)).toMatchObject({ questionBank: [{ questionId: second }] });
  await backend.call("/event/deleteEventById", { eventId }, hanna);
  expect(await backend.call("/trivia/deleteQuestionBank", { questionId: second }, hanna)).toMatchObject({
    status: 404,
  });
});

// One field differs from a valid question in each case, so the error can only come from that
// field. "C" is a letter whose option has no text, while "E" is no option's letter at all.
it.each([
  [{ questionText: "  " }, "Write a question"],
  [{ optionB: "" }, "Write option B"],
  [{ correctOption: "C" }, "Option C is blank"],
  [{ correctOption: "E" }, "Choose the correct option"],
  [{ time: "soon" }, "Choose an answer time"],
])("says what is missing: %j", async (change, error) => {
  const hanna = await backend.signUp("hanna@vimo.test");
  const { eventNumber } = await eventOf(hanna);
  expect(await backend.call("/trivia/submitNewQuestion", question(eventNumber, change), hanna)).toMatchObject({
    status: 400,
    error,
  });
});
