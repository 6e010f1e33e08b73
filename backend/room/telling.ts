import type { Server } from "socket.io";
import {
  type NotificationData,
  type NotificationName,
  SEVERAL_NOTIFICATIONS,
  SOCK_NOTIFICATION,
} from "../../protocol/room/room.ts";
import { contained } from "../listeners.ts";
import { lettersOf, listOfWritten, writtenOnce } from "./answer-encoder.ts";
import type { Member, Right } from "./member.ts";

type Notification<N extends NotificationName> =
  null extends NotificationData<N> ? [type: N, data?: NotificationData<N>] : [type: N, data: NotificationData<N>];
type AnyNotification = { [N in NotificationName]: Readonly<Notification<N>> }[NotificationName];

/** Milliseconds that a hall takes at a time, when it is told something or leaves, so that others have their turn. */
export const partOfHall = 10;
/** How many people are told before the clock is looked at. */
const readersAtOnce = 50;
/** The part of the time that may go to what is told or stored again and again, however large the room. */
export const shareOfTime = 0.1;
/** Letters a second that may go to it, for all its readers together. */
const mostLetters = 5_000_000;

/**
 * Milliseconds in which everybody is told without a rest after it. What takes longer rests for three times as long, and
 * collects all that comes meanwhile.
 */
const quicklyTold = 5;
const longestRest = 1000;
/** Letters, for all readers together, that may wait to be told at once: more would take too much memory. */
const mostTogether = 200_000_000;

/** A notice with its place among all others. */
type Untold = Readonly<{ place: number; notice: { type: string; data: unknown } }>;

/** Several notices as one message. */
const together = (several: Untold["notice"][]) =>
  several.length === 1 && several[0] ? several[0] : { type: SEVERAL_NOTIFICATIONS, data: listOfWritten(several) };

/** Milliseconds to rest. No longer than `longestRest`, as people who come or do something meanwhile are told apart. */
export const restAfter = (time: number) => (time > quicklyTold ? Math.min(3 * time, longestRest) : 0);

/** What the people of a room are told, and when. `Room` builds on it. */
export class Telling {
  readonly id: string;
  readonly members = new Map<string, Member>();
  /** Whether somebody is outside a locked lobby's door. */
  isWaiting: Right = () => false;
  /** Whether somebody isn't known to everybody. */
  isHidden: Right = () => false;
  seesAll: Right = () => true;
  sees = (_reader: Member, _person: Member) => true;
  /** What each person has yet to hear, in order. */
  readonly #untold = new Map<Member, Untold[]>();
  #places = 0;
  /** Letters that have come since all were told last, for all readers together. */
  #untoldLetters = 0;
  /** People who are being told now. A large hall takes several parts. */
  readonly #due = new Set<Member>();
  #isTelling = false;
  /** Milliseconds that telling them has taken so far. */
  #tellingTime = 0;
  #restsUntil = 0;
  #willTell = false;
  readonly #timers = new Set<NodeJS.Timeout>();
  protected readonly io: Server;
  /** Letters that `soon` is telling just now, for all readers together. */
  #lettersTold: number | null = null;
  /** Whether the room is closed or suspended: nothing happens by itself any more. */
  #isOver = false;

  constructor(id: string, io: Server) {
    this.id = id;
    this.io = io;
  }

  knows(reader: Member, person: Member) {
    return reader === person || this.sees(reader, person);
  }

  tell<N extends NotificationName>(member: Member, ...[type, data]: Notification<N>) {
    if (!member.socket) return;
    const notice = writtenOnce({ type, data });
    this.#count(notice, 1);
    member.socket.emit(SOCK_NOTIFICATION, together([...this.takeUntold(member), notice]));
  }

  /** Tells somebody what waits for them, before what they do: else it would undo that on their page. */
  catchUp(member: Member) {
    const untold = this.takeUntold(member);
    if (untold.length) member.socket?.emit(SOCK_NOTIFICATION, together(untold));
  }

  protected takeUntold(member: Member) {
    const untold = this.#untold.get(member) ?? [];
    this.#untold.delete(member);
    this.#due.delete(member);
    return untold.map(({ notice }) => notice);
  }

  tellEach<N extends NotificationName>(peerIds: string[], ...notification: Notification<N>) {
    this.#tellInside(
      peerIds.flatMap((peerId) => this.members.get(peerId) ?? []),
      notification,
    );
  }

  /** Tells everyone inside who has this right. */
  tellThose<N extends NotificationName>(right: Right, ...notification: Notification<N>) {
    this.#tellInside([...this.members.values()].filter(right), notification);
  }

  tellAll<N extends NotificationName>(...notification: Notification<N>) {
    this.#tellInside([...this.members.values()], notification);
  }

  /** The same, including people outside a locked lobby: for the little that they see of the room. */
  tellEverybody<N extends NotificationName>(right: Right, ...notification: Notification<N>) {
    this.#tellSome([...this.members.values()].filter(right), notification);
  }

  /** Tells all who know of me, but not me. */
  tellOthers<N extends NotificationName>(me: Member, ...notification: Notification<N>) {
    this.addNotice(this.acquaintancesOf(me), notification);
    this.tellInTime();
  }

  /**
   * Tells what thousands may do at once, such as greeting: immediately, or with all that comes meanwhile where telling
   * takes long. With a message for each of them to everybody, connections would break.
   */
  tellTogether<N extends NotificationName>(members: Member[], ...notification: Notification<N>) {
    this.addNotice(members, notification);
    this.tellInTime();
  }

  /** Tells several things as one message. */
  tellAtOnce(members: Member[], notifications: AnyNotification[]) {
    for (const notification of notifications) this.addNotice(members, notification);
    if (notifications.length) this.#tellNow(members);
  }

  /** Adds a notice after those that wait. People without a connection are told everything when they are back. */
  protected addNotice(members: Member[], [type, data]: readonly [type: NotificationName, data?: unknown]) {
    const began = performance.now();
    const notice = writtenOnce({ type, data });
    const readers = members.filter(({ socket }) => socket);
    const untold = { place: this.#places++, notice };
    for (const reader of readers) {
      const earlier = this.#untold.get(reader);
      if (earlier) earlier.push(untold);
      else this.#untold.set(reader, [untold]);
    }
    this.#untoldLetters += lettersOf(notice) * readers.length;
    this.#count(notice, readers.length);
    this.#tellingTime += performance.now() - began;
  }

  #count(notice: Untold["notice"], readers: number) {
    if (this.#lettersTold !== null) this.#lettersTold += lettersOf(notice) * readers;
  }

  /** Milliseconds until anything that isn't urgent is told again. */
  get rest() {
    return Math.max(0, this.#restsUntil - performance.now());
  }

  /** Tells everybody what waits, after a pause, and after the rest that follows what took long. */
  protected tellInTime(pause = 0) {
    if (this.#isTelling) return; // telling goes on until nothing is left
    const wait = Math.max(pause, this.rest);
    if (wait <= 0 || this.#isOver || this.#untoldLetters > mostTogether) this.#tellAllNow();
    else this.#tellLater(wait);
  }

  #tellLater(wait: number) {
    if (this.#willTell) return;
    this.#willTell = true;
    this.after(wait, () => {
      this.#willTell = false;
      this.tellInTime();
    });
  }

  #tellAllNow() {
    this.#untoldLetters = 0;
    this.#tellNow(this.#untold.keys());
  }

  /** Tells these people everything that waits for them. For all others it goes on waiting. */
  #tellNow(members: Iterable<Member>) {
    for (const member of members) if (this.#untold.has(member)) this.#due.add(member);
    if (!this.#isTelling || this.#isOver) this.#tellPart();
  }

  #tellPart() {
    this.#isTelling = false; // whatever has failed
    const began = performance.now();
    while (this.#due.size && (this.#isOver || performance.now() - began < partOfHall)) this.#tellSomeOfDue();
    this.#tellingTime += performance.now() - began;
    this.#isTelling = this.#due.size > 0;
    if (this.#isTelling) this.after(0, () => this.#tellPart());
    else {
      this.#restsUntil = Math.max(this.#restsUntil, performance.now() + restAfter(this.#tellingTime));
      this.#tellingTime = 0;
      if (this.#untold.size) this.#tellLater(this.rest);
    }
  }

  /** Tells some people. Those who are to hear the same get the same text. */
  #tellSomeOfDue() {
    const readers = [...this.#due.values().take(readersAtOnce)].flatMap((member) => {
      const untold = this.#untold.get(member) ?? [];
      const notices = this.takeUntold(member);
      return member.socket
        ? { socketId: member.socket.id, notices, places: untold.map(({ place }) => place).join() }
        : [];
    });
    for (const alike of Map.groupBy(readers, ({ places }) => places).values())
      this.io.to(alike.map(({ socketId }) => socketId)).emit(SOCK_NOTIFICATION, together(alike[0]?.notices ?? []));
  }

  /** Runs something later; returns what cancels it. The only timer for topics, as it ends with the room. */
  after(milliseconds: number, run: () => unknown) {
    if (this.#isOver) return () => {};
    const timer = setTimeout(() => {
      this.#timers.delete(timer);
      void contained(`room ${this.id}: a timer`, run);
    }, milliseconds);
    this.#timers.add(timer);
    return () => {
      clearTimeout(timer);
      this.#timers.delete(timer);
    };
  }

  /**
   * For work that many changes ask for: returns a function after whose first call `run` comes once, this much later, or
   * still later where it takes long or tells much.
   */
  soon(milliseconds: number, run: () => void) {
    let isComing = false;
    let restsUntil = 0;
    return () => {
      if (isComing) return;
      isComing = true;
      this.after(Math.max(milliseconds, restsUntil - performance.now()), () => {
        isComing = false;
        const started = performance.now();
        this.#lettersTold = 0;
        try {
          run();
        } finally {
          const time = Math.max((performance.now() - started) / shareOfTime, (this.#lettersTold / mostLetters) * 1000);
          restsUntil = performance.now() + time;
          this.#lettersTold = null;
        }
      });
    };
  }

  protected endTimers() {
    this.#isOver = true;
    this.#tellAllNow();
    for (const timer of this.#timers) clearTimeout(timer);
    this.#timers.clear();
  }

  protected acquaintancesOf(me: Member) {
    return [...this.members.values()].filter((member) => member !== me && this.knows(member, me));
  }

  /** Tells those inside. People who wait outside learn everything when they are let in. */
  #tellInside<N extends NotificationName>(members: Member[], notification: Notification<N>) {
    this.#tellSome(
      members.filter((member) => !this.isWaiting(member)),
      notification,
    );
  }

  /** Tells people now, or later if `soon` is telling: what comes again and again isn't urgent. */
  #tellSome<N extends NotificationName>(members: Member[], notification: Notification<N>) {
    this.addNotice(members, notification);
    if (this.#lettersTold === null) this.#tellNow(members);
    else this.tellInTime();
  }
}
