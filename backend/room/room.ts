import type { Server, Socket } from "socket.io";
import * as v from "valibot";
import type { EventKind } from "../../protocol/enumerations.ts";
import { roomModeOf } from "../../protocol/event-kinds.ts";
import { type EventRecord, isTeamEvent } from "../../protocol/event-record.ts";
import { firstOfMost, Part, Shares } from "../brakes/shares.ts";
import { Listeners } from "../listeners.ts";
import {
  expectTakesPart,
  host,
  hosts,
  type Identity,
  inside,
  isOnePerson,
  type Member,
  namedAnew,
  others,
  outsideToo,
  type Right,
} from "./member.ts";
import { refuse } from "./refuse.ts";
import { partOfHall, Telling } from "./telling.ts";

const elsewhere = "You have joined this event in another window.";

/** So many who were here are remembered, as long as there is room for them: in letters, as in `memory`. */
const mostAbsent = 5000;
const lettersOfPerson = 1000;
/** The last whom hosts put out. */
const mostRemoved = 500;
/** So many of them also after a restart. */
const mostKept = 500;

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
  /** The same before a locked lobby's door: a phone that is put down there sleeps, and its owner waits. */
  lobby: 5 * 60_000,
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

const text = v.optional(v.string(), "");
/** Whom a host has put out. Each field has a default: who was put out before an update stays out after it. */
export const keptRemoved = v.pipe(
  namedAnew,
  v.object({
    id: text,
    name: text,
    /** Of the account or the registration; empty without one. */
    email: text,
    /** Empty for who came without one. */
    accessCode: text,
    network: text,
  }),
);
type Removed = v.InferOutput<typeof keptRemoved>;

/** What every topic of a running event stands on: the event, the people in it, and the ways to tell them something. */
export class Room extends Telling {
  event: EventRecord;
  /** As its host has saved it last. */
  #saved: EventRecord;
  /** The kind of event that it is now. Only a restart sets it: see `become`. */
  mode: EventKind;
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
  /** Somebody ended the event for everyone, or its time was up: it didn't just empty. */
  readonly ended = new Listeners();
  /** The host has saved the event anew. `event` is what holds now. */
  readonly eventChanged = new Listeners<[before: EventRecord]>();
  /** Somebody has made another kind of event of it: what belonged to the former one ends. */
  readonly kindChanged = new Listeners<[before: EventKind, Member]>();
  /** The back end stops, and the event will go on. */
  readonly suspended = new Listeners();
  /** Registered and not in yet, or left: who comes back finds the own roles again. */
  readonly #absent = new Map<string, Member>();
  game: GameRules | null = null;
  /** Players may see the picture of a trivia question by now, or those of its options. */
  showsQuestion = (_questionId: string, _isOption: boolean) => false;
  /** By whose secret somebody was here under this id, also if the room has forgotten them: what was written to them is theirs. */
  ownerOf = (_peerId: string) => "";
  /** Those whose page is gone, with what keeps them from leaving, and then from being gone. */
  readonly #expected = new Map<Member, () => void>();
  /** Of them, who waits before a locked lobby's door. */
  readonly #asleep = new Set<Member>();
  /** The last one, of anybody. */
  #goodbyeAt = 0;
  /** Their time is up. */
  readonly #leaving = new Set<Member>();
  #tellsArrivalsAt = 0;
  readonly times: typeof roomTimes;
  /** In letters: what people write, draw and choose here. */
  readonly memory: Part;
  #stayOpen = () => {};
  #isClosed = false;

  constructor(
    id: string,
    event: EventRecord,
    io: Server,
    times = roomTimes,
    memory = new Part(new Shares(Infinity), ""),
  ) {
    super(id, io);
    this.memory = memory;
    this.event = this.#saved = event;
    this.mode = roomModeOf(event);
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

  become(kind: EventKind, me: Member) {
    const before = this.mode;
    if (kind === before) return; // pressed by two at once
    this.mode = kind;
    this.kindChanged.call(before, me);
  }

  /** All but those who only watch. */
  get people() {
    return [...this.members.values()].filter((member) => !member.isViewer);
  }

  /**
   * Somebody is here, or all have lost the connection and are waited for. Where others have said goodbye the event is over,
   * though the room waits for whoever closed their laptop.
   */
  get isAttended() {
    if ([...this.members.values()].some(({ socket }) => socket)) return true;
    return this.#lostAt > this.#goodbyeAt + this.times.emptyRoom && this.#waitsUntil > Date.now();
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

  /** Nobody takes the event from its host. */
  guest(peerId: string) {
    const person = this.person(peerId);
    return host(person) ? refuse("This is the host of the event.", "NOT_ALLOWED") : person;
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

  /** All on which somebody is here, or has been. */
  pagesOf(person: Member) {
    return this.knownPeople.filter((page) => page === person || isOnePerson(page.identity, person.identity));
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

  /** The page is here over a new connection, perhaps before the old one was seen to be gone: or a copy of the page is. */
  connect(member: Member, socket: Socket) {
    if (!this.members.has(member.id)) this.#remember(member);
    const earlier = member.socket;
    if (earlier === socket) return;
    this.tell(member, "removePeer", { message: elsewhere });
    this.takeUntold(member); // by a connection that was lost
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
    this.takeUntold(member); // they are given all that is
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
    this.addNotice(this.acquaintancesOf(member), ["newPeer", member.record]);
    const wait = this.#tellsArrivalsAt - performance.now();
    if (wait <= 0) this.#tellsArrivalsAt = performance.now() + this.times.arrivals;
    this.tellInTime(wait);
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
    const waits = this.isWaiting(member);
    this.#expectBack(member, waits ? this.times.lobby : this.times.grace);
    if (waits) this.#asleep.add(member);
  }

  /** Whoever is let in from the lobby while their page sleeps counts as lost from then on, like anybody else. */
  followAsleep() {
    for (const member of this.#asleep) if (!this.isWaiting(member)) this.#expectBack(member, this.times.grace);
  }

  /** Somebody said goodbye, and perhaps all others do just now. */
  goodbye(member: Member) {
    member.socket = null;
    this.connectionLost.call(member);
    if (!this.members.has(member.id)) return; // they only looked in
    this.#goodbyeAt = Date.now();
    this.#expectBack(member, 0);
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
    this.tellInTime();
  }

  #takeOut(member: Member) {
    const acquaintances = this.acquaintancesOf(member); // as long as the room knows where they stood
    if (!this.members.delete(member.id)) return;
    member.life = "away";
    this.#expectSoon(member);
    this.#remember(member);
    if (!member.isViewer) this.addNotice(acquaintances, ["peerClosed", { peerId: member.id }]); // else they seem to wait outside
    this.left.call(member);
    if (!this.members.size) this.#closeUnlessSomeoneComes();
  }

  /** Puts someone out, on whatever pages they are here or at the door, for as long as the room is open. */
  remove(member: Member, message: string) {
    const { id, name, identity } = member;
    const { email, accessCode, network } = identity;
    this.removed.push({ id, name, email, accessCode, network });
    if (this.removed.length > mostRemoved) this.removed.shift();
    for (const page of this.pagesOf(member)) this.sendAway(page, message);
  }

  isRemoved(peerId: string, identity: Identity) {
    return this.removed.some(({ id, ...removed }) => id === peerId || isOnePerson(removed, identity));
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
    this.ended.call();
  }

  close() {
    this.#isClosed = true;
    this.endTimers();
    this.closed.call();
    this.memory.end();
    // Who ended the event still gets the answer.
    setImmediate(() => this.io.in(this.id).disconnectSockets());
    this.members.clear();
  }

  suspend() {
    this.endTimers();
    this.suspended.call();
    this.memory.end();
  }

  #letGo(member: Member) {
    this.#stopExpecting(member);
    member.life = "gone";
    this.gone.call(member);
  }

  #remember(member: Member) {
    this.#keepAbsent(member);
    if (this.#absent.size <= mostAbsent && this.memory.fits()) return;
    const absent = [...this.#absent.values()];
    const strangers = absent.filter(({ hasBeenIn }) => !hasBeenIn); // a page costs nothing
    const forgotten = firstOfMost(strangers.length ? strangers : absent, ({ identity }) => identity.network);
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

  /** When somebody who isn't back lost the connection last. */
  get #lostAt() {
    return this.knownPeople.reduce((latest, { lostAt }) => Math.max(latest, lostAt ?? 0), 0);
  }

  /** Where all lost the connection, the power or the internet is gone, and what they did waits for them. */
  get #waitsUntil() {
    return this.times.lostPeople + this.#lostAt;
  }

  #closeUnlessSomeoneComes() {
    const patience = Math.max(this.times.emptyRoom, this.#waitsUntil - Date.now());
    this.#stayOpen();
    this.#stayOpen = this.after(patience, () => this.close());
  }

  #stopExpecting(member: Member) {
    this.#expected.get(member)?.();
    for (const those of [this.#expected, this.#asleep, this.#leaving]) those.delete(member);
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
    this.tellInTime();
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
