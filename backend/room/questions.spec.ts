/*
 * Drives a webinar's questions from outside, as pages would: a host and two attendees, ana and bo,
 * send requests, and the tests look at the replies, at what each page was told and at what a new
 * join brings. The small helpers build the requests, so that a test reads as a story. Each test
 * gets its own room and people before it runs and closes the room afterwards, so no question, vote
 * or setting passes from one test to the next.
 */
import { afterEach, beforeEach, expect, it } from "vitest";
import { firstQaSettings, type WebinarQaItem, type WebinarQaSettings } from "../../protocol/room/questions.ts";
import { startRooms, type Person } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
let host: Person;
let ana: Person;
let bo: Person;

beforeEach(async () => {
  rooms = await startRooms({ isWebinarMode: true, enableQuestionandAnswer: true });
  ({ host, ana, bo } = await rooms.meet());
});
afterEach(() => rooms.close());

/**
 * Lets attendees see one another's unanswered questions, comments and votes. A new room is
 * stricter, so tests that need an unanswered question to be seen by others call `settings()`
 * first.
 */
const open: WebinarQaSettings = {
  displayAnswredQuestion: false,
  displayAllQuestion: true,
  displayComments: true,
  displayupVotes: true,
  displayQuestionAnonymous: true,
};
/**
 * Sends the whole panel each time, because the room replaces its settings and doesn't merge them.
 * A change is thus applied to `open`, not to what an earlier call has set.
 */
const settings = (change: Partial<WebinarQaSettings> = {}, who = host) =>
  who.send("questionandAnsweredSettings", { hostSettingsPanel: { ...open, ...change } });
/**
 * The marks are spread last, so they override the two `false` values: a question is public and
 * signed unless a test says otherwise.
 */
const ask = (who: Person, questionText: string, marks: { isprivately?: boolean; isAnonymous?: boolean } = {}) =>
  who.send("submitQuestionAttendees", {
    questionAndAnswer: { question: { questionText, isprivately: false, isAnonymous: false, ...marks } },
    qaAction: "askQuestion",
  });
/**
 * Takes the item itself, as `find` returns it, and sends its id under the name that the request
 * needs.
 */
const act = (who: Person, qaAction: string, { id: questionId }: WebinarQaItem, more: object = {}) =>
  who.send("submitAnswerAttendees", { qaAction, questionId, ...more });
/**
 * `timesAnswered` is how many answers the writer claims to have seen. With 0, the room refuses the
 * answer once somebody else has given one.
 */
const answer = (who: Person, item: WebinarQaItem, answerText: string, timesAnswered = 0, isprivately = false) =>
  act(who, "TypeAnswer", item, { answer: { answerText, isprivately }, timesAnswered });

/** The list that a join brings now. */
async function listOf(who: Person) {
  const { allQuestionAndAnswerList: all = [], myQuestionAndAnswerList: mine = [] } = await who.join();
  // An asker finds a public question in both lists. The copy from their own list stays and the
  // shared one is dropped by its id, so no question counts twice.
  return [...mine, ...all.filter(({ id }) => !mine.some((item) => item.id === id))];
}
/**
 * Sorted, so that expectations don't depend on how the two lists were merged.
 */
const textsOf = async (who: Person) => (await listOf(who)).map(({ question }) => question.questionText).sort();
async function find(questionText: string) {
  // Looks in the host's list, as that one holds private and dismissed questions too. The item is a
  // copy from this moment: its id stays good, but its answers and votes grow old.
  const found = (await listOf(host)).find(({ question }) => question.questionText === questionText);
  if (!found) throw new Error(`Nobody asked "${questionText}"`);
  return found;
}

it("shows the audience what its host lets it see, and each their own", async () => {
  await ask(ana, "Open?");
  await ask(ana, "Secret?", { isprivately: true });
  await ask(bo, "Answered?");
  await answer(host, await find("Answered?"), "Yes");
  expect(await textsOf(host)).toEqual(["Answered?", "Open?", "Secret?"]);
  expect(await textsOf(ana)).toEqual(["Answered?", "Open?", "Secret?"]);
  // The settings are still those of a new room: "Open?" has no answer and "Secret?" is private, so
  // only the answered question reaches somebody who didn't ask.
  expect(await textsOf(bo)).toEqual(["Answered?"]);
  await settings();
  expect(await textsOf(bo)).toEqual(["Answered?", "Open?"]);
  await act(host, "dismissQuestion", await find("Open?"));
  expect(await textsOf(bo)).toEqual(["Answered?"]);
  // Dismissing hides a question from the audience, not from its asker.
  expect(await textsOf(ana)).toContain("Open?");
  await act(host, "restoreQuestion", await find("Open?"));
  expect(await textsOf(bo)).toContain("Open?");
});

it("tells nobody who asked anonymously, asked or was answered privately, voted or wrote a comment", async () => {
  await settings();
  // A third person votes and comments, so that bo is a mere onlooker and whatever reaches him is
  // what any attendee could learn.
  const cy = rooms.person("cy000000");
  await cy.join();
  await ask(ana, "Who am I?", { isAnonymous: true });
  await ask(ana, "My own matter", { isprivately: true });
  await ask(cy, "Named?");
  await answer(host, await find("My own matter"), "Only for you", 0, true);
  await act(cy, "questionComment", await find("Who am I?"), { answer: { commentText: "Good one" } });
  await cy.ask("upVoteQuestion", { peerId: cy.id, questionId: (await find("Who am I?")).id });
  // The reply to a vote comes at once but the others are told after a pause, so this has to wait
  // until the count arrives.
  await expect.poll(async () => JSON.stringify(await bo.heard("questionsChanged"))).toContain('"upVote":1');
  // Joins what bo was told along the way with what a new join gives him, since a secret could slip
  // out by either path.
  const received = JSON.stringify([bo.told, await listOf(bo)]);
  expect(received).toContain("Good one");
  // The name of cy contains her id and may be seen beside "Named?" and her comment, so it is cut
  // out before the search for the bare id. Nothing is cut for ana: her id may not appear even
  // within a name.
  for (const secret of [ana.id, cy.id, "My own matter", "Only for you"])
    expect(received.replaceAll(`Person ${cy.id}`, "")).not.toContain(secret);
  // This list is the host's: an anonymous asker is hidden from those who answer as well.
  expect((await find("Who am I?")).question).toMatchObject({ peerId: "", peerName: "" });
  expect(JSON.stringify(await ana.heard("myQuestionsChanged"))).toContain("Only for you");
});

it("counts a vote once, and takes it back", async () => {
  await settings();
  await ask(ana, "Why?");
  const { id: questionId } = await find("Why?");
  // Sends ana's id whoever votes. The room goes by who sent the request, so the votes of bo and
  // ana still count as two.
  const vote = async (who: Person) => (await who.ask("upVoteQuestion", { peerId: ana.id, questionId })).data;
  expect(await vote(bo)).toEqual({ upVote: 1, isMine: true });
  expect(await vote(ana)).toEqual({ upVote: 2, isMine: true });
  // A second vote from bo takes his first one back: 1, then 2 with ana's, then 1 again.
  expect(await vote(bo)).toEqual({ upVote: 1, isMine: false });
  expect([(await ana.join()).votedQuestions, (await bo.join()).votedQuestions]).toEqual([[questionId], []]);
  await settings({ displayupVotes: false });
  expect(await bo.send("upVoteQuestion", { peerId: bo.id, questionId })).toMatchObject({ errorCode: "VOTES_OFF" });
});

it("leaves answers, highlights and settings to those who run the webinar, whatever a page sends", async () => {
  await settings();
  await ask(ana, "Why?");
  const item = await find("Why?");
  const forbidden = { errorCode: "NOT_ALLOWED" };
  // The question is ana's own, so she can see it, and the refusal comes from her role and not from
  // a question that is gone.
  for (const action of ["answerLive", "dismissQuestion", "restoreQuestion", "deleteQuestion"])
    expect(await act(ana, action, item)).toMatchObject(forbidden);
  expect(await answer(ana, item, "Because")).toMatchObject(forbidden);
  expect(await settings({}, ana)).toMatchObject(forbidden);
  const highlight = { questionId: item.id, highlighted: true };
  expect(await ana.send("manageQuestionHighlighted", highlight)).toMatchObject(forbidden);
  await host.ask("makePresenter", { peerId: bo.id });
  expect(await bo.send("manageQuestionHighlighted", highlight)).toMatchObject({ success: true });
});

it("takes from who is banned from the chat only what the whole audience doesn't read", async () => {
  await settings();
  await ask(bo, "Why?");
  await host.ask("banPeerFromChat", { peerId: ana.id });
  const banned = { errorCode: "BANNED" };
  expect(await ask(ana, "Me again?")).toMatchObject(banned);
  const comment = { answer: { commentText: "Me again" } };
  expect(await act(ana, "questionComment", await find("Why?"), comment)).toMatchObject(banned);
  expect(await ask(ana, "May I?", { isprivately: true })).toMatchObject({ success: true });
  // With this off, an unanswered question goes only to its asker and those who answer, so the ban
  // no longer stands in its way.
  await settings({ displayAllQuestion: false });
  expect(await ask(ana, "When does it end?")).toMatchObject({ success: true });
});

it("puts one question on every screen, none that is private", async () => {
  await ask(ana, "First?");
  await ask(ana, "Second?");
  await ask(ana, "Secret?", { isprivately: true });
  const show = async (text: string, highlighted = true) =>
    host.send("manageQuestionHighlighted", { questionId: (await find(text)).id, highlighted });
  // Reads bo's list under the first settings, where an unanswered question gets to him only while
  // it is highlighted.
  const shown = async () =>
    (await listOf(bo)).flatMap(({ question }) => (question.isHighlighted ? question.questionText : []));
  await show("First?");
  expect(await shown()).toEqual(["First?"]);
  await show("Second?");
  expect(await shown()).toEqual(["Second?"]);
  expect(await show("Secret?")).toMatchObject({ errorCode: "PRIVATE" });
  // Dismissing also takes the highlight off, so the screen is empty without another request.
  await act(host, "dismissQuestion", await find("Second?"));
  expect(await shown()).toEqual([]);
});

it("tells who answers second that somebody was faster, and takes the answer all the same", async () => {
  await host.ask("makePresenter", { peerId: bo.id });
  await ask(ana, "Why?");
  const item = await find("Why?");
  expect(await answer(bo, item, "Because")).toMatchObject({ success: true });
  // The host still claims to have seen 0 answers while there is 1, so the first try is refused.
  // The next one sends 1 and is added after bo's.
  expect(await answer(host, item, "So")).toMatchObject({ errorCode: "ANSWERED" });
  expect(await answer(host, item, "So", 1)).toMatchObject({ success: true });
  expect((await find("Why?")).answers).toMatchObject([{ answerText: "Because", peerId: bo.id }, { answerText: "So" }]);
});

// Each case wraps its request in a function, because this table is built before `beforeEach` has
// set `ana` and `host`.
it.each([
  ["blank", () => ask(ana, "  \n "), "Write your question first"],
  ["endless", () => ask(ana, "a".repeat(2001)), "Write a shorter question: it has more than 2000 letters"],
  [
    "anonymous where that is off",
    () => ask(ana, "Why?", { isAnonymous: true }),
    "The host has switched off anonymous questions. Others will see your name.",
  ],
  [
    "voted for when it is gone",
    () => settings().then(() => ana.send("upVoteQuestion", { peerId: ana.id, questionId: "gone" })),
    "This question was deleted.",
  ],
  [
    "asked while questions are off",
    () => host.ask("updateQAToggle", false).then(() => ask(ana, "Why?")),
    "The host has switched off questions.",
  ],
])("refuses a question %s with words", async (_case, send, error) => {
  expect(await send()).toMatchObject({ success: false, error });
});

it("takes a question that is sent twice once, and no flood", async () => {
  await ask(ana, "Why?");
  expect(await ask(ana, "Why?")).toMatchObject({ success: true });
  expect(await textsOf(ana)).toEqual(["Why?"]);
  // Together with "Why?" these 19 make 20 waiting questions, the most that one person may have.
  // The next is refused, while bo has a count of his own.
  for (let count = 1; count < 20; count++) await ask(ana, `Why ${String(count)}?`);
  expect(await ask(ana, "One more?")).toMatchObject({ errorCode: "TOO_MANY" });
  expect(await ask(bo, "Mine?")).toMatchObject({ success: true });
});

it("keeps questions and settings over a restart, and its asker finds them again", async () => {
  await settings();
  await ask(ana, "Why?", { isAnonymous: true });
  const { id: questionId } = await find("Why?");
  await bo.ask("upVoteQuestion", { peerId: bo.id, questionId });
  // The following lines read the store directly, so the question and the vote must have been kept
  // by then.
  await new Promise((kept) => setTimeout(kept, 300));
  const [[, kept] = []] = rooms.store.keptEntries("100", "questions");
  const earlier = { ...(kept as object), voters: ["somebody"] }; // as an earlier version kept them
  rooms.store.keepEntries("100", "questions", [[questionId, JSON.stringify(earlier)]]);
  // Starts listening before the restart, so that the reconnection can't be missed.
  const isBack = ana.reconnects();
  await rooms.restart();
  const voters = rooms.store.keptEntries("100", "questionVotes").map(([voter]) => voter);
  expect(voters, "before anything else can stop it").toContain("somebody");
  await isBack;
  const { hostSettingsPanel, myQuestionAndAnswerList } = await ana.join();
  expect(hostSettingsPanel).toEqual(open);
  // Two votes: the one from bo, kept apart, and the one from "somebody", moved out of the
  // question. The asker finds her id here although the question is anonymous, as this is her own
  // list.
  expect(myQuestionAndAnswerList).toMatchObject([{ question: { questionText: "Why?", peerId: ana.id }, upVote: 2 }]);
});

it("starts with answered questions only", async () => {
  expect((await ana.join()).hostSettingsPanel).toEqual(firstQaSettings);
});
