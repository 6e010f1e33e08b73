import { randomUUID } from "node:crypto";
import * as v from "valibot";
import type { Handlers } from "../../protocol/room/message.ts";
import {
  firstQaSettings,
  type questions,
  timesAnswered,
  webinarQaItem,
  type WebinarQaItem,
} from "../../protocol/room/questions.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { firstOfMost } from "../brakes/shares.ts";
import type { Audience } from "./audience.ts";
import { KeptMap } from "./kept-map.ts";
import { answersAudience as answers, type Member, personKeyOf } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import { Told } from "./told.ts";
import { restored, type Reserved, type Topic } from "./topic.ts";

/** With the names of all who wrote, and who voted. */
const keptQuestion = v.object({
  ...v.omit(webinarQaItem, ["id", "upVote"]).entries,
  askedBy: v.string(),
  voters: v.array(v.string()),
});
type KeptQuestion = v.InferOutput<typeof keptQuestion>;

/** What many do goes to everybody together. */
const pauses = { changes: 100, votes: 1000 };
const mostWaitingOfOne = 20;
const mostCommentsOfOne = 20;
/** Of the whole list, which everybody gets on the way in: about 3000 questions, or fewer that were talked about. */
const mostLetters = 1_500_000;
/** Who wrote a text, when, and what else it says of it. */
const lettersAround = 200;
const nobody = { peerId: "", peerName: "" };

/** A webinar's questions: who asks, who answers, and who learns what of it. */
export class Questions implements Topic {
  readonly #room: Room;
  readonly #audience: Audience;
  readonly #questions: KeptMap<typeof keptQuestion>;
  #settings = firstQaSettings;
  readonly #tellSoon: () => void;
  readonly #tellVotesSoon: () => void;
  readonly #told = { audience: new Told<WebinarQaItem>(), answering: new Told<WebinarQaItem>() };
  /** Since `#told` has looked. */
  #hasChanged = false;
  /** What each page has of its owner's questions, as a text: nobody is sent a list again that is the same. */
  readonly #own = new WeakMap<Member, string>();

  constructor(room: Room, audience: Audience, platform: RoomPlatform) {
    this.#room = room;
    this.#audience = audience;
    this.#questions = new KeptMap(room, platform.roomStore, "questions", keptQuestion);
    this.#tellSoon = room.soon(pauses.changes, () => this.#tell());
    this.#tellVotesSoon = room.soon(pauses.votes, this.#tellSoon);
    room.roleChanged.add((member) => {
      if (audience.isWebinar) this.#tellWhole(member);
    });
  }

  readonly reserved = {
    submitQuestionAttendees: (member) => !answers(member),
    questionandAnsweredSettings: answers,
    manageQuestionHighlighted: answers,
  } satisfies Reserved<typeof questions.requests>;

  readonly changesNothing = [
    "submitQuestionAttendees",
    "submitAnswerAttendees",
    "upVoteQuestion",
    "manageQuestionHighlighted",
  ] satisfies (keyof typeof questions.requests)[];

  readonly requests = {
    submitQuestionAttendees: (me, { questionAndAnswer: { question } }) => {
      this.#expectMayWrite();
      const askedBy = personKeyOf(me);
      const waiting = [...this.#questions.items.values()].filter(
        (item) => item.askedBy === askedBy && !item.isDissmissed && !timesAnswered(item),
      );
      // A page that did not hear the answer asks again.
      const isSame = ({ question: { questionText, isprivately } }: KeptQuestion) =>
        questionText === question.questionText && isprivately === question.isprivately;
      if (waiting.some(isSame)) return;
      if (waiting.length >= mostWaitingOfOne)
        refuse("You have asked a lot. Ask again when some of it is answered.", "TOO_MANY");
      if (question.isAnonymous && !this.#settings.displayQuestionAnonymous)
        refuse("The host has switched off anonymous questions. Others will see your name.", "NOT_ANONYMOUS");
      this.#set(randomUUID(), {
        question: { ...question, ...writerOf(me), answeredinLive: false, isHighlighted: false },
        answers: [],
        comments: [],
        isDissmissed: false,
        askedBy,
        voters: [],
      });
    },
    submitAnswerAttendees: (me, sent) => {
      this.#expectMayWrite();
      const { questionId } = sent;
      const item = this.#questionFor(me, questionId);
      if (sent.qaAction === "questionComment") this.#comment(me, questionId, sent.answer.commentText);
      else if (!answers(me)) refuse("You are not allowed to do this.", "NOT_ALLOWED");
      else if (sent.qaAction === "TypeAnswer") {
        const isSame = item.answers.some(
          ({ peerId, answerText }) => peerId === me.id && answerText === sent.answer.answerText,
        );
        if (isSame) return;
        if (timesAnswered(item) > sent.timesAnswered)
          refuse("This question has been answered meanwhile. Send again to add your answer.", "ANSWERED");
        this.#set(questionId, {
          ...item,
          question: { ...item.question, isHighlighted: false },
          answers: [...item.answers, { ...sent.answer, ...writerOf(me) }],
        });
      } else if (sent.qaAction === "deleteQuestion") {
        this.#questions.delete(questionId);
        this.#changed();
      } else if (sent.qaAction === "answerLive")
        this.#set(questionId, { ...item, question: { ...item.question, answeredinLive: true, isHighlighted: false } });
      else {
        const isDissmissed = sent.qaAction === "dismissQuestion";
        const isHighlighted = item.question.isHighlighted && !isDissmissed;
        this.#set(questionId, { ...item, question: { ...item.question, isHighlighted }, isDissmissed });
      }
    },
    upVoteQuestion: (me, { questionId }) => {
      this.#expectMayWrite();
      if (!this.#settings.displayupVotes) refuse("The host has switched off votes.", "VOTES_OFF");
      const item = this.#questionFor(me, questionId);
      const voter = personKeyOf(me);
      const others = item.voters.filter((other) => other !== voter);
      const voters = others.length < item.voters.length ? others : [...others, voter];
      this.#questions.grow(questionId, { ...item, voters });
      this.#changed(this.#tellVotesSoon);
      for (const told of Object.values(this.#told)) told.tellAgain(questionId);
      this.#own.delete(me);
      return votes(voters, me);
    },
    questionandAnsweredSettings: (_me, { hostSettingsPanel }) => {
      this.#settings = hostSettingsPanel;
      this.#room.tellAll("questionandAnsweredSettings", { hostSettingsPanel });
      this.#changed();
    },
    manageQuestionHighlighted: (me, { questionId, highlighted }) => {
      const wanted = this.#questionFor(me, questionId);
      if (highlighted && wanted.question.isprivately) refuse("A private question can't be shown to all.", "PRIVATE");
      if (highlighted && wanted.isDissmissed) refuse("Restore this question first.", "DISMISSED");
      for (const [id, item] of this.#questions.items) {
        const isHighlighted = id === questionId ? highlighted : item.question.isHighlighted && !highlighted;
        if (isHighlighted !== item.question.isHighlighted)
          this.#set(id, { ...item, question: { ...item.question, isHighlighted } });
      }
    },
  } satisfies Handlers<typeof questions.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    const hostSettingsPanel = this.#settings;
    if (!me) return { hostSettingsPanel };
    this.#look();
    const mine = this.#questionsOf(me);
    this.#own.set(me, JSON.stringify(mine));
    const others = this.#listFor(me).filter(({ id }) => !mine.some((item) => item.id === id));
    return { hostSettingsPanel, allQuestionAndAnswerList: [...mine, ...others] };
  }

  restore(snapshot: RoomSnapshot) {
    this.#settings = restored({ hostSettingsPanel: this.#settings }, snapshot).hostSettingsPanel;
    this.#questions.restore();
    this.#news(); // pages are given all of it when they come back
  }

  #expectMayWrite() {
    const { isWebinar, switches } = this.#audience;
    if (!isWebinar || !switches.enableQuestionandAnswer)
      refuse("The host has switched off questions.", "QUESTIONS_OFF");
  }

  /** What somebody doesn't see is as good as gone. */
  #questionFor(me: Member, id: string) {
    const item = this.#questions.items.get(id);
    const isSeen = item && (answers(me) || item.askedBy === personKeyOf(me) || this.#asAudienceSees(id, item));
    return isSeen ? item : refuse("This question is gone.", "QUESTION_GONE");
  }

  #comment(me: Member, id: string, commentText: string) {
    if (!this.#settings.displayComments) refuse("The host has switched off comments.", "COMMENTS_OFF");
    const item = this.#questionFor(me, id);
    const own = item.comments.filter(({ peerId }) => peerId === me.id);
    if (own.some((comment) => comment.commentText === commentText)) return;
    if (own.length >= mostCommentsOfOne) refuse("You have written enough about this question.", "TOO_MANY");
    this.#set(id, { ...item, comments: [...item.comments, { commentText, ...writerOf(me) }] });
  }

  /** Where people write from, by their keys and places. */
  get #networks() {
    const { knownPeople } = this.#room;
    return new Map(knownPeople.flatMap((one) => [personKeyOf(one), one.id].map((key) => [key, one.identity.address])));
  }

  #set(id: string, item: KeptQuestion) {
    this.#questions.set(id, item);
    this.#shorten();
    this.#changed();
  }

  /** The network that has written most loses its first text, until the others' fit. */
  #shorten() {
    let isFull = !this.#room.memory.fits();
    while (isFull || this.#questions.letters > mostLetters) {
      const networks = this.#networks;
      const written = [...this.#questions.items].flatMap(([id, { askedBy, question, answers, comments }]) => [
        { id, text: question, by: askedBy, letters: lettersAround + question.questionText.length },
        ...answers.map((text) => ({ id, text, by: text.peerId, letters: lettersAround + text.answerText.length })),
        ...comments.map((text) => ({ id, text, by: text.peerId, letters: lettersAround + text.commentText.length })),
      ]);
      if (!isFull && written.reduce((sum, { letters }) => sum + letters, 0) <= mostLetters) return; // all else is votes
      isFull = false;
      const first = firstOfMost(
        written,
        ({ by }) => networks.get(by) ?? by,
        ({ letters }) => letters,
      );
      if (first) this.#forget(first.id, first.text);
    }
  }

  #forget(id: string, text: object) {
    const item = this.#questions.items.get(id);
    const isLeft = (other: object) => other !== text;
    if (item && isLeft(item.question))
      this.#questions.set(id, {
        ...item,
        answers: item.answers.filter(isLeft),
        comments: item.comments.filter(isLeft),
      });
    else this.#questions.delete(id);
  }

  #changed(tellSoon = this.#tellSoon) {
    this.#hasChanged = true;
    tellSoon();
  }

  /** For who is given the list before the others are told. */
  #look() {
    if (!this.#hasChanged) return;
    this.#hasChanged = false;
    this.#told.answering.look(this.#forThoseWhoAnswer());
    this.#told.audience.look(this.#forAudience());
  }

  #news() {
    this.#hasChanged = false;
    return {
      answering: this.#told.answering.newsIn(this.#forThoseWhoAnswer()),
      audience: this.#told.audience.newsIn(this.#forAudience()),
    };
  }

  /** What many share is one message; what somebody asked comes apart, before it. */
  #tell() {
    const askers = new Set([...this.#questions.items.values()].map(({ askedBy }) => askedBy));
    for (const member of this.#room.members.values()) this.#tellOwn(member, askers.has(personKeyOf(member)));
    const { answering, audience } = this.#news();
    if (answering) this.#room.tellThose(answers, "questionsChanged", answering);
    if (audience) this.#room.tellThose((member) => !answers(member), "questionsChanged", audience);
  }

  #tellWhole(me: Member) {
    this.#look();
    this.#tellOwn(me);
    const allQuestionAndAnswerList = answers(me) ? this.#forThoseWhoAnswer() : this.#forAudience();
    this.#room.tellThose((member) => member === me, "submitQuestionAttendeesChanged", { allQuestionAndAnswerList });
  }

  #tellOwn(me: Member, hasAsked = true) {
    const allQuestionAndAnswerList = hasAsked ? this.#questionsOf(me) : [];
    const text = JSON.stringify(allQuestionAndAnswerList);
    if (this.#own.get(me) === text) return;
    this.#own.set(me, text);
    this.#room.tell(me, "myQuestionsChanged", { allQuestionAndAnswerList });
  }

  #listFor(me: Member) {
    return answers(me) ? this.#forThoseWhoAnswer(me) : this.#forAudience(me);
  }

  #forThoseWhoAnswer(me?: Member): WebinarQaItem[] {
    return [...this.#questions.items].map(([id, { askedBy: _, voters, question, ...rest }]) => ({
      ...rest,
      id,
      question: question.isAnonymous ? { ...question, ...nobody } : question,
      upVote: votes(voters, me),
    }));
  }

  #forAudience(me?: Member) {
    return [...this.#questions.items].flatMap(([id, item]) => this.#asAudienceSees(id, item, me) ?? []);
  }

  #asAudienceSees(id: string, { question, answers: all, ...item }: KeptQuestion, me?: Member): WebinarQaItem | null {
    const answers = all.filter(({ isprivately }) => !isprivately);
    const isShown =
      this.#settings.displayAllQuestion || question.isHighlighted || timesAnswered({ question, answers }) > 0;
    if (question.isprivately || item.isDissmissed || !isShown) return null;
    const asker = question.isAnonymous ? nobody : { peerId: "" };
    return { id, question: { ...question, ...asker }, answers, ...this.#extrasOf(item, me) };
  }

  #questionsOf(me: Member): WebinarQaItem[] {
    const key = personKeyOf(me);
    return [...this.#questions.items].flatMap(([id, { question, answers, ...item }]) =>
      item.askedBy === key
        ? { id, question: { ...question, peerId: me.id }, answers, ...this.#extrasOf(item, me) }
        : [],
    );
  }

  /** What the audience adds to a question, as far as the host lets it. Of others they learn at most the names. */
  #extrasOf({ comments, voters, isDissmissed }: Omit<KeptQuestion, "question" | "answers">, me?: Member) {
    const { displayComments, displayupVotes } = this.#settings;
    return {
      comments: displayComments ? comments.map((comment) => ({ ...comment, peerId: "" })) : [],
      upVote: displayupVotes ? votes(voters, me) : {},
      isDissmissed,
    };
  }
}

const writerOf = ({ id, name }: Member) => ({ peerId: id, peerName: name, time: Date.now() });

/** `me` finds the own vote among them. */
const votes = (voters: readonly string[], me?: Member) =>
  Object.fromEntries(
    voters.map((voter, index) => [me && voter === personKeyOf(me) ? me.id : String(index), true as const]),
  );
