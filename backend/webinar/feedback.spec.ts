/*
 * Tests the feedback calls against a running test backend, from sending answers to the host
 * reading them. Before each test a host signs up, creates a webinar with a form of four questions,
 * and one attendee registers; the three variables set there are shared by the helpers and the
 * tests. The helpers send a false name, address, label and type along with the answers, so the
 * tests show that the server uses its own.
 */
import { beforeEach, expect, it } from "vitest";
import { testBackend } from "../testing.ts";

const { call, signUp, url } = testBackend();
const start = Date.now();
/**
 * It starts now and registration stays open for an hour, so the attendee can register at once.
 */
const webinar = {
  eventName: "Design systems",
  eventNumber: "PW123456",
  startTime: start,
  endTime: start + 3_600_000,
  isWebinarMode: true,
  isPaid: true,
  enableRegistrationForm: true,
  registrationCloseTime: start + 3_600_000,
};
const option = (label: string) => ({ id: label, label });
/**
 * Only the stars are required, which lets a test leave out the rest. The limit of 20 characters is
 * what the 21 letters below exceed.
 */
const form = {
  questions: [
    { id: "stars", type: "star_rating", label: "Overall?", required: true },
    { id: "score", type: "nps", label: "Recommend?" },
    { id: "topics", type: "checkbox", label: "Topics?", options: [option("Tokens"), option("Tea")] },
    { id: "more", type: "text", label: "More?", characterLimit: 20 },
  ],
};

let ana = "";
let eventId = 0;
let accessCode = "";
beforeEach(async () => {
  ana = await signUp("ana@example.com");
  eventId = (await call("/event/createEvent", { event: webinar }, ana))["event"].eventId as number;
  // The form must be saved before anything is sent, or the server answers that no feedback is
  // asked for.
  await change(form);
  // The webinar is free and this address isn't named by the host, so the code comes in the answer
  // and not by mail.
  const registered = await call("/webinar/register", { eventid: eventId, responses: { email: "nora@example.com" } });
  accessCode = registered["registration"].accessCode as string;
});

/**
 * Sends the whole webinar again with another form, which goes as JSON text.
 */
const change = (feedback: object) =>
  call(
    "/event/updateWebinarEventById",
    { event: { ...webinar, eventId, feedbackFormConfig: JSON.stringify(feedback) } },
    ana,
  );
const answersOf = (answers: Record<string, unknown>) =>
  Object.entries(answers).map(([questionId, answer]) => ({
    questionId,
    answer,
    questionLabel: "Typed by hand",
    questionType: "text",
  }));
/**
 * The code's default is read at each call, after beforeEach has set it. Null leaves the sendingId
 * out, whereas undefined would mean "one".
 */
const send = (answers: Record<string, unknown>, code = accessCode, sendingId: string | null = "one") => {
  const person = { attendeeName: "Hanna (Host)", attendeeEmail: "hanna@example.com" };
  const feedback = { eventId, ...person, responses: answersOf(answers) };
  return call("/webinar/submitFeedback", { accessCode: code, feedback, ...(sendingId && { sendingId }) });
};
/**
 * Gives undefined when the call is refused, as such an answer has no data.
 */
const told = async (token = ana) => {
  const answer = await fetch(`${url()}/webinar/getFeedback/${String(eventId)}`, { headers: { authorization: token } });
  return ((await answer.json()) as { data?: object[] }).data;
};

it("keeps answers once, of whom the code is, under the words that were asked", async () => {
  await send({ stars: 3 });
  // Has the same sendingId as the line before, so it replaces the 3 stars with 4 and the count of
  // people stays at 1.
  await send({ stars: 4, topics: ["Tea"], more: '<b>"Great"</b>' });
  // The form changes after the answers came; they must still be told with "Overall?".
  await change({ questions: [{ id: "stars", type: "star_rating", label: "Another question?" }] });
  const counts = await fetch(`${url()}/webinar/getPeopleCounts/${String(eventId)}`, {
    headers: { authorization: ana },
  });
  expect(await counts.json()).toMatchObject({ registered: 1, answered: 1 });
  expect(await told()).toMatchObject([
    {
      attendeeEmail: "nora@example.com",
      responses: [
        { questionLabel: "Overall?", questionType: "star_rating", answer: 4 },
        { questionLabel: "Topics?", answer: ["Tea"] },
        { questionLabel: "More?", answer: '<b>"Great"</b>' },
      ],
    },
  ]);
  // A new id and two missing ones add three entries to the first, which makes four.
  for (const sendingId of ["two", null, null]) await send({ stars: 5 }, accessCode, sendingId);
  expect(await told()).toHaveLength(4);
  // Somebody else's account gets no data, as only the host may read.
  expect(await told(await signUp("bo@example.com", "Bo Chen"))).toBeUndefined();
});

// Each row has a title, the answers, and words that the refusal must contain.
it.each([
  ["without what is required", { score: 5 }, "Overall?"],
  ["with six of five stars", { stars: 6 }, "doesn't fit"],
  ["with a score of 11", { stars: 5, score: 11 }, "Recommend?"],
  ["with a choice of one's own", { stars: 5, topics: ["Coffee"] }, "Topics?"],
  ["that are too long", { stars: 5, more: "a".repeat(21) }, "More?"],
  ["to no question", { stars: 5, salary: "1" }, "has changed"],
])("refuses answers %s", async (_, answers, reason) => {
  const refusal = JSON.stringify(await send(answers));
  expect(refusal).toContain(reason);
  expect(refusal).toContain("ANSWERS");
  // Nothing is kept of a refused submission, not even the stars that would fit.
  expect(await told()).toEqual([]);
});

it("tells long answers in parts", async () => {
  // Each submission holds 90 answers of 5000 letters, 450,000 in all, so four are too much for one
  // reply.
  const questions = Array.from({ length: 90 }, (_, index) => ({ id: `q${String(index)}`, type: "textarea" }));
  await change({ questions: questions.map((question) => ({ ...question, characterLimit: 5000 })) });
  const long = Object.fromEntries(questions.map(({ id }) => [id, "a".repeat(5000)]));
  for (const sendingId of ["one", "two", "three", "four"]) await send(long, accessCode, sendingId);
  const path = `/webinar/getFeedback/${String(eventId)}`;
  const first = await call(path, undefined, ana);
  expect(first).toMatchObject({ data: [{}, {}, {}], hasMore: true });
  // The id of the third entry is where the next part goes on, which leaves one.
  const next = await call(`${path}?after=${String(first["data"][2].feedbackId)}`, undefined, ana);
  expect(next).toMatchObject({ data: [{}], hasMore: false });
});

it("hears nobody without a code of this webinar, and nobody a hundred times", async () => {
  // Refused before the attempts are counted, so it takes none of the ten that follow.
  expect(await send({ stars: 5 }, "ABCDEFGHJ")).toMatchObject({ status: 403 });
  // Each has its own sendingId and would be a new entry. Of the 12, the limit lets 10 through.
  const answers = await Promise.all(
    Array.from({ length: 12 }, (_, number) => send({ stars: 5 }, accessCode, String(number))),
  );
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(10);
});
