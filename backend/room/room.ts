import type { Server, Socket } from "socket.io";
import type { EventKind } from "../../protocol/enumerations.ts";
import { roomModeOf } from "../../protocol/event-kinds.ts";
import { type EventRecord, isTeamEvent } from "../../protocol/event-record.ts";
import type { PutOutReason } from "../../protocol/room/session.ts";
import { Part, Shares } from "../brakes/shares.ts";
import { Listeners } from "../listeners.ts";
import { AbsentPeople } from "./absent-people.ts";
import {
  broadcaster,
  expectTakesPart,
  hosts,
  inside,
  isOnePerson,
  type Member,
  onlyHost,
  others,
  outsideToo,
  personKeyOf,
  type Right,
} from "./member.ts";
import { putOutTexts } from "./put-out.ts";
import { refuse } from "./refuse.ts";
import { RemovedPeople } from "./removed-people.ts";
import { partOfHall, Telling } from "./telling.ts";

/** How many who have left are remembered over a restart. */
const mostKept = 500;

const notHere = ["This person isn't here right now.", "PEER_GONE"] as const;

/** What a running trivia game asks of its players, until it ends. */
export interface GameRules {
  /** Players who must stay in their group. */
  holds: Right;
  /** Players who may write to nobody outside their group. */
  silences: Right;
  /** Players who may write to nobody but hosts. */
  isolates: Right;
}

export const roomTimes = {
  /** Milliseconds for which a lost connection isn't told to the others. */
  grace: 10_000,
  /** The same for people outside a locked lobby, whose phone sleeps while they wait. */
  lobby: 5 * 60_000,
  graceAfterRestart: 60_000,
  /** Milliseconds in which whoever is back finds even what others wait for, as they pass the device check first. */
  reload: 60_000,
  /** Milliseconds until a private talk leaves a page that is gone for another of the same person: it may be reloading. */
  talk: 20_000,
  /** Milliseconds that an event without people waits, as a reload may take the only one away for a moment. */
  emptyRoom: 60_000,
  /** The least milliseconds that an event waits for people who have lost the connection. */
  lostPeople: 60 * 60_000,
  /** Milliseconds from the notice that groups will be merged or unlocked until they are. */
  groupNotice: 10_000,
  /** Milliseconds between two notices that groups changed. */
  groupChanges: 100,
  /** Milliseconds between two notices that people came, each of which tells of everybody who did. */
  arrivals: 100,
};

/** What every topic of a running event builds on: the event, the people in it, and the ways to tell them something. */
export class Room extends Telling {
  event: EventRecord;
  /** The event as its host has last saved it. */
  #saved: EventRecord;
  /** The kind of event that this is now. Only a restart sets it directly: see `become`. */
  mode: EventKind;
  readonly removed = new RemovedPeople();
  /** Called when somebody came in, also after the others were told that they left. Newcomers need more. */
  readonly arrived = new Listeners<[Member, isNew: boolean]>();
  /** Called when the others see somebody's place empty. Everything of theirs waits. */
  readonly left = new Listeners<[Member]>();
  /** Called when somebody was put out or isn't back soon after leaving: what others wait for is passed on. */
  readonly gone = new Listeners<[Member]>();
  /** Called when a page is gone, with a goodbye or without: what it sent ends. */
  readonly connectionLost = new Listeners<[Member]>();
  /** Called when somebody came back before the others were told that they left. */
  readonly returned = new Listeners<[Member]>();
  /** Called when somebody became or stopped being a host, the trivia's host or a presenter. */
  readonly roleChanged = new Listeners<[Member]>();
  /** Called when somebody is known to fewer people than before, or to more. */
  readonly sightChanged = new Listeners();
  /** Called when the room forgets somebody: if they come back, they are new. */
  readonly forgotten = new Listeners<[Member]>();
  readonly closed = new Listeners();
  /** Called when somebody ended the event for everyone, or its time was up, but not when it just emptied. */
  readonly ended = new Listeners();
  /** Called when the host has saved the event anew. `event` is what holds now. */
  readonly eventChanged = new Listeners<[before: EventRecord]>();
  /** Called when somebody has changed the kind of event: what belonged to the former kind ends. */
  readonly kindChanged = new Listeners<[before: EventKind, Member]>();
  /** Called when the back end stops, and the event will go on. */
  readonly suspended = new Listeners();
  readonly #absent: AbsentPeople;
  game: GameRules | null = null;
  /** Whether players may see a trivia question's picture by now, or those of its options. */
  showsQuestion = (_questionId: string, _isOption: boolean) => false;
  /** Whose secret this id belonged to, even if the room has forgotten them: messages to them are theirs. */
  ownerOf = (_peerId: string) => "";
  /** People whose page is gone. Calling the function keeps them from being shown as away, or from being gone. */
  readonly #expected = new Map<Member, () => void>();
  /** Those of them who wait outside a locked lobby. */
  readonly #asleep = new Set<Member>();
  /** People who are about to be shown as away, as their time is up. */
  readonly #leaving = new Set<Member>();
  #tellsArrivalsAt = 0;
  readonly times: typeof roomTimes;
  /** Letters of what people write, draw and choose here. */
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
    this.#absent = new AbsentPeople(memory);
    this.event = this.#saved = event;
    this.mode = roomModeOf(event);
    this.times = times;
    this.#closeUnlessSomeoneComes();
  }

  /** Changes the event. During a trivia game its kind of trivia stays: this is called again when the game ends. */
  changeEvent(saved = this.#saved) {
    const before = this.event;
    const { isCampusTriviaMode } = this.game ? before : saved;
    this.#saved = saved;
    this.event = { ...saved, isCampusTriviaMode };
    this.eventChanged.call(before);
  }

  become(kind: EventKind, me: Member) {
    const before = this.mode;
    if (kind === before) return; // two hosts have pressed the same
    this.mode = kind;
    this.kindChanged.call(before, me);
  }

  /** Everybody here, except those who only watch. */
  get people() {
    return [...this.members.values()].filter((member) => !member.isViewer);
  }

  /**
   * Whether anybody is here, or all have lost the connection and are waited for. If the others said goodbye, the event
   * is over, though the room still waits for whoever closed their laptop.
   */
  get isAttended() {
    if ([...this.members.values()].some(({ socket }) => socket)) return true;
    return this.#lostAt > this.#goodbyeAt + this.times.emptyRoom && this.#waitsUntil > Date.now();
  }

  expectInside(member: Member) {
    expectTakesPart(member);
    if (this.isWaiting(member)) refuse("Please wait until the host lets you in.", "WAITING");
  }

  /** Refuses somebody without this right. Hosts keep theirs while they only watch, for example to pause the film. */
  expectMay(member: Member, right: Right) {
    const isTheirs = right === outsideToo || (right !== inside && hosts(member));
    if (!isTheirs) this.expectInside(member);
    if (!right(member)) refuse("You are not allowed to do this.", "NOT_ALLOWED");
  }

  person(peerId: string) {
    return this.members.get(peerId) ?? refuse(...notHere);
  }

  /** Tells hosts of something that they may want to act on. */
  warnHosts(notificationID: string, message: string) {
    this.tellThose(hosts, "simpleGroupNotification", { notificationID, message, color: "orange" });
  }

  /**
   * Somebody to whom hosts may do something, also while they reload the page: any co-host, but never the person whose
   * event it is.
   */
  anyoneButHost(peerId: string) {
    const person = this.knownPerson(peerId) ?? refuse(...notHere);
    return onlyHost(person) ? refuse("This is the host of the event.", "NOT_ALLOWED") : person;
  }

  /** Somebody whose page is connected, for what is said only once. */
  listener(peerId: string) {
    const person = this.person(peerId);
    return person.socket ? person : refuse(`${person.name} has lost the connection. Try again in a moment.`, "AWAY");
  }

  /** Somebody who is here, or has been. */
  knownPerson(peerId: string) {
    return this.members.get(peerId) ?? this.#absent.get(peerId);
  }

  /** All pages on which a person is here, or has been, as far as account or access code prove it. */
  pagesOf(person: Member) {
    const { userId, email, accessCode } = person.identity;
    if (userId === null && !email && !accessCode) return [person]; // nothing proves that a guest has others, so no hall searches for them
    return this.knownPeople.filter((page) => page === person || isOnePerson(page.identity, person.identity));
  }

  /**
   * The same, and all pages of a guest's window: what hosts take from somebody holds there, too. What they give doesn't,
   * as others may use the window.
   */
  allPagesOf(person: Member) {
    return this.knownPeople.filter((page) => personKeyOf(page) === personKeyOf(person));
  }

  /** Everybody who has ever been here: first whoever left earliest, last those who are here. */
  get knownPeople() {
    return [...this.#absent.all, ...this.members.values()];
  }

  /** People kept for a restart: all who are here, the last who left, and those on whom hosts have decided. */
  get keptPeople() {
    const absent = this.#absent.all.filter(({ hasBeenIn }) => hasBeenIn);
    const isKept = (member: Member, place: number) =>
      place >= absent.length - mostKept || hosts(member) || Object.keys(member.markedAt).length > 0;
    return [...this.members.values(), ...absent.filter(isKept)];
  }

  /** Gives a page its new connection. The old one may not have been seen to end, or a copy of the page has come. */
  connect(member: Member, socket: Socket) {
    if (!this.members.has(member.id)) this.#remember(member);
    const earlier = member.socket;
    if (earlier === socket) return;
    this.#tellWhy(member, "ELSEWHERE");
    this.takeUntold(member); // over a connection that was lost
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
    member.goodbyeAt = 0;
    this.takeUntold(member); // they get everything anew
    if (isBack) this.returned.call(member);
    else {
      this.#absent.delete(member);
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

  /** Refuses a page that wakes while its owner is here on another one with the same code. */
  #expectStillHere(member: Member) {
    const { accessCode } = member.identity;
    const isElsewhere = ({ identity, socket }: Member) => socket !== null && identity.accessCode === accessCode;
    if (!accessCode || member.lostAt === null || ![...this.members.values()].some(isElsewhere)) return;
    this.#tellWhy(member, "ELSEWHERE");
    refuse(putOutTexts.ELSEWHERE, "ELSEWHERE");
  }

  /** Empties other places of somebody who comes in anew, as after a crash. An access code lets in one person. */
  #leaveFormerPlaces({ name, identity: { userId, accessCode, email, network } }: Member) {
    for (const lost of [...this.#expected.keys()])
      if (userId !== null && lost.identity.userId === userId) this.showEmpty(lost);
    // A guest in the lobby is only known by name. Somebody else of that name waits there again when their page wakes.
    const isNamesake = (one: Member) =>
      one.name === name && one.identity.network === network && one.identity.userId === null && !one.identity.email;
    const asleep = userId !== null || email ? undefined : [...this.#asleep].findLast(isNamesake);
    if (asleep) this.showEmpty(asleep);
    for (const other of accessCode ? [...this.members.values()] : []) {
      if (other.identity.accessCode !== accessCode) continue;
      this.#putOut(other, "ELSEWHERE");
      other.lostAt = Date.now(); // its page may be asleep, and hear of this when it wakes
    }
  }

  /** Takes up people from before a restart. Those who were here have a while to come back. */
  expect(people: Member[]) {
    for (const member of people) {
      if (member.life === "here") this.members.set(member.id, member);
      else this.#absent.add(member);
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

  /** Waits for people who were let in from the lobby while their page slept, as for anybody who lost the connection. */
  followAsleep() {
    for (const member of this.#asleep) if (!this.isWaiting(member)) this.#expectBack(member, this.times.grace);
  }

  /** Notes that somebody said goodbye, so that the room no longer waits for their other pages either. */
  goodbye(member: Member) {
    member.socket = null;
    this.connectionLost.call(member);
    if (!this.members.has(member.id)) return; // they only looked in
    for (const page of this.pagesOf(member)) page.goodbyeAt = Date.now();
    this.#expectBack(member, 0);
  }

  /** Takes somebody out at once. */
  leave(member: Member) {
    void member.socket?.leave(this.id);
    member.socket = null;
    this.connectionLost.call(member);
    this.showEmpty(member);
  }

  /** Shows the others that somebody has left. */
  showEmpty(member: Member) {
    this.#takeOut(member);
    this.tellInTime();
  }

  #takeOut(member: Member) {
    // Before the room forgets where they were. Whoever only watches would seem to wait.
    const acquaintances = member.isViewer ? [] : this.acquaintancesOf(member);
    if (!this.members.delete(member.id)) return;
    member.life = "away";
    this.#expectSoon(member);
    this.#remember(member);
    const isPutOut = this.removed.has(member.id, member.identity);
    const learnsWhy: Right = (reader) => isPutOut && broadcaster(reader);
    for (const [isRemoved, readers] of Map.groupBy(acquaintances, learnsWhy))
      this.addNotice(readers, ["peerClosed", { peerId: member.id, ...(isRemoved && { isRemoved }) }]);
    this.left.call(member);
    if (!this.members.size) this.#closeUnlessSomeoneComes();
  }

  /** Puts somebody out on all their pages, also those at the door, until the room closes. */
  remove(member: Member, reason: PutOutReason) {
    this.removed.add(member);
    for (const page of this.allPagesOf(member)) this.sendAway(page, reason);
  }

  /** Puts somebody out who may come back. */
  sendAway(member: Member, reason: PutOutReason) {
    this.#putOut(member, reason);
    member.lostAt = null; // the room doesn't wait for them
    if (member.life === "away") this.#letGo(member);
  }

  /** Puts somebody out. What others wait for isn't passed on yet, as they may come in on another page just now. */
  #putOut(member: Member, reason: PutOutReason) {
    this.#tellWhy(member, reason);
    const { socket } = member;
    this.leave(member);
    socket?.disconnect();
  }

  #tellWhy(member: Member, reason: PutOutReason) {
    this.tell(member, "removePeer", { message: putOutTexts[reason], reason });
  }

  /** What people read when it ends. Players read it among all teams of their tournament, so it names theirs. */
  get #goodbye() {
    return isTeamEvent(this.event)
      ? `The host has ended the room of ${this.event.eventName ?? "this team"}.`
      : "The host has ended this event.";
  }

  /** Ends the event for everyone. `me` knows already. */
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
    // Later, so that whoever ended the event still gets the answer.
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
    this.#absent.add(member);
    const forgotten = this.#absent.oneTooMany;
    if (!forgotten) return;
    this.#absent.delete(forgotten);
    if (forgotten.life === "away") this.#letGo(forgotten);
    this.forgotten.call(forgotten);
  }

  /** When the last person was lost who neither is back nor has said goodbye on another page since, or 0. */
  get #lostAt() {
    const lost = this.knownPeople.map(({ lostAt, goodbyeAt }) => (lostAt !== null && lostAt > goodbyeAt ? lostAt : 0));
    return lost.reduce((latest, time) => Math.max(latest, time), 0);
  }

  /** When the last of those said goodbye who aren't back, or 0. */
  get #goodbyeAt() {
    return this.knownPeople.reduce((latest, { goodbyeAt }) => Math.max(latest, goodbyeAt), 0);
  }

  /** Until when the room waits after everybody has lost the connection, as in a power cut. */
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

  /** Shows people as away, some at a time, so that other meetings have their turn. Each part is told as one message. */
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
