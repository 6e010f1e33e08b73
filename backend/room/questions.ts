/*
 * Keeps a webinar's questions with their answers, comments and votes, and works out what each
 * reader may see of them. A request checks the sender's rights and the host's settings, then
 * stores a changed copy of the question, which may push out older texts and starts a timer. When
 * it fires, askers get their own lists, and then those who answer and the audience each get the
 * news of the list they share. The shared lists are built on demand and stay valid until the next
 * change, so whatever alters questions, votes or settings has to pass through `#changed`. Who
 * joins gets whole lists at once, after pending changes were noted for the others.
 */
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
import { writtenOnce } from "./answer-encoder.ts";
import type { Audience } from "./audience.ts";
import { KeptMap } from "./kept-map.ts";
import { ListNews } from "./list-news.ts";
import { answersAudience as answers, expectNotBanned, inside, type Member, personKeyOf } from "./member.ts";
import { QuestionVotes } from "./question-votes.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import { restored, type Rights, type Topic } from "./topic.ts";

/** A question with the names of all who wrote; earlier versions also kept who voted. */
const keptQuestion = v.object({
  ...v.omit(webinarQaItem, ["id", "upVote"]).entries,
  askedBy: v.string(),
  voters: v.exactOptional(v.array(v.string())),
});
/**
 * The id is the key in the map and votes are counted apart, so neither is kept here. `askedBy`
 * tells whose question it is even when it is anonymous, and is left out of each list that is sent.
 */
type KeptQuestion = v.InferOutput<typeof keptQuestion>;

/** How often changes and votes are told, each time all together. */
const pauses = { changes: 100, votes: 1000 };
/**
 * Waiting means neither answered nor dismissed, so an asker gets room again as the host works
 * through the list.
 */
const mostWaitingOfOne = 20;
/**
 * Counted for each question apart.
 */
const mostCommentsOfOne = 20;
/** Letters of the whole list, which everybody gets when they join: about 3000 questions, or fewer with many answers. */
const mostLetters = 1_500_000;
/** Letters beside each text: who wrote it, when, and what else is known of it. */
const lettersAround = 200;
/**
 * Spread over a question to blank its asker.
 */
const nobody = { peerId: "", peerName: "" };

/** A webinar's questions: who asks, who answers, and who learns what about them. */
export class Questions implements Topic {
  readonly #room: Room;
  readonly #audience: Audience;
  readonly #questions: KeptMap<typeof keptQuestion>;
  readonly #votes: QuestionVotes;
  /**
   * Replaced as a whole and not changed in place, as other rooms start with the same object.
   */
  #settings = firstQaSettings;
  readonly #tellSoon: () => void;
  readonly #tellVotesSoon: () => void;
  /**
   * Two records, because the audience and those who answer get different lists and thus different
   * news.
   */
  readonly #told = { audience: new ListNews<WebinarQaItem>(), answering: new ListNews<WebinarQaItem>() };
  /** Whether something has changed since `#told` last looked. */
  #hasChanged = false;
  /** The lists that many people share, until something changes: a hall that comes back gets the same text. */
  #lists: Record<"audience" | "answering", WebinarQaItem[]> | null = null;
  /** What each page has of its owner's own questions, as text, so that nobody is sent the same list again. */
  readonly #own = new WeakMap<Member, string>();

  constructor(room: Room, audience: Audience, platform: RoomPlatform) {
    this.#room = room;
    this.#audience = audience;
    this.#questions = new KeptMap(room, platform.roomStore, "questions", keptQuestion);
    this.#votes = new QuestionVotes(room, platform.roomStore);
    this.#tellSoon = room.soon(pauses.changes, () => this.#tell());
    // Votes pass through both pauses. A change that is told meanwhile brings them along, as
    // `#tell` compares whole lists.
    this.#tellVotesSoon = room.soon(pauses.votes, this.#tellSoon);
    // A new role may mean the other shared list. News of changes wouldn't do then, so this person
    // gets the list whole.
    room.roleChanged.add((member) => {
      if (audience.isWebinar) this.#tellWhole(member);
    });
  }

  /**
   * Those who answer can't ask. `submitAnswerAttendees` is open to attendees because comments come
   * the same way; its handler turns them away from the other actions.
   */
  readonly rights = {
    submitQuestionAttendees: (member) => !answers(member),
    submitAnswerAttendees: inside,
    upVoteQuestion: inside,
    questionandAnsweredSettings: answers,
    manageQuestionHighlighted: answers,
  } satisfies Rights<typeof questions.requests>;

  /**
   * These requests leave `hostSettingsPanel` alone, the one thing that a snapshot without a member
   * holds.
   */
  readonly changesNothing = [
    "submitQuestionAttendees",
    "submitAnswerAttendees",
    "upVoteQuestion",
    "manageQuestionHighlighted",
  ] satisfies (keyof typeof questions.requests)[];

  readonly requests = {
    submitQuestionAttendees: (me, { questionAndAnswer: { question } }) => {
      this.#expectMayWrite();
      // A ban matters only where the whole audience would read the question at once. A private
      // one, or one that waits for an answer to be seen, still goes through.
      if (this.#settings.displayAllQuestion && !question.isprivately) expectNotBanned(me);
      const askedBy = personKeyOf(me);
      const waiting = [...this.#questions.items.values()].filter(
        (item) => item.askedBy === askedBy && !item.isDissmissed && !timesAnswered(item),
      );
      // Finds a question that a page has sent again, as it didn't hear the answer.
      const isSame = ({ question: { questionText, isprivately } }: KeptQuestion) =>
        questionText === question.questionText && isprivately === question.isprivately;
      // Comes before the limit, so that sending the 20th question again succeeds quietly and isn't
      // refused as one too many. Only waiting questions are compared: once answered or dismissed,
      // the same words may be asked anew.
      if (waiting.some(isSame)) return;
      if (waiting.length >= mostWaitingOfOne)
        refuse("You have asked a lot. Ask again when some of it is answered.", "TOO_MANY");
      if (question.isAnonymous && !this.#settings.displayQuestionAnonymous)
        refuse("The host has switched off anonymous questions. Others will see your name.", "NOT_ANONYMOUS");
      // Name and id are kept even for an anonymous question and blanked when lists are made.
      // `writerOf` is spread after the sent question, so its values win over whatever a page put
      // there.
      this.#set(randomUUID(), {
        question: { ...question, ...writerOf(me), answeredinLive: false, isHighlighted: false },
        answers: [],
        comments: [],
        isDissmissed: false,
        askedBy,
      });
    },
    submitAnswerAttendees: (me, sent) => {
      this.#expectMayWrite();
      const { questionId } = sent;
      // Runs before the actions are told apart, so each of them is refused for a question that the
      // sender can't see.
      const item = this.#questionFor(me, questionId);
      if (sent.qaAction === "questionComment") this.#comment(me, questionId, sent.answer.commentText);
      else if (!answers(me)) refuse("You are not allowed to do this.", "NOT_ALLOWED");
      else if (sent.qaAction === "TypeAnswer") {
        // The same answer from the same person is a repeat. It has to be caught before the count
        // is compared, or a page that sends again would be refused because of its own first
        // answer.
        const isSame = item.answers.some(
          ({ peerId, answerText }) => peerId === me.id && answerText === sent.answer.answerText,
        );
        if (isSame) return;
        // Two people who saw no answer both send 0. The first is taken, the count becomes 1, and 1
        // > 0 refuses the second; sent again with 1, it is added.
        if (timesAnswered(item) > sent.timesAnswered)
          refuse("This question has been answered meanwhile. Send again to add your answer.", "ANSWERED");
        this.#set(questionId, {
          ...item,
          question: { ...item.question, isHighlighted: false },
          answers: [...item.answers, { ...sent.answer, ...writerOf(me) }],
        });
      } else if (sent.qaAction === "deleteQuestion") {
        // Doesn't go through `#set`, so it has to report the change itself. Votes for the question
        // stay behind, and `#votedBy` leaves them out.
        this.#questions.delete(questionId);
        this.#changed();
      } else if (sent.qaAction === "answerLive")
        this.#set(questionId, { ...item, question: { ...item.question, answeredinLive: true, isHighlighted: false } });
      else {
        // Only dismissing and restoring are left here. Dismissing drops the highlight for good: a
        // restored question comes back without it.
        const isDissmissed = sent.qaAction === "dismissQuestion";
        const isHighlighted = item.question.isHighlighted && !isDissmissed;
        this.#set(questionId, { ...item, question: { ...item.question, isHighlighted }, isDissmissed });
      }
    },
    upVoteQuestion: (me, { questionId }) => {
      this.#expectMayWrite();
      if (!this.#settings.displayupVotes) refuse("The host has switched off votes.", "VOTES_OFF");
      const { askedBy } = this.#questionFor(me, questionId);
      const voted = this.#votedBy(me);
      // A vote is a switch: with "a" among the voted ids, voting for "a" again stores the list
      // without it and returns `isMine: false`.
      const isMine = !voted.includes(questionId);
      this.#votes.set(personKeyOf(me), isMine ? [...voted, questionId] : voted.filter((id) => id !== questionId));
      // Votes are stored without `#set`, so the memory is checked here, and votes make room rather
      // than questions.
      if (!this.#room.memory.fits()) this.#votes.shorten(this.#networks);
      this.#changed(this.#tellVotesSoon);
      for (const told of Object.values(this.#told)) told.tellAgain(questionId);
      // Forgets what this page has, so that the next `#tellOwn` sends the list even if it reads as
      // before, as when a vote is cast and taken back within one pause.
      if (askedBy === personKeyOf(me)) this.#own.delete(me);
      return { upVote: this.#votes.countFor(questionId), isMine };
    },
    questionandAnsweredSettings: (_me, { hostSettingsPanel }) => {
      this.#settings = hostSettingsPanel;
      this.#room.tellAll("questionandAnsweredSettings", { hostSettingsPanel });
      // The settings decide what the audience's list holds, so the shared lists have to be built
      // anew.
      this.#changed();
    },
    manageQuestionHighlighted: (me, { questionId, highlighted }) => {
      const wanted = this.#questionFor(me, questionId);
      // Both checks apply only to switching on; a highlight can be taken off whatever the state of
      // the question.
      if (highlighted && wanted.question.isprivately) refuse("A private question can't be shown to all.", "PRIVATE");
      if (highlighted && wanted.isDissmissed) refuse("Restore this question first.", "DISMISSED");
      for (const [id, item] of this.#questions.items) {
        // Switching one on switches the others off, so at most one stays highlighted. Switching
        // off touches only the question that was named.
        const isHighlighted = id === questionId ? highlighted : item.question.isHighlighted && !highlighted;
        if (isHighlighted !== item.question.isHighlighted)
          this.#set(id, { ...item, question: { ...item.question, isHighlighted } });
      }
    },
  } satisfies Handlers<typeof questions.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    const hostSettingsPanel = this.#settings;
    // Without a member there are only the settings, which is also all that `restore` takes from a
    // snapshot. Questions and votes come back from the store.
    if (!me) return { hostSettingsPanel };
    this.#look();
    const myQuestionAndAnswerList = this.#questionsOf(me);
    // Notes what this page is about to get, so that the next `#tellOwn` stays silent unless
    // something differs.
    this.#own.set(me, JSON.stringify(myQuestionAndAnswerList));
    return {
      hostSettingsPanel,
      allQuestionAndAnswerList: this.#listFor(me),
      myQuestionAndAnswerList,
      votedQuestions: this.#votedBy(me),
    };
  }

  restore(snapshot: RoomSnapshot) {
    this.#settings = restored({ hostSettingsPanel: this.#settings }, snapshot).hostSettingsPanel;
    this.#questions.restore();
    // Turns voters kept inside questions into single votes: a question "q" with voters "x" and "y"
    // gives two pairs with the id "q".
    const earlier = [...this.#questions.items].flatMap(([id, { voters = [] }]) =>
      voters.map((voter) => ({ voter, id })),
    );
    this.#votes.restore(earlier);
    // Done last, as the back end may be stopped between the two.
    for (const [id, { voters, ...item }] of this.#questions.items) if (voters) this.#questions.set(id, item);
    this.#news(); // they get the whole list when they are back
  }

  #expectMayWrite() {
    const { isWebinar, switches } = this.#audience;
    if (!isWebinar || !switches.enableQuestionandAnswer)
      refuse("The host has switched off questions.", "QUESTIONS_OFF");
  }

  /** A question that somebody may see. Any other is as good as gone. */
  #questionFor(me: Member, id: string) {
    const item = this.#questions.items.get(id);
    // Three ways to see a question: by answering, by having asked it, or because the audience's
    // list would hold it. Being hidden and being deleted give the same refusal, so a guess at an
    // id reveals nothing.
    const isSeen = item && (answers(me) || item.askedBy === personKeyOf(me) || this.#asAudienceSees(id, item));
    return isSeen ? item : refuse("This question was deleted.", "QUESTION_GONE");
  }

  #votedBy(me: Member) {
    // Skips votes for deleted questions. The next vote stores this filtered list, which clears
    // them away for good.
    return this.#votes.by(personKeyOf(me)).filter((id) => this.#questions.items.has(id));
  }

  #comment(me: Member, id: string, commentText: string) {
    // A comment is refused during a ban whatever the settings, unlike a question.
    expectNotBanned(me);
    if (!this.#settings.displayComments) refuse("The host has switched off comments.", "COMMENTS_OFF");
    const item = this.#questionFor(me, id);
    const own = item.comments.filter(({ peerId }) => peerId === me.id);
    // As with questions, a repeat is accepted quietly before the limit is looked at.
    if (own.some((comment) => comment.commentText === commentText)) return;
    if (own.length >= mostCommentsOfOne) refuse("You have written enough about this question.", "TOO_MANY");
    this.#set(id, { ...item, comments: [...item.comments, { commentText, ...writerOf(me) }] });
  }

  /** The networks of all writers, by their keys and by their ids. */
  get #networks() {
    const { knownPeople } = this.#room;
    // Questions are kept with the person key of their writer, answers and comments with the id, so
    // `#shorten` needs to find a network by either.
    return new Map(knownPeople.flatMap((one) => [personKeyOf(one), one.id].map((key) => [key, one.identity.network])));
  }

  #set(id: string, item: KeptQuestion) {
    this.#questions.set(id, item);
    // Runs after storing, so that the new text counts too; it may itself be the one that goes.
    this.#shorten();
    this.#changed();
  }

  /** Deletes questions where there are too many: the first one of the network with most of them. */
  #shorten() {
    // Full memory costs one text for each call, as the flag is cleared in the first round. The
    // limit on letters is checked again each round until the list is short enough.
    let isFull = !this.#room.memory.fits();
    while (isFull || this.#questions.letters > mostLetters) {
      const networks = this.#networks;
      // Lists each text by itself, so that long answers weigh on their own writer and not on the
      // asker. A question of 100 letters with an answer of 50 gives entries of 300 and 250.
      const written = [...this.#questions.items].flatMap(([id, { askedBy, question, answers, comments }]) => [
        { id, text: question, by: askedBy, letters: lettersAround + question.questionText.length },
        ...answers.map((text) => ({ id, text, by: text.peerId, letters: lettersAround + text.answerText.length })),
        ...comments.map((text) => ({ id, text, by: text.peerId, letters: lettersAround + text.commentText.length })),
      ]);
      isFull = false;
      // A writer whose network isn't known counts as a network of their own.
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
    // Compares objects, not words: `text` has to be the very object inside the stored item, so
    // that an equal answer by somebody else stays.
    const isLeft = (other: object) => other !== text;
    // If the text is an answer or a comment, only that goes. If it is the question itself,
    // everything below it goes too. Stores directly, as `#set` would start shortening again from
    // within.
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
    // Dropped at once and not when the timer fires, so that whoever joins in between gets the new
    // state.
    this.#lists = null;
    tellSoon();
  }

  /** Notes changes, before somebody is given the list: the others have yet to be told. */
  #look() {
    // When many join at once after a change, only the first has the lists compared.
    if (!this.#hasChanged) return;
    this.#hasChanged = false;
    const { answering, audience } = this.#shared;
    this.#told.answering.look(answering);
    this.#told.audience.look(audience);
  }

  #news() {
    // Unlike `#look`, this goes on even if the flag is down: somebody who joined may have cleared
    // it while the others still wait for the news.
    this.#hasChanged = false;
    const { answering, audience } = this.#shared;
    return { answering: this.#told.answering.newsIn(answering), audience: this.#told.audience.newsIn(audience) };
  }

  /** Tells what has changed. First each asker gets their own questions, then everybody the list that they share. */
  #tell() {
    // Collected once, so that the questions aren't walked through again for each member who never
    // asked.
    const askers = new Set([...this.#questions.items.values()].map(({ askedBy }) => askedBy));
    // Members without questions are passed on too: someone whose last question was deleted must
    // get the empty list.
    for (const member of this.#room.members.values()) this.#tellOwn(member, askers.has(personKeyOf(member)));
    const { answering, audience } = this.#news();
    if (answering) this.#room.tellThose(answers, "questionsChanged", answering);
    if (audience) this.#room.tellThose((member) => !answers(member), "questionsChanged", audience);
  }

  #tellWhole(me: Member) {
    // The new list will hold changes that the others haven't heard of, so those are noted first.
    this.#look();
    this.#tellOwn(me);
    const allQuestionAndAnswerList = this.#listFor(me);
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
    return this.#shared[answers(me) ? "answering" : "audience"];
  }

  get #shared() {
    // Everybody with the same role gets this same array until `#changed` drops it, so it must not
    // be altered by those who read it.
    if (this.#lists) return this.#lists;
    const items = [...this.#questions.items];
    const answering = items.map(([id, item]) => this.#asThoseSeeWhoAnswer(id, item));
    const audience = items.flatMap(([id, item]) => this.#asAudienceSees(id, item) ?? []);
    return (this.#lists = { answering: writtenOnce(answering), audience: writtenOnce(audience) });
  }

  #asThoseSeeWhoAnswer(id: string, { askedBy: _, question, ...rest }: KeptQuestion): WebinarQaItem {
    const asked = question.isAnonymous ? { ...question, ...nobody } : question;
    // Those who answer get the votes and comments even while the host hides them from the
    // audience.
    return { ...rest, id, question: asked, upVote: this.#votes.countFor(id) };
  }

  #asAudienceSees(id: string, { question, answers: all, ...item }: KeptQuestion): WebinarQaItem | null {
    // Private answers go first, so that a question with only a private answer doesn't count as
    // answered and isn't shown because of it.
    const answers = all.filter(({ isprivately }) => !isprivately);
    const isShown =
      this.#settings.displayAllQuestion || question.isHighlighted || timesAnswered({ question, answers }) > 0;
    if (question.isprivately || item.isDissmissed || !isShown) return null;
    // A signed question shows the asker's name, but not their id.
    const asker = question.isAnonymous ? nobody : { peerId: "" };
    return { id, question: { ...question, ...asker }, answers, ...this.#extrasOf(id, item) };
  }

  #questionsOf(me: Member): WebinarQaItem[] {
    const key = personKeyOf(me);
    // Askers see their questions whatever their state: private, dismissed or unanswered, and with
    // private answers. Their present id replaces the kept one.
    return [...this.#questions.items].flatMap(([id, { question, answers, ...item }]) =>
      item.askedBy === key
        ? { id, question: { ...question, peerId: me.id }, answers, ...this.#extrasOf(id, item) }
        : [],
    );
  }

  /** What the audience has added to a question, as far as the host shows it. They learn at most each other's names. */
  #extrasOf(id: string, { comments, isDissmissed }: Pick<KeptQuestion, "comments" | "isDissmissed">) {
    const { displayComments, displayupVotes } = this.#settings;
    // What is switched off is sent as empty or 0, not left out. It stays in the store and comes
    // back with the setting.
    return {
      comments: displayComments ? comments.map((comment) => ({ ...comment, peerId: "" })) : [],
      upVote: displayupVotes ? this.#votes.countFor(id) : 0,
      isDissmissed,
    };
  }
}

/**
 * The time is the server's, in milliseconds, so a wrong clock on a page doesn't matter.
 */
const writerOf = ({ id, name }: Member) => ({ peerId: id, peerName: name, time: Date.now() });
