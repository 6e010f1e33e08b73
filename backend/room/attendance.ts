import { type Member, personKeyOf } from "./member.ts";
import { type Occurrence, type Visit, visitsByPerson, wasInside } from "./occurrence.ts";
import type { RoomStore } from "./room-store.ts";
import type { Room } from "./room.ts";

/** Milliseconds until visits are written, so that a thousand guests who come at once take one write. */
const keepDelay = 1000;
/** How many visits are kept; of more, the shortest go. */
const mostVisits = 10_000;
/** How many stays a visit has at most. Later ones prolong the last. */
const mostStays = 100;

/** Who came, when, and for how long. Hosts read it during the event, and its participation logs keep it. */
export class Attendance {
  readonly #room: Room;
  readonly #store: RoomStore;
  readonly #keepSoon: () => void;
  #occurrence: Occurrence = { startTime: Date.now(), endTime: null, visits: [] };
  /** The same visits, by peer id. */
  #visits = new Map<string, Visit>();

  constructor(room: Room, store: RoomStore) {
    this.#room = room;
    this.#store = store;
    room.ownerOf = (peerId) => this.#visits.get(peerId)?.secretHash ?? "";
    this.#keepSoon = room.soon(keepDelay, () => this.#keep());
    room.arrived.add((member) => {
      this.visitOf(member); // keeps their id for them from now on
      this.#keepSoon();
    });
    room.left.add((member) => {
      this.#endStay(member);
      this.#keepSoon();
    });
    room.suspended.add(() => this.#keep());
    room.closed.add(() => {
      for (const member of room.members.values()) this.#endStay(member);
      this.#occurrence.endTime = this.#lastDeparture;
      this.#keep();
    });
  }

  get occurrence() {
    return this.#occurrence;
  }

  restore(occurrence: Occurrence) {
    this.#occurrence = occurrence;
    this.#visits = new Map(occurrence.visits.map((visit) => [visit.peerId, visit]));
  }

  /** Notes that somebody is inside. A stay that is open goes on. */
  beginStay(member: Member) {
    const { stays } = this.visitOf(member);
    const last = stays.at(-1);
    if (last?.to === null) return;
    if (last && stays.length >= mostStays) last.to = null;
    else stays.push({ from: Date.now(), to: null });
    this.#keepSoon();
  }

  /** When somebody was inside for the first time, or `Infinity`. */
  cameAt({ id }: Member) {
    return this.#visits.get(id)?.stays[0]?.from ?? Infinity;
  }

  visitOf(member: Member) {
    const { id, name, identity, record } = member;
    const { email, accessCode, secretHash } = identity;
    const owner = { email, accessCode, personKey: personKeyOf(member) };
    let visit = this.#visits.get(id);
    if (!visit) {
      if (this.#visits.size >= mostVisits) this.#forgetShortest(); // before adding this one, the shortest
      visit = { peerId: id, peerName: name, secretHash, ...owner, stays: [], ...noDeeds };
      this.#visits.set(id, visit);
      this.#occurrence.visits.push(visit);
    }
    visit.peerName = name; // as all others read it
    visit.secretHash ||= secretHash; // earlier versions didn't keep it
    if (!visit.email) Object.assign(visit, owner); // a guest may sign in later
    visit.isHost ||= record.isHost;
    visit.isCoHost ||= record.isCoHost;
    visit.isWebinarPresenter ||= record.isWebinarPresenter;
    return visit;
  }

  get list() {
    for (const member of this.#room.members.values()) this.visitOf(member); // as the roles are now
    return visitsByPerson(this.#occurrence.visits.filter(wasInside)).map(
      ({ peerName, email, accessCode, stays, isHost, isCoHost, isWebinarPresenter }) => ({
        peerName,
        email,
        accessCode,
        startTime: stays[0]?.from ?? this.#occurrence.startTime,
        endTime: stays.at(-1)?.to ?? null,
        isHost,
        isCoHost,
        isWebinarPresenter,
      }),
    );
  }

  #forgetShortest() {
    const { visits } = this.#occurrence;
    const lengthOf = ({ peerId, stays }: Visit) =>
      this.#room.members.has(peerId) // also who waits at the door
        ? Infinity
        : stays.reduce((sum, { from, to }) => sum + (to ?? Infinity) - from, 0);
    const shortest = visits.reduce((one, other) => (lengthOf(other) < lengthOf(one) ? other : one));
    visits.splice(visits.indexOf(shortest), 1);
    this.#visits.delete(shortest.peerId);
  }

  get #lastDeparture() {
    const departures = this.#occurrence.visits.map(({ stays }) => stays.at(-1)?.to ?? 0);
    return Math.max(this.#occurrence.startTime, ...departures);
  }

  #endStay(member: Member) {
    const last = this.visitOf(member).stays.at(-1);
    if (last) last.to ??= member.lostAt ?? Date.now();
  }

  #keep() {
    const { eventId } = this.#room.event;
    if (eventId) this.#store.keepOccurrence(eventId, this.#occurrence); // the demo meeting has no host to read them
  }
}

const noDeeds = { isHost: false, isCoHost: false, isWebinarPresenter: false, isKickedOut: false, totalHandRaised: 0 };
