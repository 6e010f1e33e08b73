/*
 * Runs whole rooms through the fixture and checks what people hear and get back about polls: how
 * votes are counted, who may see names, and when votes are refused. Each test starts `rooms`,
 * through `poll()` or by itself, and the hook closes them afterwards. People act by sending
 * requests, and the checks read the replies, the notices that a page has heard and the `pollData`
 * it gets on joining. Votes are told with a delay, so tests poll the host's results after a vote.
 */
import { afterEach, expect, it } from "vitest";
import { defaultPlacement, type PollQuestionBank } from "../../protocol/poll-record.ts";
import { guestToken, hostToken, newcomerToken, startRooms, type Person } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

const lunch: PollQuestionBank = { pollId: 1, questionText: "Lunch?", optionA: "Yes", optionB: "No" };

/**
 * A poll is sent as a list of one, while `null` goes as it is and ends the running poll.
 */
const start = (who: Person, poll: PollQuestionBank | null = lunch) =>
  who.send("startPoll", { pollquestionbank: poll && [poll] });
/**
 * The fields of `sent` come last, so a test can replace the peerId or add a pollId. The name given
 * here appears in no result, since the room uses the one it knows.
 */
const vote = (who: Person, answer: string, sent: object = {}) =>
  who.send("pollDetails", { peerId: who.id, peerName: "whoever", answer, ...sent });

async function poll(change: Partial<PollQuestionBank> = {}, event: Parameters<typeof startRooms>[0] = {}) {
  rooms = await startRooms(event);
  const people = await rooms.meet();
  expect(await start(people.host, { ...lunch, ...change })).toMatchObject({ success: true });
  return people;
}
/** The last results that this page was told. */
const results = async (who: Person) => (await who.heard("pollDetailResultsChanged")).at(-1);

it("counts one vote a person, which they may change and which stays when they leave", async () => {
  const { host, ana, bo } = await poll();
  expect(await ana.hears("startPoll")).toMatchObject({ pollquestionbank: [{ questionText: "Lunch?" }] });
  // Ana claims Bo's id here, yet the vote counts as hers: the handler goes by the sender alone.
  // Her later B replaces this A, and Bo's own A stays untouched.
  await vote(ana, "A", { peerId: bo.id });
  await vote(bo, "A");
  await vote(ana, "B");
  ana.socket.disconnect();
  await host.hears("peerClosed");
  const PollDetailResults = { "ana00000+Person ana00000": "B", "bo000000+Person bo000000": "A" };
  await expect.poll(() => results(host)).toEqual({ PollDetailResults });
  await rooms.restart();
  await Promise.all([host, bo].map((one) => one.reconnects()));
  expect(await bo.join()).toMatchObject({ pollData: { answer: "A", pollValue: false, PollDetailResults } });
});

it("counts an account once, on whatever page it votes", async () => {
  const { host } = await poll();
  // Both pages carry the same token and so stand for one account.
  const [desk, phone] = ["desk0000", "phone000"].map((id) => rooms.person(id, { token: guestToken })) as [
    Person,
    Person,
  ];
  await desk.join();
  await vote(desk, "A");
  await expect.poll(() => results(host)).toEqual({ PollDetailResults: { "desk0000+Person desk0000": "A" } });
  // Joining is enough to move the vote: the phone gets the answer A, and the host's results then
  // name the phone's page instead of the desk, still with one entry.
  expect(await phone.join()).toMatchObject({ pollData: { answer: "A" } });
  await expect.poll(() => results(host)).toEqual({ PollDetailResults: { "phone000+Person phone000": "A" } });
  await vote(phone, "B");
  await expect.poll(() => results(host)).toEqual({ PollDetailResults: { "phone000+Person phone000": "B" } });
});

it("counts who verifies their address meanwhile once, also after a restart", async () => {
  await poll();
  const [desk, phone] = ["desk0000", "phone000"].map((id) => rooms.person(id, { token: newcomerToken }));
  await desk?.join();
  await vote(desk as Person, "A");
  rooms.verifyNewcomer();
  const back = desk?.reconnects();
  await rooms.restart();
  await back;
  // The phone never voted itself, so its A can only come from the vote that the desk cast before
  // the address was verified.
  for (const device of [desk, phone]) expect(await device?.join()).toMatchObject({ pollData: { answer: "A" } });
});

it("counts who has no account once, though they left and came back", async () => {
  const { host } = await poll();
  // Without a token, the shared secret is what makes these two pages one person.
  const [before, after] = ["before00", "after000"].map((id) =>
    rooms.person(id, { secret: "of one window ".repeat(3) }),
  );
  await before?.join();
  await vote(before as Person, "A");
  before?.socket.disconnect();
  expect(await after?.join()).toMatchObject({ pollData: { answer: "A" } });
  await expect.poll(() => results(host)).toEqual({ PollDetailResults: { "after000+Person after000": "A" } });
});

it("gives nobody the vote and the rights of somebody whose address they registered with", async () => {
  const { host } = await poll();
  const guest = rooms.person("guest000", { token: guestToken });
  const stranger = rooms.person("stranger", { accessCode: "code of a stranger" });
  await guest.join();
  await vote(guest, "A");
  // An empty answer means that no vote is kept for this person, so the guest's A was not passed
  // on.
  expect(await stranger.join()).toMatchObject({ pollData: { answer: "" } });
  await vote(stranger, "B");
  const PollDetailResults = { "guest000+Person guest000": "A", "stranger+Person stranger": "B" };
  await expect.poll(() => results(host)).toEqual({ PollDetailResults });
  const place = (who: Person) => who.send("sendPollConfiguration", defaultPlacement);
  // Placing polls is open to panelists and to accounts known by a proved address; the stranger is
  // neither.
  expect(await place(stranger)).toMatchObject({ errorCode: "NOT_ALLOWED" });
  expect(await place(guest)).toMatchObject({ success: true });
});

it("names nobody to a webinar's audience, which doesn't know itself", async () => {
  const { host, ana, bo } = await poll({ pollType: "Public" }, { isWebinarMode: true });
  await vote(bo, "B");
  await expect.poll(() => results(host)).toEqual({ PollDetailResults: { "bo000000+Person bo000000": "B" } });
  // Ana gets numbers alone, and an option without votes is left out instead of counted as 0.
  expect(await results(ana)).toEqual({ voteCounts: { B: 1 } });
});

it("names the voters of a private poll to hosts alone, also to those who become one", async () => {
  const { host, ana, bo } = await poll({ pollType: "Private" });
  await vote(bo, "B");
  await vote(ana, "A");
  const named = { "bo000000+Person bo000000": "B", "ana00000+Person ana00000": "A" };
  await expect.poll(() => results(host)).toEqual({ PollDetailResults: named });
  expect(await results(ana)).toEqual({ voteCounts: { A: 1, B: 1 } });
  expect(await rooms.person("late0000").join()).toMatchObject({
    pollData: { voteCounts: { A: 1, B: 1 }, answer: "" },
  });
  // A change of role tells that one person the results at once, without the usual pause, so
  // nothing is polled for here.
  await host.ask("makeCoHost", { peerId: ana.id });
  expect(await results(ana)).toEqual({ PollDetailResults: named });
});

it("tells the last results before the voting is closed, and takes no vote after that", async () => {
  const { host, ana } = await poll();
  await vote(ana, "A");
  // From here on `told` should hold just what stopping brings: the last results, then the close.
  host.forget();
  await host.ask("stopPoll", { peerId: host.id, stopStatus: true });
  const told = host.told.map(({ type }) => type).filter((type) => type !== "groupsChanged");
  expect(told).toEqual(["pollDetailResultsChanged", "stopPoll"]);
  expect(await vote(ana, "B")).toMatchObject({ errorCode: "POLL_CLOSED" });
  await start(host, null);
  expect(await ana.heard("startPoll")).toHaveLength(2);
  expect(await vote(ana, "B")).toMatchObject({ errorCode: "POLL_ENDED" });
  // A running poll doesn't make an old page's vote valid: its pollId 1 differs from the 2 that
  // runs now.
  await start(host, { ...lunch, pollId: 2 });
  expect(await vote(ana, "B", { pollId: 1 })).toMatchObject({ errorCode: "POLL_ENDED" });
  expect(await ana.join()).toMatchObject({ pollData: { PollDetailResults: {}, pollValue: false, answer: "" } });
});

it("tells those who lead polls how one ended while they were away", async () => {
  const { host, ana, bo } = await poll();
  await vote(ana, "A");
  await host.ask("makeCoHost", { peerId: ana.id });
  await vote(host, "B");
  await start(ana, null);
  const PollDetailResults = { "ana00000+Person ana00000": "A", "host0000+Person host0000": "B" };
  const ended = { poll: lunch, PollDetailResults };
  expect((await host.join()).pollData).toMatchObject({ pollQuestionBank: null, ended });
  await rooms.restart();
  await Promise.all([host, bo].map((one) => one.reconnects()));
  expect((await host.join()).pollData).toMatchObject({ pollQuestionBank: null, ended });
  // Bo leads no polls, so `toEqual` checks that `ended` is missing altogether.
  expect((await bo.join()).pollData).toEqual({ pollQuestionBank: null });
});

it("runs one poll at a time, started by those who lead polls", async () => {
  const { host, ana, bo } = await poll();
  expect(await start(ana, null)).toMatchObject({ errorCode: "NOT_ALLOWED" });
  await host.ask("makeCoHost", { peerId: ana.id });
  expect(await start(ana, { ...lunch, pollId: 2 })).toMatchObject({ errorCode: "POLL_RUNNING" });
  // Lunch offers A and B, so these four are refused. Letters later become keys of a plain object,
  // where `__proto__` would not be an ordinary one.
  for (const answer of ["T", "a", "", "__proto__"]) expect(await vote(bo, answer)).toMatchObject({ success: false });
  expect(await vote(bo, "A")).toMatchObject({ success: true });
});

it("tells nobody in a locked lobby of the poll until they are let in", async () => {
  rooms = await startRooms({ lockLobby: true });
  const host = rooms.person("host0000", { token: hostToken });
  const cy = rooms.person("cy000000");
  await host.join();
  await start(host);
  await vote(host, "A");
  expect((await cy.join()).pollData).toBeUndefined();
  expect(await vote(cy, "A")).toMatchObject({ errorCode: "WAITING" });
  // Waits until the host has heard the results, as an empty list for Cy would prove nothing before
  // that.
  await host.hears("pollDetailResultsChanged");
  expect(await cy.heard("pollDetailResultsChanged")).toEqual([]);
  await host.ask("updateLockLobbyStatus", false);
  expect((await cy.isLetIn()).pollData).toMatchObject({
    pollQuestionBank: [{ questionText: "Lunch?" }],
    PollDetailResults: { "host0000+Person host0000": "A" },
  });
});
