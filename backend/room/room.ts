import type { Server, Socket } from "socket.io";
import type { EventKind } from "../../protocol/enumerations.ts";
import { roomModeOf } from "../../protocol/event-kinds.ts";
import { type EventRecord, isTeamEvent } from "../../protocol/event-record.ts";
import {
  type NotificationData,
  type NotificationName,
  SEVERAL_NOTIFICATIONS,
  SOCK_NOTIFICATION,
} from "../../protocol/room/room.ts";
import { firstOfMost, Part, Shares } from "../brakes/shares.ts";
import { contained, Listeners } from "../listeners.ts";
import { lettersOf, listOfWritten, writtenOnce } from "./answer-encoder.ts";
import { expectTakesPart, hosts, inside, isOnePerson, type Member, others, outsideToo, type Right } from "./member.ts";
import { refuse } from "./refuse.ts";

type Notification<N extends NotificationName> =
  null extends NotificationData<N> ? [type: N, data?: NotificationData<N>] : [type: N, data: NotificationData<N>];
type AnyNotification = { [N in NotificationName]: Readonly<Notification<N>> }[NotificationName];

const elsewhere = "You have joined this event in another window.";

/** So many who were here are remembered, as long as there is room for them: in letters, as in `memory`. */
const mostAbsent = 5000;
const lettersOfPerson = 1000;
/** The last whom hosts put out. */
const mostRemoved = 500;
/** So many of them also after a restart. */
const mostKept = 500;
/** Milliseconds that a hall takes at a time, when it is told something or leaves: other meetings are heard between them. */
const partOfHall = 10;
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

/** What a running trivia game asks of its players, until it ends. */
export interface GameRules {
  /** To stay in their group. */
  holds: Right;
  /** To write to nobody beyond it. */
  silences: Right;
  /** To write to nobody but hosts. */
  isolates: Right;
}

export const roomTimes = {
  /** A lost connection shorter than this is not told to the others. */
  grace: 10_000,
  graceAfterRestart: 60_000,
  /** Who left and is back within it finds even what others wait for: a reload leads through the device check. */
  reload: 60_000,
  /** How long an event without people waits for one: a reload takes the only one away for a moment. */
  emptyRoom: 60_000,
  /** How long at least it waits for who lost the connection, and all others with them. */
  lostPeople: 60 * 60_000,
  /** From the notice that groups will be merged or unlocked until they are. */
  groupNotice: 10_000,
  /** Between two notices that groups changed. */
  groupChanges: 100,
  /** Between two notices that people came: however many do, everybody is told of them together. */
  arrivals: 100,
};

export interface Removed {
  id: string;
  name: string;
  /** Of the account or the registration; empty without one. */
  email: string;
  /** Empty for who came without one. */
  accessCode: string;
  address: string;
}

/** What every topic of a running event stands on: the event, the people in it, and the ways to tell them something. */
export class Room {
  readonly id: string;
  event: EventRecord;
  /** As its host has saved it last. */
  #saved: EventRecord;
  mode: EventKind;
  readonly members = new Map<string, Member>();
  /** Whom a host put out. */
  readonly removed: Removed[] = [];
  /** Came into the room, or came back after the others were told that they left: only newcomers are given what all have. */
  readonly arrived = new Listeners<[Member, isNew: boolean]>();
  /** The others see the place empty. What the member holds waits. */
  readonly left = new Listeners<[Member]>();
  /** Not back soon after they left, or put out: what others wait for is passed on. */
  readonly gone = new Listeners<[Member]>();
  /** The page is gone, with a goodbye or without: what it sent ends. */
  readonly connectionLost = new Listeners<[Member]>();
  /** Came back before the others were told that they left. */
  readonly returned = new Listeners<[Member]>();
  /** Someone in the room got or lost the role of host, co-host, trivia host or presenter. */
  readonly roleChanged = new Listeners<[Member]>();
  /** Somebody is known to fewer people than before, or to more. */
  readonly sightChanged = new Listeners();
  /** Who was here once and comes back comes as somebody new. */
  readonly forgotten = new Listeners<[Member]>();
  readonly closed = new Listeners();
  /** The host has saved the event anew. `event` is what holds now. */
  readonly eventChanged = new Listeners<[before: EventRecord]>();
  /** The back end stops, and the event will go on. */
  readonly suspended = new Listeners();
  /** Registered and not in yet, or left: who comes back finds the own roles again. */
  readonly #absent = new Map<string, Member>();
  game: GameRules | null = null;
  /** Players may see the picture of a trivia question by now, or those of its options. */
  showsQuestion = (_questionId: string, _isOption: boolean) => false;
  /** Outside a locked lobby's door. */
  isWaiting: Right = () => false;
  /** By whose secret somebody was here under this id, also if the room has forgotten them: what was written to them is theirs. */
  ownerOf = (_peerId: string) => "";
  /** Not everybody is told of these people. */
  isHidden: Right = () => false;
  seesAll: Right = () => true;
  sees = (_viewer: Member, _person: Member) => true;
  /** Those whose page is gone, with what keeps them from leaving, and then from being gone. */
  readonly #expected = new Map<Member, () => void>();
  /** Their time is up. */
  readonly #leaving = new Set<Member>();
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
  #tellsArrivalsAt = 0;
  #willTell = false;
  readonly #timers = new Set<NodeJS.Timeout>();
  readonly #io: Server;
  readonly times: typeof roomTimes;
  /** In letters: what people write, draw and choose here. */
  readonly memory: Part;
  /** What `soon` tells just now, times its readers. */
  #lettersTold: number | null = null;
  #stayOpen = () => {};
  #isClosed = false;
  /** Closed or suspended: nothing happens by itself any more. */
  #isOver = false;

  constructor(
    id: string,
    event: EventRecord,
    io: Server,
    times = roomTimes,
    memory = new Part(new Shares(Infinity), ""),
  ) {
    this.id = id;
    this.memory = memory;
    this.event = this.#saved = event;
    this.mode = roomModeOf(event);
    this.#io = io;
    this.times = times;
    this.#closeUnlessSomeoneComes();
  }

  /** What kind of trivia it is stays until the game ends that runs: with it this is called again. */
  changeEvent(saved = this.#saved) {
    const before = this.event;
    const { isCampusTriviaMode } = this.game ? before : saved;
    this.#saved = saved;
    this.event = { ...saved, isCampusTriviaMode };
    this.eventChanged.call(before);
  }

  /** All but those who only watch. */
  get people() {
    return [...this.members.values()].filter((member) => !member.isViewer);
  }

  knows(viewer: Member, person: Member) {
    return viewer === person || this.sees(viewer, person);
  }

  expectInside(member: Member) {
    expectTakesPart(member);
    if (this.isWaiting(member)) refuse("Please wait until the host lets you in.", "WAITING");
  }

  /** Hosts do what is theirs also while they only watch, such as pausing the film. */
  expectMay(member: Member, right: Right) {
    const isTheirs = right === outsideToo || (right !== inside && hosts(member));
    if (!isTheirs) this.expectInside(member);
    if (!right(member)) refuse("You are not allowed to do this.", "NOT_ALLOWED");
  }

  person(peerId: string) {
    return this.members.get(peerId) ?? refuse("This person isn't here right now.", "PEER_GONE");
  }

  /** For what is said once: a page that is gone for the moment never hears of it. */
  listener(peerId: string) {
    const person = this.person(peerId);
    return person.socket ? person : refuse(`${person.name} has lost the connection. Try again in a moment.`, "AWAY");
  }

  /** Who is here, or has been. */
  knownPerson(peerId: string) {
    return this.members.get(peerId) ?? this.#absent.get(peerId);
  }

  /** Who left last comes after who left earlier, and who is here after both. */
  get knownPeople() {
    return [...this.#absent.values(), ...this.members.values()];
  }

  /** Whom the room knows again after a restart: all who are here, and the last who were. */
  get keptPeople() {
    const absent = [...this.#absent.values()].filter(({ hasBeenIn }) => hasBeenIn);
    return [...this.members.values(), ...absent.slice(-mostKept)];
  }

  tell<N extends NotificationName>(member: Member, ...[type, data]: Notification<N>) {
    if (!member.socket) return;
    const notice = writtenOnce({ type, data });
    this.#count(notice, 1);
    member.socket.emit(SOCK_NOTIFICATION, together([...this.#takeUntold(member), notice]));
  }

  /** What was told before they do something doesn't undo it on their page. */
  catchUp(member: Member) {
    const untold = this.#takeUntold(member);
    if (untold.length) member.socket?.emit(SOCK_NOTIFICATION, together(untold));
  }

  #takeUntold(member: Member) {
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
    this.#add(this.#acquaintancesOf(me), notification);
    this.#tellInTime();
  }

  /**
   * For what thousands may do at once, such as greeting: in a hall, a message to everybody for each of them would take
   * longer than connections live. It is told at once, and with all that comes meanwhile where that takes long.
   */
  tellTogether<N extends NotificationName>(members: Member[], ...notification: Notification<N>) {
    this.#add(members, notification);
    this.#tellInTime();
  }

  /** Many things as one message. */
  tellAtOnce(members: Member[], notifications: AnyNotification[]) {
    for (const notification of notifications) this.#add(members, notification);
    if (notifications.length) this.#tellNow(members);
  }

  /** After what waits for them already. Who has no connection is told how all is when they are back. */
  #add(members: Member[], [type, data]: readonly [type: NotificationName, data?: unknown]) {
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
  #tellInTime(pause = 0) {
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
      this.#tellInTime();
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
      const notices = this.#takeUntold(member);
      return member.socket
        ? { socketId: member.socket.id, notices, places: untold.map(({ place }) => place).join() }
        : [];
    });
    for (const alike of Map.groupBy(readers, ({ places }) => places).values())
      this.#io.to(alike.map(({ socketId }) => socketId)).emit(SOCK_NOTIFICATION, together(alike[0]?.notices ?? []));
  }

  /** The page is here over a new connection, perhaps before the old one was seen to be gone: or a copy of the page is. */
  connect(member: Member, socket: Socket) {
    if (!this.members.has(member.id)) this.#remember(member);
    const earlier = member.socket;
    if (earlier === socket) return;
    this.tell(member, "removePeer", { message: elsewhere });
    this.#takeUntold(member); // by a connection that was lost
    member.socket = socket;
    if (!earlier) return;
    this.connectionLost.call(member);
    earlier.disconnect();
  }

  async enter(member: Member) {
    if (this.#isClosed) refuse("NOT_LIVE", "NOT_LIVE");
    const isBack = this.members.has(member.id);
    if (!isBack) this.#expectStillHere(member);
    const isNew = !member.hasBeenIn;
    if (!isBack) this.#leaveFormerPlaces(member);
    this.#stayOpen();
    this.#stopExpecting(member);
    member.life = "here";
    member.lostAt = null;
    this.#takeUntold(member); // they are given all that is
    if (isBack) this.returned.call(member);
    else {
      this.#forgetAbsent(member);
      this.members.set(member.id, member);
      this.arrived.call(member, isNew);
      if (!member.isViewer) this.#tellOfArrival(member);
    }
    await member.socket?.join(this.id);
  }

  #tellOfArrival(member: Member) {
    this.#add(this.#acquaintancesOf(member), ["newPeer", member.record]);
    const wait = this.#tellsArrivalsAt - performance.now();
    if (wait <= 0) this.#tellsArrivalsAt = performance.now() + this.times.arrivals;
    this.#tellInTime(wait);
  }

  /** A page that wakes doesn't put out the one on which its owner goes on with the same code. */
  #expectStillHere(member: Member) {
    const { accessCode } = member.identity;
    const isElsewhere = ({ identity, socket }: Member) => socket !== null && identity.accessCode === accessCode;
    if (!accessCode || member.lostAt === null || ![...this.members.values()].some(isElsewhere)) return;
    this.tell(member, "removePeer", { message: elsewhere });
    refuse(elsewhere, "ELSEWHERE");
  }

  /** Whose browser crashed comes in anew: nobody waits for the same person a second time. A code lets in one person. */
  #leaveFormerPlaces({ identity: { userId, accessCode } }: Member) {
    for (const lost of [...this.#expected.keys()])
      if (userId !== null && lost.identity.userId === userId) this.showEmpty(lost);
    for (const other of accessCode ? [...this.members.values()] : []) {
      if (other.identity.accessCode !== accessCode) continue;
      this.#putOut(other, elsewhere);
      other.lostAt = Date.now(); // it may have fallen asleep just now, and hear of this when it wakes
    }
  }

  /** Takes up the people of before a restart: who was here has a while to come back. */
  expect(people: Member[]) {
    for (const member of people) {
      if (member.life === "here") this.members.set(member.id, member);
      else this.#keepAbsent(member);
      if (member.life === "here") this.#expectBack(member, this.times.graceAfterRestart);
      if (member.life === "away") this.#expectSoon(member);
    }
    if (this.members.size) this.#stayOpen();
    else this.#closeUnlessSomeoneComes();
  }

  loseConnection(member: Member) {
    member.socket = null;
    this.connectionLost.call(member);
    if (!this.members.has(member.id)) return;
    member.lostAt = Date.now();
    this.#expectBack(member, this.times.grace);
  }

  /** Somebody said goodbye, and perhaps all others do just now. */
  goodbye(member: Member) {
    member.socket = null;
    this.connectionLost.call(member);
    if (this.members.has(member.id)) this.#expectBack(member, 0);
  }

  /** At once. */
  leave(member: Member) {
    void member.socket?.leave(this.id);
    member.socket = null;
    this.connectionLost.call(member);
    this.showEmpty(member);
  }

  /** For the others they have left. */
  showEmpty(member: Member) {
    this.#takeOut(member);
    this.#tellInTime();
  }

  #takeOut(member: Member) {
    const acquaintances = this.#acquaintancesOf(member); // as long as the room knows where they stood
    if (!this.members.delete(member.id)) return;
    member.life = "away";
    this.#expectSoon(member);
    this.#remember(member);
    if (!member.isViewer) this.#add(acquaintances, ["peerClosed", { peerId: member.id }]); // else they seem to wait outside
    this.left.call(member);
    if (!this.members.size) this.#closeUnlessSomeoneComes();
  }

  /** Puts someone out, on whatever pages they are here or at the door, for as long as the room is open. */
  remove(member: Member, message: string) {
    const { id, name, identity } = member;
    const { email, accessCode, address } = identity;
    this.removed.push({ id, name, email, accessCode, address });
    if (this.removed.length > mostRemoved) this.removed.shift();
    for (const page of this.knownPeople)
      if (page === member || isOnePerson(page.identity, identity)) this.sendAway(page, message);
  }

  /** The way back in is open. */
  sendAway(member: Member, message: string) {
    this.#putOut(member, message);
    if (member.life === "away") this.#letGo(member);
  }

  /** What others wait for isn't passed on yet: its owner may come in just now on another page. */
  #putOut(member: Member, message: string) {
    this.tell(member, "removePeer", { message });
    const { socket } = member;
    this.leave(member);
    socket?.disconnect();
  }

  /** Who played in a team, or watched it, reads this among all teams. */
  get #goodbye() {
    return isTeamEvent(this.event)
      ? `The host has ended the room of ${this.event.eventName ?? "this team"}.`
      : "The host has ended this event.";
  }

  /** For everyone. `me` knows already. */
  end(me?: Member, message = this.#goodbye) {
    this.tellEverybody(others(me), "meetingEnded", { message });
    this.close();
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

  close() {
    this.#isClosed = true;
    this.#endTimers();
    this.closed.call();
    this.memory.end();
    // Who ended the event still gets the answer.
    setImmediate(() => this.#io.in(this.id).disconnectSockets());
    this.members.clear();
  }

  suspend() {
    this.#endTimers();
    this.suspended.call();
    this.memory.end();
  }

  #endTimers() {
    this.#isOver = true;
    this.#tellAllNow();
    for (const timer of this.#timers) clearTimeout(timer);
    this.#timers.clear();
  }

  #letGo(member: Member) {
    this.#stopExpecting(member);
    member.life = "gone";
    this.gone.call(member);
  }

  #acquaintancesOf(me: Member) {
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
    this.#add(members, notification);
    if (this.#lettersTold === null) this.#tellNow(members);
    else this.#tellInTime();
  }

  #remember(member: Member) {
    this.#keepAbsent(member);
    if (this.#absent.size <= mostAbsent && this.memory.fits()) return;
    const absent = [...this.#absent.values()];
    const strangers = absent.filter(({ hasBeenIn }) => !hasBeenIn); // a page costs nothing
    const forgotten = firstOfMost(strangers.length ? strangers : absent, ({ identity }) => identity.address);
    if (!forgotten) return;
    this.#forgetAbsent(forgotten);
    if (forgotten.life === "away") this.#letGo(forgotten);
    this.forgotten.call(forgotten);
  }

  #keepAbsent(member: Member) {
    this.#forgetAbsent(member);
    this.#absent.set(member.id, member);
    this.memory.grow(lettersOfPerson);
  }

  #forgetAbsent({ id }: Member) {
    if (this.#absent.delete(id)) this.memory.grow(-lettersOfPerson);
  }

  /** Where all lost the connection, the power or the internet is gone, and what they did waits for them. */
  #closeUnlessSomeoneComes() {
    const lastLost = this.knownPeople.reduce((latest, { lostAt }) => Math.max(latest, lostAt ?? 0), 0);
    const patience = Math.max(this.times.emptyRoom, lastLost + this.times.lostPeople - Date.now());
    this.#stayOpen();
    this.#stayOpen = this.after(patience, () => this.close());
  }

  #stopExpecting(member: Member) {
    this.#expected.get(member)?.();
    this.#expected.delete(member);
    this.#leaving.delete(member);
  }

  #expectBack(member: Member, time: number) {
    this.#expect(member, time, () => {
      this.#leaving.add(member);
      if (this.#leaving.size === 1) this.after(0, () => this.#showSomeEmpty());
    });
  }

  /** A hall leaves in parts, so that other meetings are heard between them, and each part is told as one. */
  #showSomeEmpty() {
    const began = performance.now();
    for (const member of this.#leaving) {
      this.#leaving.delete(member);
      this.#takeOut(member);
      if (performance.now() - began > partOfHall) break;
    }
    this.#tellInTime();
    if (this.#leaving.size) this.after(performance.now() - began, () => this.#showSomeEmpty());
  }

  #expectSoon(member: Member) {
    this.#expect(member, this.times.reload, () => this.#letGo(member));
  }

  #expect(member: Member, time: number, giveUp: () => void) {
    this.#stopExpecting(member);
    this.#expected.set(member, this.after(time, giveUp));
  }
}
