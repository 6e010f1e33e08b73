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

/** Milliseconds that a hall takes at a time, when it is told something or leaves: other meetings are heard between them. */
export const partOfHall = 10;
/** So many are told before the time is looked at. */
const readersAtOnce = 50;
/** What is told or kept again and again takes at most this part of the time, however large the room. */
export const shareOfTime = 0.1;
/** And so many letters a second, to all its readers together. */
const mostLetters = 5_000_000;

/**
 * In milliseconds: what takes longer to tell everybody rests for three times as long, with all that comes meanwhile. On a
 * busy machine anything may have taken long.
 */
const quicklyTold = 5;
const longestRest = 1000;
/** In letters, to all their readers: more doesn't wait to be told together, as it would take too much memory at once. */
const mostTogether = 200_000_000;

/** What is told, with its place among all that is. */
type Untold = Readonly<{ place: number; notice: { type: string; data: unknown } }>;

/** Many things as one message. */
const together = (several: Untold["notice"][]) =>
  several.length === 1 && several[0] ? several[0] : { type: SEVERAL_NOTIFICATIONS, data: listOfWritten(several) };

/** At most `longestRest`: who comes or does something meanwhile is told something else than all others. */
export const restAfter = (time: number) => (time > quicklyTold ? Math.min(3 * time, longestRest) : 0);

/** What the people of a room are told, and when. `Room` is built on it. */
export class Telling {
  readonly id: string;
  readonly members = new Map<string, Member>();
  /** Outside a locked lobby's door. */
  isWaiting: Right = () => false;
  /** Not everybody is told of these people. */
  isHidden: Right = () => false;
  seesAll: Right = () => true;
  sees = (_viewer: Member, _person: Member) => true;
  /** What each has yet to hear, in its order. */
  readonly #untold = new Map<Member, Untold[]>();
  #places = 0;
  /** To all their readers, since all were told last. */
  #untoldLetters = 0;
  /** Who hears it now. Of a hall that takes some parts. */
  readonly #due = new Set<Member>();
  #isTelling = false;
  /** Milliseconds that it has taken so far. */
  #tellingTime = 0;
  #restsUntil = 0;
  #willTell = false;
  readonly #timers = new Set<NodeJS.Timeout>();
  protected readonly io: Server;
  /** What `soon` tells just now, times its readers. */
  #lettersTold: number | null = null;
  /** Closed or suspended: nothing happens by itself any more. */
  #isOver = false;

  constructor(id: string, io: Server) {
    this.id = id;
    this.io = io;
  }

  knows(viewer: Member, person: Member) {
    return viewer === person || this.sees(viewer, person);
  }

  tell<N extends NotificationName>(member: Member, ...[type, data]: Notification<N>) {
    if (!member.socket) return;
    const notice = writtenOnce({ type, data });
    this.#count(notice, 1);
    member.socket.emit(SOCK_NOTIFICATION, together([...this.takeUntold(member), notice]));
  }

  /** What was told before they do something doesn't undo it on their page. */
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

  /** Everyone inside who has the right to know. */
  tellThose<N extends NotificationName>(right: Right, ...notification: Notification<N>) {
    this.#tellInside([...this.members.values()].filter(right), notification);
  }

  tellAll<N extends NotificationName>(...notification: Notification<N>) {
    this.#tellInside([...this.members.values()], notification);
  }

  /** Also those who wait outside a locked lobby: for the little that they see of the room. */
  tellEverybody<N extends NotificationName>(right: Right, ...notification: Notification<N>) {
    this.#tellSome([...this.members.values()].filter(right), notification);
  }

  /** News of me, for all who know of me. */
  tellOthers<N extends NotificationName>(me: Member, ...notification: Notification<N>) {
    this.addNotice(this.acquaintancesOf(me), notification);
    this.tellInTime();
  }

  /**
   * For what thousands may do at once, such as greeting: in a hall, a message to everybody for each of them would take
   * longer than connections live. It is told at once, and with all that comes meanwhile where that takes long.
   */
  tellTogether<N extends NotificationName>(members: Member[], ...notification: Notification<N>) {
    this.addNotice(members, notification);
    this.tellInTime();
  }

  /** Many things as one message. */
  tellAtOnce(members: Member[], notifications: AnyNotification[]) {
    for (const notification of notifications) this.addNotice(members, notification);
    if (notifications.length) this.#tellNow(members);
  }

  /** After what waits for them already. Who has no connection is told how all is when they are back. */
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

  /** Milliseconds until what isn't urgent is told again. */
  get rest() {
    return Math.max(0, this.#restsUntil - performance.now());
  }

  /** After a pause, and after what took long has rested. */
  protected tellInTime(pause = 0) {
    if (this.#isTelling) return; // it looks for more when it is done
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

  /** With all that waits for them. For all others it waits on. */
  #tellNow(members: Iterable<Member>) {
    for (const member of members) if (this.#untold.has(member)) this.#due.add(member);
    if (!this.#isTelling || this.#isOver) this.#tellPart();
  }

  #tellPart() {
    this.#isTelling = false; // whatever fails in it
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

  /** Who is to hear the same is told at once. */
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

  /** The only timer of topics: it ends with the room, and a failure in it is logged. Returns what ends it earlier. */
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
   * For what many changes ask for: the function that it returns has `run` come once, this long after the first of them,
   * and later where it takes long or tells much.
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

  /** Who waits outside learns all that is on when they are let in. */
  #tellInside<N extends NotificationName>(members: Member[], notification: Notification<N>) {
    this.#tellSome(
      members.filter((member) => !this.isWaiting(member)),
      notification,
    );
  }

  /** What comes again and again by `soon` isn't urgent. */
  #tellSome<N extends NotificationName>(members: Member[], notification: Notification<N>) {
    this.addNotice(members, notification);
    if (this.#lettersTold === null) this.#tellNow(members);
    else this.tellInTime();
  }
}
