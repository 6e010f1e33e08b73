/*
 * Runs the questions from the room's messages to the fields of WebinarService and the toasts, with
 * a fixture in place of the real room. Each test joins with a snapshot, sends notifications or
 * calls QuestionActions, then reads the lists, the toasts or the requests that the socket was
 * asked for. The first group looks as an attendee, the second as the host.
 */
import { TestBed } from "@angular/core/testing";
import { beforeEach, describe, expect, it, vi } from "vitest";
import type { WebinarQaItem, WebinarQuestion } from "../../../protocol/room/questions.ts";
import { Losses } from "../../core/losses.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { RoomTopics } from "../../room/client/room-topics.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { idOf, refusal, roomWith } from "../../room/room-fixture.ts";
import { WebinarService } from "../webinar-service.ts";
import { QuestionActions } from "./question-actions.ts";

/**
 * The id has to be a number in text, as it is also the time: asked("2") is newer than asked("1").
 * The overrides are spread last, so they win over the defaults.
 */
const asked = (id: string, question: Partial<WebinarQuestion> = {}, item: Partial<WebinarQaItem> = {}) => {
  const time = Number(id);
  const marks = { isprivately: false, isAnonymous: false, answeredinLive: false, isHighlighted: false };
  return {
    id,
    question: { peerId: "", peerName: "Ana", questionText: `Question ${id}?`, time, ...marks, ...question },
    answers: [],
    comments: [],
    upVote: 0,
    isDissmissed: false,
    ...item,
  } satisfies WebinarQaItem;
};
const mine = { peerId: idOf("me") };
const byHost = { peerId: idOf("host"), peerName: "Hanna", time: 9, isprivately: false };
const answered = { answers: [{ ...byHost, answerText: "Yes" }] };

let fixture: ReturnType<typeof roomWith>;
let webinar: WebinarService;
let actions: QuestionActions;
const toasts = () => TestBed.inject(ToastService).groupNotifications.map(({ text }) => text);
const tell = (...allQuestionAndAnswerList: WebinarQaItem[]) =>
  fixture.tell("submitQuestionAttendeesChanged", { allQuestionAndAnswerList });
/**
 * Splits the questions by asker, so that own ones come only in the list of my own, as a snapshot
 * brings them. Calling it a second time stands for a return after a lost connection.
 */
const join = (...all: WebinarQaItem[]) =>
  TestBed.inject(RoomTopics).applySnapshot({
    allQuestionAndAnswerList: all.filter(({ question }) => question.peerId !== mine.peerId),
    myQuestionAndAnswerList: all.filter(({ question }) => question.peerId === mine.peerId),
  });
const idsOf = (list: WebinarQaItem[]) => list.map(({ id }) => id);

beforeEach(() => {
  vi.spyOn(HTMLMediaElement.prototype, "play").mockResolvedValue();
  fixture = roomWith("Ana");
  // The same id as in the questions marked as mine, by which join tells them from the others.
  fixture.room._peerId = idOf("me");
  webinar = TestBed.inject(WebinarService);
  actions = TestBed.inject(QuestionActions);
});

describe("the audience", () => {
  it("finds own questions and votes among what all are told", async () => {
    join(asked("1"), asked("2", mine, answered), asked("3", { ...mine, isprivately: true }));
    webinar.displayAllQuestion = true;
    // The reply that the socket will give. The count of 2 in the next check can come only from it,
    // as the question began with 0.
    fixture.socket.answers.upVoteQuestion = { upVote: 2, isMine: true };
    await actions.upVoteQuestion("1");
    expect(webinar.openQuestionAndAnswerList.at(-1)?.upVote).toBe(2);
    // Question 2 comes here without its asker's id, and still counts as mine because my own list
    // has it too. The private question 3 stays out of the open list.
    tell(asked("1", {}, { upVote: 3 }), asked("2", {}, answered));
    expect(idsOf(webinar.openQuestionAndAnswerList)).toEqual(["2", "1"]);
    expect(webinar.openQuestionAndAnswerList.at(-1)?.upVote).toBe(3);
    expect([...webinar.votedQuestions]).toEqual(["1"]);
    expect(idsOf(webinar.myquestionQuestionAndAnswerList)).toEqual(["3", "2"]);
  });

  it("follows what is new in the list, and loses an own question that the host has deleted", () => {
    webinar.displayAllQuestion = true;
    join(asked("1"), asked("2"), asked("3", { ...mine, isprivately: true }));
    // Question 4 is both set and gone and yet remains, so what is set wins. Question 2 is only
    // gone and disappears, which leaves 4 and 1, the newest first.
    fixture.tell("questionsChanged", { set: [asked("1", {}, answered), asked("4")], gone: ["2", "4"] });
    fixture.tell("myQuestionsChanged", { allQuestionAndAnswerList: [] });
    expect(idsOf(webinar.openQuestionAndAnswerList)).toEqual(["4", "1"]);
    expect(webinar.openQuestionAndAnswerList.at(-1)?.answers).toHaveLength(1);
    expect(webinar.myquestionQuestionAndAnswerList).toEqual([]);
  });

  it("is told of an answer, also of one that came while the connection was lost, and finds it with one click", () => {
    join(asked("1", mine, answered), asked("2", mine));
    expect(toasts()).toEqual([]);
    // Only question 2 has gained an answer since, so there is one toast. Its text has a tag in it,
    // which must come out escaped inside the toast's own bold type.
    join(asked("1", mine, answered), asked("2", { ...mine, questionText: "<b>Why?" }, answered));
    expect(toasts()).toEqual(['Your question "<b>&#60;b&#62;Why?</b>" has been answered.']);
    expect(webinar.attendeeSideDot).toBe(true);
    TestBed.inject(ToastService).groupNotifications[0]?.clickCallback?.();
    expect(TestBed.inject(SidePanel).shown).toBe("questions");
    expect(webinar).toMatchObject({
      attendeeSideDot: false,
      Webi_showAttendeesPanel: "myQuestion",
      expandResponses: { 2: true },
    });
  });

  it("has an empty box at once, and a refused question back, also where the next one has begun", async () => {
    webinar.typeYourQuestion = " Why? ";
    fixture.socket.answers.submitQuestionAttendees = refusal;
    await actions.submitQuestionAttendees();
    expect(webinar.typeYourQuestion).toBe(" Why? ");
    // Not awaited yet: the box must be empty before the room replies, so that "When?" starts a new
    // text. After the refusal the old text goes in front of it on a line of its own.
    const asking = actions.submitQuestionAttendees();
    webinar.typeYourQuestion += "When?";
    await asking;
    expect(webinar.typeYourQuestion).toBe(" Why? \nWhen?");
    // Leaving the room clears the questions, but what is typed must survive it.
    TestBed.inject(RoomTopics).clear();
    expect(webinar.typeYourQuestion).toBe(" Why? \nWhen?");
    delete fixture.socket.answers.submitQuestionAttendees;
    await actions.submitQuestionAttendees();
    expect(webinar).toMatchObject({ typeYourQuestion: "", Webi_showAttendeesPanel: "myQuestion" });
  });

  it("has the question sent that a lost connection left in its box, unless it is changed", async () => {
    const { room, socket } = fixture;
    // Each row has what is typed after the loss and how many requests are expected. An unchanged
    // "Why?" is sent again on entering, which makes 2. With " When?" added it stays in the box,
    // and only the first request was made.
    for (const [change, times] of [
      ["", 2],
      [" When?", 1],
    ] as const) {
      // Both rounds share one socket, so the first round's requests would be counted in the
      // second.
      socket.asked.length = 0;
      socket.answers.submitQuestionAttendees = new RoomError("The connection was lost.", "LOST");
      webinar.typeYourQuestion = "Why?";
      await actions.submitQuestionAttendees();
      webinar.typeYourQuestion += change;
      delete socket.answers.submitQuestionAttendees;
      room.entered.next();
      // Sending again happens in the background after entering, hence the poll. The expected text
      // is empty for the unchanged question and "Why? When?" for the other.
      await expect.poll(() => webinar.typeYourQuestion).toBe(change && `Why?${change}`);
      expect(socket.asked.filter(([name]) => name === "submitQuestionAttendees")).toHaveLength(times);
    }
  });
});

describe("those who answer", () => {
  beforeEach(() => (fixture.me.isHost = true));

  it("are told of the newest question, an open and a private one apart, and not of those before them", () => {
    join(asked("1"));
    // Question 1 is known from joining. Of the open ones 2 and 3 only the newest is told, without
    // a name, and the private 4 gets a toast of its own.
    tell(asked("1"), asked("2"), asked("3", { isAnonymous: true, peerName: "" }), asked("4", { isprivately: true }));
    expect(toasts()).toEqual(["New question from <b>Anonymous</b>", "Private question from <b>Ana</b>"]);
    // Both were told before, so the count stays at 2.
    tell(asked("3"), asked("4", { isprivately: true }));
    expect(toasts()).toHaveLength(2);
    expect(TestBed.inject(Losses).textOf("end")).toContain("questions");
  });

  it("find each question on one tab", () => {
    // Question 3 is private but answered, so it leaves the private tab. Question 4 has no written
    // answer and counts as answered by its live mark. Question 5 has an answer, but being
    // dismissed goes first.
    join(
      asked("1"),
      asked("2", { isprivately: true }),
      asked("3", { isprivately: true }, answered),
      asked("4", { answeredinLive: true }),
      asked("5", {}, { ...answered, isDissmissed: true }),
    );
    expect([
      idsOf(webinar.unanswredQuestionAndAnswerList),
      idsOf(webinar.answredQuestionAndAnswerList),
      idsOf(webinar.dismissedQuestionAndAnswerList),
      idsOf(webinar.privateQuestionAndAnswerList),
    ]).toEqual([["1"], ["4", "3"], ["5"], ["2"]]);
  });

  it("change one setting and leave the others", async () => {
    // Three settings are on beforehand. The request must carry all five, with only displayComments
    // changed, because the room gets the whole panel and not the difference.
    Object.assign(webinar, { displayAllQuestion: true, displayupVotes: true, displayQuestionAnonymous: true });
    await actions.questionandAnsweredSettings("allQuestionComments");
    expect(fixture.socket.asked.at(-1)?.[1]).toEqual({
      hostSettingsPanel: {
        displayAnswredQuestion: false,
        displayAllQuestion: true,
        displayComments: true,
        displayupVotes: true,
        displayQuestionAnonymous: true,
      },
    });
  });
});
