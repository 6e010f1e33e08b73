/*
 * Tests the REST calls for saved polls against a test backend: their order, partial changes, who
 * may reach them and the messages for bad input. `hostAndEvent` signs up an owner with a fresh
 * event, and `call` wraps a poll in the body that creating and updating share.
 */
import { expect, it } from "vitest";
import { testBackend } from "../testing.ts";

const backend = testBackend();

async function hostAndEvent() {
  const hanna = await backend.signUp("hanna@vimo.test");
  const { eventNumber } = await backend.call("/event/generateEventDetail", {}, hanna);
  const event = { eventName: "Planning", eventNumber, startTime: Date.now(), endTime: Date.now() + 3_600_000 };
  await backend.call("/event/createEvent", { event }, hanna);
  return { hanna, eventId: eventNumber as string };
}

const call = (name: string, pollQuestionBank: object, token: string) =>
  backend.call(`/poll/${name}`, { pollQuestionBank }, token);

it("keeps an event's polls in their order, for its owner alone", async () => {
  const { hanna, eventId } = await hostAndEvent();
  const ana = await backend.signUp("ana@vimo.test");
  const list = (token: string) => backend.call(`/poll/getPollDetail/${eventId}`, undefined, token);
  const poll = { eventId, questionText: "One?", optionA: "Yes", optionB: "No", optionC: "Maybe", pollType: "Private" };
  const { pollId } = await call("createPollDetail", poll, hanna);
  await call("createPollDetail", { ...poll, questionText: "Two?" }, hanna);
  // Changes only the two fields it names: the other options and the type must survive. The empty
  // `optionC` is a value too, and overwrites "Maybe".
  await call("updatePollDetail", { pollId: pollId as number, questionText: "Three?", optionC: "" }, hanna);
  expect(await list(hanna)).toMatchObject({
    pollQuestionBank: [
      { pollId, eventId, questionText: "Three?", optionB: "No", optionC: "", pollType: "Private" },
      { questionText: "Two?", optionC: "Maybe" },
    ],
  });

  // Somebody else's account gets 404, the same status as for a poll that doesn't exist.
  expect(await list(ana)).toMatchObject({ status: 404 });
  // Creating looks up the event by `eventId` and updating by `pollId`, so the body carries both
  // and each call meets the check of rights.
  for (const name of ["createPollDetail", "updatePollDetail"])
    expect(await call(name, { ...poll, pollId: pollId as number }, ana)).toMatchObject({ status: 404 });
  // A stranger with a real id, then the owner with none.
  for (const [token, id] of [
    [ana, pollId as number],
    [hanna, undefined],
  ] as const)
    expect(await backend.call("/poll/deletePollDetail", { eventId, pollId: id }, token)).toMatchObject({ status: 404 });
  await backend.call("/poll/deletePollDetail", { eventId, pollId: pollId as number }, hanna);
  expect(await list(hanna)).toMatchObject({ pollQuestionBank: [{ questionText: "Two?" }] });
});

// Each row spoils one field of a poll that is otherwise valid. The last option has 31 letters, one
// more than allowed.
it.each([
  [{ questionText: " " }, "Please enter the question"],
  [{ optionB: "" }, "Please enter the option"],
  [{ optionC: "x".repeat(31) }, "Use at most 30 letters for an option"],
])("says what is wrong with a poll: %j", async (change, error) => {
  const { hanna, eventId } = await hostAndEvent();
  const poll = { eventId, questionText: "One?", optionA: "Yes", optionB: "No", ...change };
  expect(await call("createPollDetail", poll, hanna)).toMatchObject({ status: 400, error });
});
