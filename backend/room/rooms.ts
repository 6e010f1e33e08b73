import { hash } from "node:crypto";
import type { Server } from "socket.io";
import { demoEventNumber } from "../../protocol/demo-event.ts";
import { type EventRecord, isTeamEvent, isTournament } from "../../protocol/event-record.ts";
import type { PlaceInRoom } from "../../protocol/room/session.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { firstOfMost } from "../brakes/shares.ts";
import { again } from "../listeners.ts";
import { Refusal } from "../refusal.ts";
import { tellOfTrouble } from "../troubles.ts";
import { mayComeBack } from "./entrance.ts";
import { type Identity, inside, type Right } from "./member.ts";
import { putOutTexts } from "./put-out.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform, RunningEvents } from "./room-platform.ts";
import type { roomTimes } from "./room.ts";
import { ownMemory, RunningEvent } from "./running-event.ts";
import { halfDay, Tournaments } from "./tournaments.ts";

/** Events that may wait for people who lost the connection, each with some 80 KB: opening one costs nothing. */
const mostDeserted = 1000;

const minute = 60_000;
/** How far ahead the end of an event is moved that goes on past it. */
const laterEnd = 15 * minute;

const timeLeft = ({ endTime }: EventRecord) => (endTime ?? Infinity) - Date.now();

/** All events that take place now, also those of an earlier run of the back end. */
export class Rooms implements RunningEvents {
  readonly tournaments: Tournaments;
  readonly #running = new Map<string, RunningEvent>();
  /** Ids of events that somebody has ended, or whose time was up, until they are opened again. */
  readonly #ended = new Set<number>();
  readonly #io: Server;
  readonly #platform: RoomPlatform;
  readonly #times: typeof roomTimes | undefined;
  readonly #stops: (() => void)[];

  constructor(io: Server, platform: RoomPlatform, times?: typeof roomTimes) {
    this.#io = io;
    this.#platform = platform;
    this.#times = times;
    this.tournaments = new Tournaments(io, platform, this.#running);
    for (const { roomId, state } of platform.roomStore.keptRooms()) {
      const event = platform.eventByNumber(roomId);
      try {
        if (event) this.#start(roomId, event, this.#payerOf(event)).restore(state);
        else {
          platform.roomStore.forgetRoom(roomId);
          platform.forgetChatFiles(roomId);
        }
      } catch (error) {
        console.warn(`room: event ${roomId} could not go on`, error);
        this.get(roomId)?.room.close();
      }
    }
    this.#stops = [
      again("Moving the ends of events that go on", minute, () => this.#moveEnds()),
      again("Noting which sessions are used", halfDay, () => this.#useSessions()),
    ];
  }

  /** Renews people's sessions, which last as long as they are in an event. */
  async #useSessions() {
    for (const { room } of this.#running.values())
      for (const { token } of room.members.values()) if (token) await this.#platform.userOfToken(token);
  }

  get(eventNumber: string) {
    return this.#running.get(eventNumber);
  }

  /** Opens an event. What it keeps counts for its host, or on their account's first day for the opener's network. */
  open(eventNumber: string, event: EventRecord, network = "") {
    const deserted = [...this.#running.values()].filter(({ room }) => !room.members.size);
    if (deserted.length >= mostDeserted) firstOfMost(deserted, ({ room }) => String(room.event.userId))?.room.close();
    const payer = this.#payerOf(event, network);
    if (!this.#platform.memory.fits(payer, ownMemory)) {
      tellOfTrouble("found no room: this machine has no memory for more events, or none more of one host", network);
      refuse("Too many events are running here now. Try again in a few minutes.", "FULL");
    }
    return this.#start(eventNumber, event, payer);
  }

  #payerOf({ userId }: EventRecord, network = "") {
    return this.#platform.attempts.payerOf({ userId: userId ?? null, network });
  }

  #start(eventNumber: string, event: EventRecord, payer: string) {
    const opened = new RunningEvent(eventNumber, event, this.#io, this.#platform, payer, this.#times);
    this.#running.set(eventNumber, opened);
    this.#ended.delete(event.eventId ?? 0);
    opened.room.closed.add(() => {
      this.#running.delete(eventNumber);
      this.#endAsPlanned(event);
    });
    opened.room.ended.add(() => this.#ended.add(event.eventId ?? 0));
    this.tournaments.tellOf(opened);
    return opened;
  }

  /** Takes back how far an event's end was moved. A tournament and its teams have one end, and wait for the last team. */
  #endAsPlanned(event: EventRecord) {
    const { tournamentNumber: number } = event;
    if (!number) this.#platform.roomStore.endAsPlanned([event]);
    else if (!this.isRunning(number)) this.#platform.roomStore.endAsPlanned(this.tournaments.eventsOf(number));
  }

  /** Whether people can come in, which they always can to the demo meeting and to a tournament until its end. */
  isOpen(eventNumber: string, event = this.#platform.eventByNumber(eventNumber)) {
    if (this.#running.has(eventNumber) || eventNumber === demoEventNumber) return true;
    return event !== null && isTournament(event) && !this.tournaments.isOver(event);
  }

  /**
   * Whether it took place, and everybody has left. A rehearsal doesn't count, nor a host alone, and each of several days
   * begins anew.
   */
  wasHeld(event: EventRecord) {
    if (this.tournaments.isOver(event)) return true;
    const since = Math.max(event.startTime ?? Infinity, Date.now() - halfDay);
    return this.#platform.roomStore.hasEndedSince(event.eventId ?? 0, since);
  }

  /** Whether an event that everybody has left may go on: later today if nobody has ended it, or on another day. */
  mayGoOn(event: EventRecord) {
    const isEnded = this.#ended.has(event.eventId ?? 0) || this.tournaments.isOver(event);
    return timeLeft(event) > (isEnded ? halfDay : 0);
  }

  /** Whether nobody is in it, and its time has passed or it took place. With more than half a day left it goes on. */
  isOver(eventNumber: string) {
    const event = this.#platform.eventByNumber(eventNumber);
    if (!event || this.isRunning(eventNumber) || timeLeft(event) > halfDay) return false;
    return timeLeft(event) < 0 || (!this.isOpen(eventNumber, event) && this.wasHeld(event));
  }

  /** An event's number as it is stored, as people write it in small letters and capitals. */
  numberOf(written: string) {
    return this.#platform.eventByNumber(written)?.eventNumber ?? written;
  }

  tournamentOf(eventNumber: string) {
    const event = this.#platform.eventByNumber(eventNumber);
    return event && isTournament(event) ? event : null;
  }

  /**
   * Whether this place is somebody's, in the event or a team of the tournament. Everybody knows its id, see `isBack`.
   */
  isKnown({ roomId, peerId }: { roomId: string; peerId: string }) {
    return this.#roomsOf(roomId).some(({ room }) => room.knownPerson(peerId));
  }

  isBack(place: PlaceInRoom, user: UserRecord | null) {
    return this.#roomsOf(place.eventId).some(({ room }) => mayComeBack(room, place, user));
  }

  /** Refuses somebody whom a host has put out, in a tournament also from another team's room. */
  expectNotRemoved(event: EventRecord, peerId: string, person: Identity) {
    const number = (isTeamEvent(event) ? event.tournamentNumber : event.eventNumber) ?? "";
    if (this.#roomsOf(number).some(({ room }) => room.removed.has(peerId, person)))
      refuse(putOutTexts.REMOVED, "REMOVED");
  }

  isRunning(eventNumber: string) {
    return this.#roomsOf(eventNumber).length > 0;
  }

  /** Whether anybody is connected to any event. */
  get isAnybodyHere() {
    return this.#running.values().some(({ room }) => room.members.values().some(({ socket }) => socket !== null));
  }

  isAttended(eventNumber: string) {
    return this.#roomsOf(eventNumber).some(({ room }) => room.isAttended);
  }

  end(eventNumber: string) {
    this.get(eventNumber)?.room.end();
    const tournament = this.tournamentOf(eventNumber);
    if (tournament) this.tournaments.sendOut(tournament);
  }

  /** Follows what the host has saved, or a tournament's chosen teams. */
  follow(eventNumber: string) {
    const event = this.get(eventNumber) && this.#platform.eventByNumber(eventNumber);
    if (event) this.get(eventNumber)?.room.changeEvent(event);
    this.tournaments.follow(eventNumber);
  }

  turnAway(eventNumber: string, accessCodes: readonly (string | null)[]) {
    const room = this.get(eventNumber)?.room;
    for (const member of room?.knownPeople ?? [])
      if (accessCodes.includes(member.identity.accessCode)) room?.sendAway(member, "REJECTED");
  }

  isAllowed(eventNumber: string, userId: number, right: Right) {
    const people = this.get(this.numberOf(eventNumber))?.room.people ?? [];
    return people.some((person) => person.identity.userId === userId && right(person));
  }

  personOf({ eventId, peerId, secret }: PlaceInRoom, right = inside) {
    const room = this.get(this.numberOf(eventId))?.room;
    const person = room?.members.get(peerId);
    if (!room || person?.identity.secretHash !== hash("sha256", secret))
      throw new Refusal("Join the event first", 403, { code: "NOT_JOINED" });
    room.expectMay(person, right);
    return { room, person };
  }

  /** Puts out people whose session has ended. */
  async signOut(userId: number) {
    for (const { room } of this.#running.values())
      for (const member of room.knownPeople)
        if (member.identity.userId === userId && !(await this.#platform.userOfToken(member.token ?? ""))) {
          member.isSignedOut = true; // pages that sleep read this when they wake
          room.sendAway(member, "SIGNED_OUT");
        }
  }

  /** Moves the stored end of events along with people who stay longer, as all lists of events go by it. */
  #moveEnds() {
    const later = Math.ceil((Date.now() + laterEnd) / minute) * minute;
    const attended = [...this.#running.values()].filter(({ room }) => room.isAttended);
    const tournaments = new Set(attended.flatMap(({ room }) => room.event.tournamentNumber ?? []));
    const teams = [...tournaments].flatMap((number) => this.tournaments.eventsOf(number));
    this.#platform.roomStore.moveEnds([
      ...attended.map(({ room, webinar }) => ({
        eventId: room.event.eventId,
        endTime: webinar.lastMoment ?? later,
      })),
      ...teams.map(({ eventId }) => ({ eventId, endTime: later })),
    ]);
  }

  /** Stops all events. They go on when the back end is started again. */
  suspend() {
    for (const stop of this.#stops) stop();
    for (const event of this.#running.values()) event.suspend();
  }

  /** The rooms of an event. Those of a tournament are its teams'. */
  #roomsOf(eventNumber: string) {
    const own = this.get(eventNumber) ?? this.get(this.numberOf(eventNumber));
    const tournament = own ? null : this.tournamentOf(eventNumber);
    return own ? [own] : tournament ? this.tournaments.roomsOf(tournament) : [];
  }
}
