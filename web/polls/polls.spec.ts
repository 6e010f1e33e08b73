/*
 * Drives the poll services through a fixture room and checks what people would see. `tell`
 * delivers a notification from the room, `socket.answers` decides how a request ends, and
 * `socket.asked` records the requests made. Saved polls come from a spy on `getPollDetail`, so
 * tests can change what is stored while something is under way. Loading is asynchronous, which is
 * why many checks poll for a state before they look at the rest.
 */
import { TestBed } from "@angular/core/testing";
import { MatDialog } from "@angular/material/dialog";
import { beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { EventKind, TriviaRole } from "../../protocol/enumerations.ts";
import type { EventRecord } from "../../protocol/event-record.ts";
import type { PollQuestionBank } from "../../protocol/poll-record.ts";
import { switchesOf } from "../../protocol/room/audience.ts";
import { RoomError } from "../core/rest/remote.ts";
import { RoomTopics } from "../room/client/room-topics.ts";
import { group, peer, refusal, roomWith } from "../room/room-fixture.ts";
import { PollCard } from "./board/poll-card.ts";
import { PollActions } from "./poll-actions.ts";
import { PollRemote } from "./poll-remote.ts";
import { PollService } from "./poll-service.ts";
import { ResultsCache } from "./results-cache.ts";
import { SavedPolls } from "./saved-polls.ts";

const lunch: PollQuestionBank = { pollId: 1, questionText: "Lunch?", optionA: "Yes", optionB: "No" };

// Anything that one test leaves in local storage would otherwise be found by the next.
beforeEach(() => localStorage.clear());

/** A room with saved polls, and me as their leader or not. */
function pollRoom({ leads = false } = {}) {
  const fixture = roomWith("Ana");
  const { room, me } = fixture;
  me.isHost = leads;
  // Saved polls are loaded only for a panelist with a `CurrentUser`. Without one, the leaders'
  // tests would never reach the remote.
  room.appState.CurrentUser = { id: 1 } as never;
  const polls = TestBed.inject(PollService);
  // Otherwise set by `applySnapshot`, which several tests don't call.
  polls.pollEventId = "100";
  const remote = vi.spyOn(TestBed.inject(PollRemote), "getPollDetail").mockResolvedValue({ pollQuestionBank: [lunch] });
  return { ...fixture, polls, remote, actions: TestBed.inject(PollActions) };
}

it("marks my vote at once, and takes the mark back when it doesn't count", async () => {
  const { tell, polls, actions, socket } = pollRoom();
  tell("startPoll", { pollquestionbank: [lunch] });
  await actions.setSelectedAnswerValue("A");
  // From here on the room refuses votes, so B is marked at first and then gives way to the earlier
  // A.
  socket.answers.pollDetails = refusal;
  const voting = actions.setSelectedAnswerValue("B");
  expect(polls.pollSelectedAnswerValue).toBe("B");
  await voting;
  expect(polls.pollSelectedAnswerValue).toBe("A");
  tell("stopPoll", { pollValue: true });
  await actions.setSelectedAnswerValue("B");
  // The two requests are A and the refused B. The last attempt came after voting had closed and
  // sent nothing.
  expect(socket.asked).toHaveLength(2);
});

it("gives a vote again that a lost connection took along", async () => {
  const { tell, polls, actions, socket } = pollRoom();
  const topics = TestBed.inject(RoomTopics);
  tell("startPoll", { pollquestionbank: [lunch] });
  // The code "LOST" makes `pollDetails` remember the vote and resolve, where any other error would
  // reject and take the mark back.
  socket.answers.pollDetails = new RoomError("Gone", "LOST");
  const voting = actions.setSelectedAnswerValue("B");
  topics.clear();
  await voting;
  // The second `clear` has to keep the board that the first remembered. No poll is active by now,
  // so a fresh look would give no `pollId`, the returning poll wouldn't match, and the vote
  // wouldn't be repeated.
  topics.clear(); // the first attempt to come back failed
  delete socket.answers.pollDetails;
  // The room still knows the older A. As the poll's id equals the remembered one, B is marked over
  // it and requested a second time.
  topics.applySnapshot({ pollData: { pollQuestionBank: [lunch], answer: "A" } });
  expect(polls.pollSelectedAnswerValue).toBe("B");
  expect(socket.asked.filter(([name]) => name === "pollDetails")).toHaveLength(2);
});

it("shows leaders how an ended poll went, among the saved ones", async () => {
  const { tell, polls, actions } = pollRoom({ leads: true });
  tell("startPoll", { pollquestionbank: [lunch] });
  tell("pollDetailResultsChanged", { PollDetailResults: { "ana00000+Ana": "A" } });
  // Closing the vote copies the results to the cache. The next notification empties the live ones,
  // so the last check can only be met from the cache.
  tell("stopPoll", { pollValue: true });
  tell("startPoll", { pollquestionbank: null });
  await expect.poll(() => polls.hasSavedPolls).toBe(true);
  // The board was open when the poll ended, and that state is handed on to the loading of the
  // saved polls.
  expect(polls.pollValueselected).toBe(true);
  expect(actions.hasCompletedPollResults(lunch, 0)).toBe(true);
});

it("starts a poll that has votes only when its host says so, and keeps them until there are new ones", async () => {
  const { tell, actions, socket, remote } = pollRoom({ leads: true });
  const [votes, newVotes] = [{ "ana00000+Ana": "A" }, { "bo000000+Bo": "B" }] as const;
  // Runs a whole poll. The stop has to come before the end, as it is what puts the votes into the
  // cache.
  const run = (PollDetailResults: Record<string, "A" | "B">) => {
    tell("startPoll", { pollquestionbank: [lunch] });
    tell("pollDetailResultsChanged", { PollDetailResults });
    tell("stopPoll", { pollValue: true });
    tell("startPoll", { pollquestionbank: null });
  };
  // Answers the question about starting again, and returns the number of start requests in the
  // whole test so far, not just in this call: 0, then 1, then 2.
  const start = async (answer: string, stored = lunch) => {
    const starting = actions.startPoll(lunch);
    const question = () => TestBed.inject(MatDialog).getDialogById("start-poll-again");
    await expect.poll(question).toBeDefined();
    // Changed while the question is open, as if another host had edited the poll before the
    // answer.
    remote.mockResolvedValue({ pollQuestionBank: [stored] });
    question()?.close(answer);
    await starting;
    return socket.asked.filter(([name]) => name === "startPoll").length;
  };
  run(votes);
  expect(await start("no")).toBe(0);
  expect(await start("yes")).toBe(1);
  const results = () => TestBed.inject(ResultsCache).resultsOf(lunch);
  // A run without votes must not wipe out the earlier ones; only the run with Bo's vote replaces
  // them.
  run({});
  expect(results()).toEqual(votes);
  run(newVotes);
  expect(results()).toEqual(newVotes);
  const changed = { ...lunch, optionC: "Later" };
  expect(await start("yes", changed)).toBe(2);
  expect(socket.asked.at(-1), "as another host has changed it meanwhile").toEqual([
    "startPoll",
    { pollquestionbank: [changed] },
  ]);
});

it("leaves leaders the votes when they go, and guests nothing", () => {
  const { room, me, tell, polls } = pollRoom({ leads: true });
  // The second poll gets no votes, so it is filtered out and `pollsLeft` lists only lunch.
  polls.setSavedPolls([lunch, { ...lunch, pollId: 2, questionText: "Dinner?" }]);
  tell("startPoll", { pollquestionbank: [lunch] });
  tell("pollDetailResultsChanged", { PollDetailResults: { "ana00000+Ana": "A" } });
  // No `stopPoll` came, so the votes reach the cache through `clear`, and `forget` then builds the
  // list from there.
  room.close();
  expect(room.pollsLeft?.polls).toEqual([{ poll: lunch, results: { "ana00000+Ana": "A" } }]);
  expect(room.isAnythingLeft).toBe(true);
  // The snapshot resets `pollsLeft` and brings no poll. Votes on this device from the visit before
  // must therefore not be offered again, though lunch is among the saved polls.
  TestBed.inject(RoomTopics).applySnapshot({});
  polls.setSavedPolls([lunch]);
  room.close();
  expect(room.pollsLeft, "the next time nobody voted").toBeNull();
  // For a guest, even a poll in this visit leaves nothing, because `forget` asks for a panelist
  // first.
  me.isHost = false;
  polls.setSavedPolls([lunch]);
  tell("startPoll", { pollquestionbank: [lunch] });
  room.close();
  expect(room.pollsLeft).toBeNull();
});

it("leaves leaders the votes of a poll that ran already when they came in", async () => {
  const { room, polls } = pollRoom({ leads: true });
  // The snapshot replaces `pollEventId` with the session's room number, so the room needs one
  // here.
  room._roomId = "100";
  const pollData = { pollQuestionBank: [lunch], PollDetailResults: { "ana00000+Ana": "A" } };
  TestBed.inject(RoomTopics).applySnapshot({ pollData } as never);
  // The saved polls must arrive although a poll is running. `forget` pairs votes with
  // `lastSavedPolls`, so leaving earlier would find nothing to pair.
  await vi.waitFor(() => expect(polls.lastSavedPolls).toEqual([lunch]));
  expect(polls.hasActivePoll).toBe(true);
  room.close();
  expect(room.pollsLeft?.polls).toEqual([{ poll: lunch, results: { "ana00000+Ana": "A" } }]);
});

it.each([
  ["host", true],
  ["presenter", false],
])("lies before a %s who comes in: %s", async (role, opens) => {
  const { me, polls } = pollRoom({ leads: role === "host" });
  me.isWebinarPresenter = role === "presenter";
  // With no poll and no remembered board, only `isHost` decides whether the board opens. Both
  // roles get the saved polls loaded.
  TestBed.inject(RoomTopics).applySnapshot({});
  await expect.poll(() => polls.hasSavedPolls).toBe(true);
  expect(polls.pollValueselected).toBe(opens);
});

it("tells guests that the poll is over, until the next one starts", async () => {
  const { tell, remote } = pollRoom();
  tell("startPoll", { pollquestionbank: [lunch] });
  tell("startPoll", { pollquestionbank: null });
  const notice = () => TestBed.inject(MatDialog).getDialogById("participant-poll-dialog");
  expect(notice()).toBeDefined();
  // Guests get a notice where leaders get the saved polls, so nothing is fetched.
  expect(remote).not.toHaveBeenCalled();
  tell("startPoll", { pollquestionbank: [lunch] });
  await expect.poll(notice).toBeUndefined();
});

it.each([
  ["a guest", { voteCounts: { A: 1 } }, false],
  ["a host", { PollDetailResults: { "ana00000+Ana": "A" } as const }, true],
])("tells %s of a webinar who sees the votes of a public poll", async (_who, results, leads) => {
  const { tell, room } = pollRoom({ leads });
  room.Event_mode = EventKind.Webinar;
  TestBed.inject(RoomTopics).applySnapshot({
    webinarSwitches: switchesOf({ enableShowParticipants: true } as EventRecord),
  });
  // Hides the audience from one another, while the poll itself is still marked as public.
  await room.enableShowParticipantsToggle(false);
  tell("startPoll", { pollquestionbank: [{ ...lunch, pollType: "Public" }] });
  tell("pollDetailResultsChanged", results);
  const card = TestBed.createComponent(PollCard);
  card.componentRef.setInput("poll", lunch);
  card.detectChanges();
  const { textContent: text } = card.nativeElement as HTMLElement;
  expect(text).toContain("Only the host and presenters see who chose what");
  expect(text).toContain("1 vote (100%)");
  // Both see the same count, but only the leader's results carry names to view.
  expect(text?.includes("View Voters")).toBe(leads);
});

it.each([
  ["Public", "Yes: 2 votes (67%)<br>No: 1 vote (33%)"],
  ["Private", ""],
])("tells guests how a %s poll went, and makes way for a game", async (pollType, text) => {
  const { tell } = pollRoom();
  tell("startPoll", { pollquestionbank: [{ ...lunch, pollType }] });
  // Of three votes, 2 / 3 rounds to 67% and 1 / 3 to 33%. For a private poll the text is empty, so
  // guests learn no counts.
  tell("pollDetailResultsChanged", { voteCounts: { A: 2, B: 1 } });
  tell("startPoll", { pollquestionbank: null });
  const dialogs = TestBed.inject(MatDialog);
  expect(dialogs.getDialogById("participant-poll-dialog")?.componentInstance).toMatchObject({ data: { text } });
  const game = { triviaRole: TriviaRole.TriviaPlaying, isShowTriviaDialog: true, startedAt: 1 };
  tell("startTrivia", { triviaStatus: true, name: "Hanna", ...game });
  await expect.poll(() => dialogs.getDialogById("participant-poll-dialog")).toBeUndefined();
});

it.each([
  ["Private", false],
  ["Public", true],
])("leaves the notice of a %s poll's end open for longer: %s", async (pollType, stays) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { tell } = pollRoom();
  tell("startPoll", { pollquestionbank: [{ ...lunch, pollType }] });
  tell("startPoll", { pollquestionbank: null });
  const notice = () => TestBed.inject(MatDialog).getDialogById("participant-poll-dialog");
  // A private poll's text is empty, so its notice closes after 10 seconds: still there at 9, gone
  // at 12. A public poll has a text even without votes, and waits for its button.
  await vi.advanceTimersByTimeAsync(9000);
  expect(notice()).toBeDefined();
  await vi.advanceTimersByTimeAsync(3000);
  expect(Boolean(notice())).toBe(stays);
});

it("lets who is writing finish before it tells them that the poll is over", () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { tell } = pollRoom();
  const message = document.body.appendChild(document.createElement("textarea"));
  onTestFinished(() => message.remove());
  message.focus();
  const notice = () => TestBed.inject(MatDialog).getDialogById("participant-poll-dialog");
  tell("startPoll", { pollquestionbank: [lunch] });
  tell("startPoll", { pollquestionbank: null });
  // Every input starts the wait anew, so five seconds of typing bring no notice, while two quiet
  // seconds do.
  for (let letter = 0; letter < 5; letter++) {
    vi.advanceTimersByTime(1000);
    message.dispatchEvent(new InputEvent("input", { bubbles: true }));
  }
  expect(notice()).toBeUndefined();
  vi.advanceTimersByTime(2000);
  expect(notice()).toBeDefined();
});

it.each([
  ["writes the others again where a platform deletes all polls together", {}, 1],
  ["leaves those gone that somebody else has deleted", { pollId: 1 }, 0],
])("%s", async (_case, answer, written) => {
  const { polls, remote } = pollRoom({ leads: true });
  polls.setSavedPolls([lunch, { ...lunch, pollId: 2 }]);
  // Nothing is stored any more after the deletion, so the second poll is missing as well. An
  // answer with the deleted `pollId` means that only this one was removed, and the other stays
  // gone. Without an id, the other is created again.
  remote.mockResolvedValue({ pollQuestionBank: [] });
  const platform = TestBed.inject(PollRemote);
  vi.spyOn(platform, "deletePollDetail").mockResolvedValue(answer);
  const create = vi.spyOn(platform, "createNewPoll").mockResolvedValue({});
  await TestBed.inject(SavedPolls).delete(lunch);
  expect(create).toHaveBeenCalledTimes(written);
});

it("leaves a running poll alone when the saved ones arrive late", async () => {
  const { tell, polls, remote } = pollRoom({ leads: true });
  tell("setCoHostStatus", { status: true, recRole: "initial" } as never);
  // The role change has already asked for the saved polls, so their answer comes in after this
  // start and must not replace the running poll.
  tell("startPoll", { pollquestionbank: [lunch] });
  await remote.mock.results[0]?.value;
  // Gives the code that waits for the answer another turn, so that the check doesn't come too
  // early.
  await Promise.resolve();
  expect(polls.hasActivePoll).toBe(true);
});

it("shows the room as it is now to who is let in, without the poll that ended while they waited", async () => {
  const { room, tell, polls, socket } = pollRoom();
  tell("startPoll", { pollquestionbank: [lunch] });
  // This answer has no poll data, so applying it has to remove the poll started above.
  socket.answers.joinRoom = { peers: [peer("Bo")], groups: [group("One", ["me", "Bo"])], lockLobby: true };
  tell("letIn");
  // Bo's appearance shows that the new state has been applied. Checked sooner, the old poll could
  // still be there.
  await expect.poll(() => room.GS_myGroupPeers.map(({ displayName }) => displayName)).toEqual(["Bo"]);
  expect(polls.hasActivePoll).toBe(false);
});
