/*
 * Keeps the state of the drawing board in a room and turns requests into role changes, drawing
 * records and messages. Opening or closing resets the role on each known person's record, and that
 * role then decides whose drawing requests are let through. A drawing goes to SharedBoard first
 * and what comes back is passed to BoardStream for the others, while open, close and role changes
 * are told to the room directly. Listeners on the room and on the producers keep roles and the
 * board in step when people come, go, change role or stop a screen.
 */
import * as v from "valibot";
import { EventKind, isOn, WhiteBoardRole } from "../../protocol/enumerations.ts";
import { Reply, type Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { boardLimits, whiteboard, wbObject, type BoardQuestion, type WbData } from "../../protocol/room/whiteboard.ts";
import { BoardStream } from "./board-stream.ts";
import { expectNotBanned, hosts, inside, type Member, others, personKeyOf, type Right } from "./member.ts";
import { KeptMap } from "./kept-map.ts";
import type { Producers } from "./producers.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import { SharedBoard } from "./shared-board.ts";
import { restored, type Rights, type Topic } from "./topic.ts";

const { Initial, Access, Request, Remove } = WhiteBoardRole;
/**
 * Counts persons who are not hosts. With two drawing, boardAllow refuses a third, and a returning
 * person who would make three loses the right.
 */
const mostContributors = 2;

/**
 * The role on the record decides alone. Hosts pass because opening, arriving and becoming host
 * each write Access to their record, so a new way to become host has to do that too.
 */
export const mayDraw: Right = ({ record }: Member) => record.whiteBoardRole === Access;

/**
 * Each board starts from this one shared object and returns to it on closing. Changes therefore
 * replace #state with a copy; writing into it, or pushing into its question list, would reach
 * other rooms.
 */
const closed = {
  isWhiteBoardRunning: false,
  /** Whether what the room shows can be seen through the board. */
  isTransparentWb: false,
  whiteBoardAllowQuestionToPost: true,
  chatQAMessages: [] as BoardQuestion[],
};

/**
 * Stored data that does not fit this shape, such as nothing at all, gives the fallback instead of
 * an exception, so restoring goes on.
 */
const kept = v.fallback(v.object({ openedAt: v.number(), isForScreen: v.boolean() }), {
  openedAt: 0,
  isForScreen: false,
});

/** The room's whiteboard: when it is open, who may draw, and who is told of it. */
export class Whiteboard implements Topic {
  readonly #room: Room;
  readonly #producers: Producers;
  readonly #board: SharedBoard;
  readonly #stream: BoardStream;
  /** The last record of each person, so that one that is sent again after a lost connection counts once. */
  readonly #heard = new Map<string, number>();
  #state = closed;
  /**
   * Milliseconds at the latest opening, or 0 before the first. It goes out as board in the answer
   * to fetchAllWBData, which tells one opening from the next.
   */
  #openedAt = 0;
  /** Whether it was opened over a shared screen or a film: then it ends with that. */
  #isForPicture = false;

  constructor(room: Room, producers: Producers, { roomStore }: RoomPlatform) {
    this.#room = room;
    this.#producers = producers;
    this.#board = new SharedBoard(new KeptMap(room, roomStore, "board", wbObject), room.memory);
    this.#stream = new BoardStream(room);
    // Somebody who stops being host gets Remove here, which also ends what they were drawing.
    // While the board is closed nothing is done, since opening sets the roles afresh.
    room.roleChanged.add((member) => {
      if (!this.#state.isWhiteBoardRunning) return;
      this.#setRole(member, hosts(member) ? Access : Remove);
      if (!hosts(member)) return;
      // New hosts also answer the requests from before.
      for (const { id, record } of room.people)
        if (record.whiteBoardRole === Request) room.tell(member, "boardAccessRequest", id);
    });
    // A person can come back with Access still on their record. If two others were let in
    // meanwhile, the count is three, and the one who arrives goes back to Initial and may ask
    // again.
    room.arrived.add((member) => {
      if (!this.#state.isWhiteBoardRunning) return;
      if (hosts(member)) this.#setRole(member, Access);
      // Others may have taken the place of somebody who was away.
      else if (this.#contributors.size > mostContributors) member.record.whiteBoardRole = Initial;
    });
    room.connectionLost.add((member) => this.#letGo(member));
    room.kindChanged.add((_before, me) => this.#endWithPicture(me));
    producers.ended.add(({ owner }) => {
      const isInside = owner.socket?.rooms.has(room.id); // otherwise their line is lost, or a new one is there
      // An owner who is still connected has stopped the picture, so the board ends at once.
      // Otherwise the screen may return, and the decision waits.
      if (isInside) this.#endWithPicture(owner);
      else this.#awaitScreenOf(owner);
    });
    room.closed.add(() => this.#board.clear());
  }

  readonly rights = {
    boardHostAccess: hosts,
    startStopTransparentWb: hosts,
    boardAccessRequest: inside,
    boardCancelRequest: inside,
    boardAllow: hosts,
    boardHostControlsUpdateWithToggle: hosts,
    shareWbData: mayDraw,
    undoRedo: mayDraw,
    shareCursorToPeer: mayDraw,
    shareBwbFileData: mayDraw,
    fetchAllWBData: inside,
    sendQAMessageToEveryone: inside,
  } satisfies Rights<typeof whiteboard.requests>;

  /**
   * These touch the board's content, the stream and #heard, but neither #state nor a role nor what
   * keep() returns. A request that begins to change one of those has to leave this list.
   */
  readonly changesNothing = [
    "shareWbData",
    "undoRedo",
    "shareCursorToPeer",
    "shareBwbFileData",
    "fetchAllWBData",
  ] satisfies (keyof typeof whiteboard.requests)[];

  readonly requests = {
    boardHostAccess: (me, { value }) => {
      if (isOn(value)) this.#open();
      else this.#close(me);
    },
    startStopTransparentWb: (_me, isTransparentWb) => {
      // Decided at the moment of opening. A white board that is already open and then made
      // transparent does not become tied to the picture, so it stays when the screen ends.
      if (!this.#state.isWhiteBoardRunning) this.#isForPicture = isTransparentWb && this.#hasPicture;
      this.#state = { ...this.#state, isTransparentWb };
      this.#room.tellAll("startStopTransparentWb", isTransparentWb); // first, or people see a white board for a moment
      if (isTransparentWb) this.#open();
    },
    boardAccessRequest: (me) => {
      this.#expectOpen();
      // Asking twice, or asking while already drawing, tells the hosts nothing new.
      if (mayDraw(me) || me.record.whiteBoardRole === Request) return;
      me.record.whiteBoardRole = Request;
      this.#room.tellThose(hosts, "boardAccessRequest", me.id);
    },
    boardCancelRequest: (me) => {
      this.#expectOpen();
      // Without this check, cancelling would take Access away from somebody who had been let in
      // meanwhile.
      if (me.record.whiteBoardRole !== Request) return;
      me.record.whiteBoardRole = Initial;
      this.#room.tellThose(hosts, "boardCancelRequest", me.id);
    },
    boardAllow: (_me, { id, value }) => {
      const person = this.#room.person(id);
      this.#room.expectInside(person);
      this.#expectOpen();
      if (hosts(person)) refuse("Hosts always have access.", "NOT_ALLOWED");
      const contributors = this.#contributors;
      // The limit is on persons, not pages. With two persons drawing, a third is refused, but a
      // second page of one of those two is let in because its key is already in the set.
      if (value === Access && !contributors.has(personKeyOf(person)) && contributors.size >= mostContributors)
        refuse("Only two contributors can access whiteboard at a time.", "CONTRIBUTORS_FULL");
      person.noteMark("whiteBoardRole");
      this.#setRole(person, value);
      if (value === Access) return; // on the page whose tile was pressed
      // Access goes to one page, but taking it away covers each other page of that person that
      // draws. Otherwise they could go on from a tablet after being stopped on the laptop.
      for (const page of this.#room.pagesOf(person)) if (page !== person && mayDraw(page)) this.#setRole(page, value);
    },
    boardHostControlsUpdateWithToggle: (_me, controls) => {
      const { whiteBoardAllowQuestionToPost } = controls;
      this.#state = { ...this.#state, whiteBoardAllowQuestionToPost };
      this.#room.tellAll("boardHostControlsUpdateWithToggle", controls);
    },
    shareWbData: (me, record) => {
      this.#expectOpen();
      const { idCount = Infinity } = record;
      // With 7 as the last number heard, a repeated 7 is dropped and 8 is taken. A record without
      // a number counts as Infinity and passes; it is not noted below, as that would block each
      // numbered record after it. Since an unheard member counts as 0, numbers have to start at 1.
      if (idCount <= this.#heardOf(me)) return;
      if (idCount < Infinity) this.#heard.set(me.id, idCount);
      // The name is written after the sender's fields, so it replaces a personName that came with
      // the record.
      this.#stream.add({ by: me.id, record: this.#board.take(me.id, { ...record, personName: me.name }) });
    },
    undoRedo: (me, direction) => {
      this.#expectOpen();
      this.#tellStep(me, this.#board.turn(direction));
    },
    shareCursorToPeer: (me, cursor) => {
      this.#expectOpen();
      this.#stream.point(me, cursor);
    },
    shareBwbFileData: (me, { data, img }) => {
      this.#expectOpen();
      // Drawings and images go in as one list, so they make a single step.
      this.#tellStep(me, this.#board.add([...data, ...img]));
    },
    fetchAllWBData: (me, place) => {
      this.#expectOpen();
      // Joining the stream and reading the board happen without a pause, so no other request can
      // slip in between and change the board.
      this.#stream.open(me);
      const { data, img, next } = this.#board.above(place);
      return new Reply(data, { img, next, heard: this.#heardOf(me), board: this.#openedAt });
    },
    sendQAMessageToEveryone: (me, { message: { text } }) => {
      expectNotBanned(me);
      this.#expectOpen();
      if (!this.#state.whiteBoardAllowQuestionToPost && !hosts(me))
        refuse("Questions are switched off.", "NOT_ALLOWED");
      // A page that missed the answer asks again. After somebody else's question, "Yes" is a new answer.
      const last = this.#state.chatQAMessages.at(-1);
      if (last?.srcId === me.id && last.text === text) return last;
      const message = { text, userName: me.name, srcId: me.id, timestamp: Date.now(), isByHost: hosts(me) };
      // Keeps the newest questions; once the limit is reached, each new one pushes out the oldest.
      const chatQAMessages = [...this.#state.chatQAMessages, message].slice(-boardLimits.questions);
      this.#state = { ...this.#state, chatQAMessages };
      // The sender is left out because the message is their answer.
      this.#room.tellThose(others(me), "sendQAMessageToEveryone", { message });
      return message;
    },
  } satisfies Handlers<typeof whiteboard.requests, Member>;

  snapshot(): RoomSnapshot {
    return this.#state;
  }

  keep(): v.InferInput<typeof kept> {
    return { openedAt: this.#openedAt, isForScreen: this.#isForPicture };
  }

  restore(snapshot: RoomSnapshot, before: unknown) {
    this.#state = restored(this.#state, snapshot);
    ({ openedAt: this.#openedAt, isForScreen: this.#isForPicture } = v.parse(kept, before));
    this.#board.restore();
  }

  #expectOpen() {
    if (!this.#state.isWhiteBoardRunning) refuse("The whiteboard is closed.", "CLOSED");
  }

  #tellStep(me: Member, undoRedo: ReturnType<SharedBoard["turn"]>) {
    // When the board has no step to give, nothing is sent.
    if (undoRedo) this.#stream.add({ by: me.id, undoRedo });
  }

  #heardOf(me: Member) {
    return this.#heard.get(me.id) ?? 0;
  }

  /** How many people draw. Somebody with a tablet beside their laptop is one. */
  get #contributors() {
    return new Set(this.#room.people.filter((member) => mayDraw(member) && !hosts(member)).map(personKeyOf));
  }

  /** Opens the board. Hosts may draw; everybody else asks, or is asked. */
  #open() {
    // Opening an open board must stop here, or the loop below would take Access from contributors
    // and drop waiting requests.
    if (this.#state.isWhiteBoardRunning) return;
    this.#state = { ...this.#state, isWhiteBoardRunning: true };
    this.#openedAt = Date.now();
    for (const member of this.#room.knownPeople) member.record.whiteBoardRole = hosts(member) ? Access : Initial;
    const id = this.#room.people.find(hosts)?.id ?? "";
    this.#room.tellAll("boardHostAccess", { id, value: true });
  }

  /** Ends the board unless its screen comes back: after a lost line it does so a moment after its owner. */
  #awaitScreenOf(owner: Member, wasLost = false) {
    this.#room.after(this.#room.times.grace, () => {
      // Each round lasts one grace period. While the owner's line is lost, another round follows;
      // after they return, one more round gives the screen time to come back. An owner who is gone
      // counts as not lost, so the wait runs out.
      const isLost = owner.lostAt !== null && owner.life !== "gone";
      if (isLost || wasLost) this.#awaitScreenOf(owner, isLost);
      else this.#endWithPicture(owner);
    });
  }

  /** Whether the room shows something on which people draw. */
  get #hasPicture() {
    return this.#producers.hasScreen || this.#room.mode === EventKind.WatchParty;
  }

  #endWithPicture(owner: Member) {
    // All three conditions are checked at the time of the call, so a late call from the timer does
    // nothing if the board is closed or a picture is showing again.
    if (this.#isForPicture && this.#state.isTransparentWb && !this.#hasPicture) this.#close(owner);
  }

  #close(me: Member) {
    // This also drops the questions and allows posting again, as in a new board.
    this.#state = closed;
    this.#isForPicture = false;
    this.#board.clear();
    this.#stream.close();
    this.#heard.clear();
    // Hosts keep Access on their record while closed; #expectOpen is what stops their drawing
    // until the next opening.
    for (const member of this.#room.knownPeople) if (!hosts(member)) member.record.whiteBoardRole = Remove;
    this.#room.tellAll("boardHostAccess", { id: me.id, value: false });
  }

  #setRole(member: Member, value: typeof Access | typeof Remove | typeof WhiteBoardRole.Wait) {
    member.record.whiteBoardRole = value;
    // Losing the right in the middle of a stroke has to finish that member's part of the board, so
    // the closing records go out before the role is announced.
    if (value !== Access) this.#letGo(member);
    this.#room.tellAll("boardAllow", { id: member.id, value });
  }

  #letGo(member: Member) {
    this.#stream.add(...this.#board.letGo(member.id).map((record: WbData) => ({ by: member.id, record })));
  }
}
