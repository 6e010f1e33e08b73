/*
 * Tests votes by link from end to end: a host opens a room over a socket and starts a poll, voters
 * call REST, and a page listens on the "/polls" namespace. `runningPoll` does the whole setup and
 * hands back `ask` and `vote`, with which the tests change the question and vote on it. Sockets
 * gather in one list that is emptied after each test.
 */
import { io, type Socket } from "socket.io-client";
import { afterEach, expect, it } from "vitest";
import { testBackend } from "../testing.ts";

const backend = testBackend();
const sockets: Socket[] = [];
// `splice(0)` empties the list while handing over its sockets, so the next test starts with none.
afterEach(() => {
  for (const socket of sockets.splice(0)) socket.disconnect();
});

const connect = (path: string, query: object) => {
  // Without `forceNew` the client could share one connection between the host and a page of the
  // same server.
  const socket = io(backend.url() + path, { query, transports: ["websocket"], forceNew: true });
  sockets.push(socket);
  return socket;
};

/** Starts a poll about lunch, in a room with only its host. */
async function runningPoll() {
  const token = await backend.signUp("hanna@vimo.test");
  const { eventNumber: roomId } = (await backend.call("/event/generateEventDetail", {}, token)) as unknown as {
    eventNumber: string;
  };
  const event = { eventName: "Planning", eventNumber: roomId, startTime: Date.now(), endTime: Date.now() + 3_600_000 };
  await backend.call("/event/createEvent", { event }, token);
  const peerId = "host0000";
  const host = connect("/", { roomId, peerId, passcode: "", accessCode: "" });
  const me = { peerId, peerDisplayName: "Hanna", isNewEvent: true, roomId, password: null, accessCode: null };
  // The host registers and joins before asking, and each step waits for its acknowledgement, so
  // the poll starts in a room that is ready.
  await host.emitWithAck("REGISTER_PEER", { ...me, token, secret: "a secret of at least thirty-two letters" });
  await host.emitWithAck("joinRoom", { device: { flag: "web" }, rtpCapabilities: null, isViewOnly: false });
  const ask = async (questionText: string | null) => {
    // The fifth option and the type are there to be looked for later: a page must receive neither.
    const poll = { pollId: 1, questionText, optionA: "Yes", optionB: "No", optionE: "Never", pollType: "Private" };
    // A null question sends null in place of the list, which ends the running poll.
    expect(await host.emitWithAck("startPoll", { pollquestionbank: questionText && [poll] })).toMatchObject({
      success: true,
    });
  };
  await ask("Lunch?");
  const vote = (email: string, change: object = {}, voter = "") => {
    const yes = { eventId: roomId, email, voteOption: "A", voteValue: "Yes" };
    return backend.call("/poll/createStandalonePollVote", { ...yes, ...change }, voter);
  };
  return { roomId, host, ask, vote, token };
}

it("takes one vote from an address, and tells every page without naming anybody", async () => {
  const { roomId, ask, vote } = await runningPoll();
  const page = connect("/polls", { roomId });
  const told: unknown[] = [];
  page.on("standalonePollNotification", (_type: string, data: unknown) => told.push(data));
  const poll = { questionText: "Lunch?", optionA: "Yes", optionB: "No", eventId: roomId, pollId: 1 };
  expect(await page.emitWithAck("fetchStandAlonePollData", {})).toMatchObject({
    success: true,
    pollData: { pollQuestionBank: [poll], standalonePollResults: [], widthWebsitePoll: 100 },
  });
  expect(await vote("nora@example.org")).toMatchObject({ status: 200 });
  // Capitals and outer spaces don't make another address.
  expect(await vote(" Nora@Example.org ")).toMatchObject({ error: { code: "ALREADY_VOTED" } });
  // New votes are told after a pause, so this waits for the message instead of expecting it at
  // once.
  await expect.poll(() => told).toMatchObject([{ pollData: { standalonePollResults: [{ voteOption: "A" }] } }]);
  expect(JSON.stringify(told)).not.toMatch(/nora|Never|Private/i);

  await ask(null);
  expect(await vote("bo@example.org")).toMatchObject({ error: { code: "POLL_ENDED" } });
  await ask("Lunch?");
  // The question reads the same as before, but it is a new run. A vote that names another run is
  // refused, while the next one, from an address that voted in the earlier run, is taken.
  expect(await vote("nora@example.org", { run: "the one before" })).toMatchObject({ error: { code: "NO_OPTION" } });
  expect(await vote("nora@example.org")).toMatchObject({ status: 200 });
});

it("counts the vote of who has the address, whoever else has typed it", async () => {
  const { roomId, vote } = await runningPoll();
  const nora = await backend.signUp("nora@example.org");
  const no = { voteOption: "B", voteValue: "No" };
  expect(await vote("nora@example.org")).toMatchObject({ status: 200 });
  // The account proves the address, so this vote replaces the typed one: A goes from 1 to 0 and B
  // from 0 to 1. A stays in the results with 0 votes.
  expect(await vote("nora@example.org", no, nora)).toMatchObject({ status: 200 });
  // Once the proved vote stands, neither a stranger nor the owner can vote again with the address.
  for (const voter of ["", nora])
    expect(await vote("nora@example.org", {}, voter)).toMatchObject({ error: { code: "ALREADY_VOTED" } });
  const { standalonePollResults } = await backend.call("/poll/getStandalonePollResultsVote", { eventId: roomId });
  expect(standalonePollResults).toEqual([
    { voteOption: "A", votes: 0 },
    { voteOption: "B", votes: 1 },
  ]);
});

it("refuses a vote that fits no option or comes too late, and keeps votes until the voting is over", async () => {
  const { roomId, host, vote, token } = await runningPoll();
  // In turn: an option the poll doesn't have, with an empty value; a text that isn't option A's;
  // and a letter that is no option at all.
  for (const change of [{ voteOption: "C", voteValue: "" }, { voteValue: "Coffee" }, { voteOption: "Z" }])
    expect(await vote("nora@example.org", change)).not.toMatchObject({ status: 200 });
  expect(await vote("nora")).toMatchObject({ error: "Enter a full email address" });
  const forget = () => backend.call("/poll/deleteStandalonePollDetail", { eventId: roomId }, token);
  expect(await forget()).toMatchObject({ status: 409 });
  // Stopping closes the voting but leaves the poll in place, hence POLL_CLOSED below and not
  // POLL_ENDED. From then on the votes may be deleted.
  await host.emitWithAck("stopPoll", { peerId: "host0000", stopStatus: true });
  expect(await vote("nora@example.org")).toMatchObject({ error: { code: "POLL_CLOSED" } });
  expect(await forget()).toMatchObject({ status: 200 });
});
