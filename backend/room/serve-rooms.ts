/*
 * Checks the passcode while a socket connects, then gives each connected socket a visitor that
 * queues its requests and answers them. Requests known at the door are handled here, and any other
 * goes to the running event, but only once the visitor has a place there. Registering gets that
 * place directly. In a tournament, a page first registers for the tournament, and that remembered
 * visit then lets it list, enter and leave teams or end the tournament. Both ways of entering end
 * in the same steps for taking a place, so limits and checks on newcomers are the same for events
 * and teams.
 */
import type { Server, Socket } from "socket.io";
import * as v from "valibot";
import { isOn } from "../../protocol/enumerations.ts";
import { type EventRecord, isTeamEvent } from "../../protocol/event-record.ts";
import { mostTeams } from "../../protocol/rest/tournament-calls.ts";
import type { Acknowledgement } from "../../protocol/room/message.ts";
import { connectionAuth, connectionQuery, session } from "../../protocol/room/session.ts";
import { tournament } from "../../protocol/room/tournament.ts";
import { callerNetwork } from "../brakes/attempts.ts";
import { Caller } from "../brakes/turns.ts";
import { expectPasscode, shownTo } from "../events/event-rights.ts";
import { Refusal } from "../refusal.ts";
import { type JoiningPage, memberFor, recognise } from "./entrance.ts";
import type { Member } from "./member.ts";
import { expectValid, refusalOf, refuse } from "./refuse.ts";
import { limitsOf } from "./request-decoder.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { roomTimes } from "./room.ts";
import { Rooms } from "./rooms.ts";
import type { RunningEvent } from "./running-event.ts";
import { lobbyOf } from "./tournaments.ts";

const minute = 60_000;
/** How many newcomers may ask at once: a hall of 3,000 comes together. Accounts aren't held up by neighbours. */
const mostNewcomers = { person: 300, network: 6000, within: minute };
/**
 * Counts only when the room isn't running yet, so joining a running event uses up none of it.
 */
const mostOpened = { person: 30, network: 500, within: minute };
/** How often a page may leave and come back: no host can catch the menu of somebody who does it all the time. */
const mostArrivals = { most: 5, within: 10_000 };
/** The most places of one page: it needs one. */
const mostPlaces = 3;

/** Lets the pages of running events talk to each other. */
export function serveRooms(io: Server, platform: RoomPlatform, times?: typeof roomTimes) {
  const rooms = new Rooms(io, platform, times);
  /** Refuses a wrong passcode at once. Whether somebody may come in is decided when their page registers. */
  const expectNoWrongPasscode = async ({ handshake, request }: Socket) => {
    // A malformed query gets the same error as an unknown event number.
    const query = v.safeParse(connectionQuery, handshake.query);
    const event = query.success && platform.eventByNumber(query.output.roomId);
    if (!query.success || !event) throw new Error("This event does not exist.");
    const { passcode, accessCode } = query.output;
    const network = callerNetwork(request);
    const attendee = platform.attendeeByAccessCode(event.eventNumber ?? "", accessCode, { userId: null, network });
    // Without a passcode there is nothing wrong to refuse yet. Holders of a matching access code
    // and people the rooms already know skip the check too.
    if (!passcode || attendee || rooms.isKnown(query.output)) return;
    const { token } = v.parse(connectionAuth, handshake.auth);
    const user = token ? await platform.userOfToken(token) : null;
    // The event's owner gets in with any passcode. Without a token, `user?.id` is undefined, so
    // the passcode is checked.
    if (user?.id !== event.userId)
      expectPasscode(platform.attempts, event, passcode, { userId: user?.id ?? null, network });
  };
  // A rejection goes to `next` as its error, which makes socket.io refuse the connection. Passing
  // both callbacks to one `then` keeps an error thrown by the first `next()` from calling it a
  // second time.
  io.use((socket, next) => void expectNoWrongPasscode(socket).then(() => next(), next));
  io.on("connection", (socket) => new Visitor(socket, rooms, platform));
  return rooms;
}

/** A connected page, which stands at the door until it has a place in a room. */
class Visitor {
  readonly #socket: Socket;
  readonly #rooms: Rooms;
  readonly #platform: RoomPlatform;
  readonly #roomId: string;
  readonly #network: string;
  /**
   * Counts up for as long as the socket lives and isn't lowered when a place is left.
   */
  #newPlaces = 0;
  /**
   * May outlast this socket's claim to it: once the member has another socket, `me.socket`
   * differs. That is why it is compared before use.
   */
  #place: { event: RunningEvent; me: Member } | undefined;
  /** Where somebody is in a tournament, with what they need to enter its teams. */
  #visit: { tournament: EventRecord; page: JoiningPage } | undefined;

  constructor(socket: Socket, rooms: Rooms, platform: RoomPlatform) {
    this.#socket = socket;
    this.#rooms = rooms;
    this.#platform = platform;
    this.#roomId = rooms.numberOf(v.parse(connectionQuery, socket.handshake.query).roomId);
    this.#network = callerNetwork(socket.request);
    const caller = new Caller(socket, `room ${this.#roomId}`, `network ${this.#network}`);
    socket.onAny((name: string, ...sent: unknown[]) => {
      // The callback is taken off the end so that `sent[0]` is the payload. A request sent with a
      // callback alone thus has the payload undefined, not the function.
      const acknowledge = typeof sent.at(-1) === "function" ? (sent.pop() as (answer: Acknowledgement) => void) : null;
      const answer = () => {
        this.#answer(name, sent[0])
          .then((reply) => acknowledge?.(reply))
          // An answer that can't be sent fails alone.
          .catch((error: unknown) => acknowledge?.(refusalOf(error, name)));
      };
      platform.turns.take(caller, answer, limitsOf(name).letters);
    });
    socket.on("disconnect", (reason) => {
      // If the person is already here through another socket, the end of this old one must not
      // take them out. When the server stops, nobody is marked as lost either.
      if (this.#place?.me.socket !== socket || reason === "server shutting down") return;
      const { event, me } = this.#place;
      // This reason means that the page itself disconnected, so it counts as a goodbye. Others,
      // such as a ping timeout, count as a lost connection.
      if (reason === "client namespace disconnect") event.room.goodbye(me);
      else event.room.loseConnection(me);
    });
  }

  /** Requests that are answered without a place in a room. */
  readonly #atTheDoor: Partial<Record<string, (payload: unknown) => unknown>> = {
    REGISTER_PEER: (payload) => this.#register(payload),
    getRoomStatus: () => {
      const event = this.#platform.eventByNumber(this.#roomId); // once: people who wait ask every few seconds
      if (this.#rooms.isOpen(this.#roomId, event)) return null;
      if (!event) refuse("This event was deleted, or has another link now.", "NO_EVENT");
      // An event never held is NOT_LIVE. One that was held is DESERTED if it may go on, and
      // otherwise ENDED.
      const code = !this.#rooms.wasHeld(event) ? "NOT_LIVE" : this.#rooms.mayGoOn(event) ? "DESERTED" : "ENDED";
      throw new Refusal("NOT_LIVE", 400, { code, startTime: event.startTime ?? 0, endTime: event.endTime ?? 0 });
    },
    GAME_REGISTER_PEER: (payload) => this.#enterTournament(payload),
    joinTeamInTournament: (payload) => this.#enterTeam(payload),
    getTeamsInfo: () => this.#showTeams(),
    leaveTheater: () => this.#leaveTeam(),
    endTournament: () => this.#endTournament(),
  };

  async #answer(name: string, payload: unknown): Promise<Acknowledgement> {
    try {
      // The name comes from the page, so only own properties count: "toString" would otherwise
      // find an inherited function.
      const greet = Object.hasOwn(this.#atTheDoor, name) ? this.#atTheDoor[name] : undefined;
      if (greet) return { success: true, data: await greet(payload) };
      if (this.#place?.me.socket !== this.#socket) refuse("Join the event first.", "NOT_JOINED");
      return await this.#place.event.answer(this.#place.me, name, payload);
    } catch (error) {
      return refusalOf(error, name);
    }
  }

  async #register(payload: unknown) {
    const page = expectValid(session.requests.REGISTER_PEER.payload, payload);
    const event = this.#platform.eventByNumber(this.#roomId);
    // A tournament has no room of its own, and a team's can't be entered by its number.
    if (!event || isOn(event.isTournamentMode) || this.#rooms.numberOf(page.roomId) !== this.#roomId)
      refuse("This event does not exist.", "NO_EVENT");
    expectSame(event, page);
    return this.#takePlace(event, page);
  }

  async #takePlace(record: EventRecord, page: JoiningPage) {
    const { attempts } = this.#platform;
    attempts.expectOf(this.#socket, "registrations", { most: 20, within: 10_000 });
    const { eventNumber: number = "" } = record;
    const former = this.#rooms.get(number)?.room.knownPerson(page.peerId);
    const person = await this.#recognise(record, page);
    // The socket may have closed during the wait above. Its disconnect handler would have found no
    // place, and nobody would take the member out again. From here to the setting of `#place`
    // nothing is awaited, so no disconnect can fall between.
    if (!this.#socket.connected) refuse("The connection was lost.", "NOT_CONNECTED");
    this.#rooms.expectNotRemoved(record, page.peerId, person);
    // A host's page that was away doesn't open again what has ended.
    const opens = (person.isHost && page.isNewEvent) || person.invitedAs.isPlayer;
    if (!opens && !this.#rooms.isOpen(number)) refuse("NOT_LIVE", "NOT_LIVE");
    if (!former) {
      const most = isTeamEvent(record) ? mostTeams : mostPlaces;
      // Counted before comparing: with a limit of 3, the third new place passes and the fourth is
      // refused. People the room already knew don't count.
      if (++this.#newPlaces > most) refuse("Please reload the page.", "TOO_MANY");
      attempts.expectFrom(person, `newcomers to ${number}`, mostNewcomers);
    }
    if (!this.#rooms.get(number)) attempts.expectFrom(person, "opened events", mostOpened);
    const event = this.#rooms.get(number) ?? this.#rooms.open(number, record, this.#network);
    const me = memberFor(event.room, page, person);
    if (!event.room.members.has(me.id)) attempts.expectOf(me, "arrivals", mostArrivals);
    // Comes after all checks, so a refused page keeps the place it had. Somebody who registers
    // again as the same member doesn't leave first.
    if (this.#place?.me !== me) this.#leavePlace();
    event.room.connect(me, this.#socket);
    me.token = page.token;
    this.#place = { event, me };
    return { serverTime: Date.now() };
  }

  #recognise(event: EventRecord, page: JoiningPage) {
    // `isBack` gets the event's number as `eventId`, unlike `expectSame`, which compares the
    // record's own `eventId`.
    const place = { ...page, eventId: event.eventNumber ?? "" };
    return recognise(event, page, this.#platform, (user) => this.#rooms.isBack(place, user), this.#network);
  }

  #leavePlace() {
    this.#place?.event.room.leave(this.#place.me);
    this.#place = undefined;
  }

  async #enterTournament(payload: unknown) {
    const { GAME_REGISTER_PEER } = tournament.requests;
    const { tournamentId, isNewTournament, ...newcomer } = expectValid(GAME_REGISTER_PEER.payload, payload);
    const event = this.#rooms.tournamentOf(this.#roomId);
    if (!event || this.#rooms.numberOf(tournamentId) !== this.#roomId)
      refuse("This tournament does not exist.", "NO_EVENT");
    expectSame(event, newcomer);
    // Kept for entering teams later. `isNewEvent` goes along, so a host who began the tournament
    // can also open its teams' rooms.
    const page = { ...newcomer, roomId: this.#roomId, isNewEvent: isNewTournament, accessCode: null };
    const { isHost } = await this.#recognise(event, page);
    if (isHost && isNewTournament) this.#rooms.tournaments.begin(event);
    else if (this.#rooms.tournaments.isOver(event)) refuse("NOT_LIVE", "NOT_LIVE");
    this.#visit = { tournament: event, page };
    return { serverTime: Date.now() };
  }

  #visited() {
    // One limit for all team requests of a socket together, counted even if no tournament was
    // entered.
    this.#platform.attempts.expectOf(this.#socket, "teams", { most: 50, within: 10_000 });
    return this.#visit ?? refuse("Join the event first.", "NOT_JOINED");
  }

  async #enterTeam(payload: unknown) {
    const { teamId, token, isBack } = expectValid(tournament.requests.joinTeamInTournament.payload, payload);
    const { tournament: event, page } = this.#visited();
    const team = this.#platform.teamsOf(event).find(({ eventNumber }) => eventNumber === teamId);
    if (!team) refuse("This team is not in the tournament any more.", "NO_TEAM");
    // A page that is merely coming back can't open a team's room that has closed.
    if (this.#rooms.tournaments.isOver(event) || (isBack && !this.#rooms.isOpen(teamId)))
      refuse("NOT_LIVE", "NOT_LIVE");
    await this.#takePlace(team, { ...page, roomId: teamId, password: null, token });
    // Only after the place is taken, so somebody whom the team refuses stays in the lobby.
    await this.#socket.leave(lobbyOf(this.#roomId));
    return null;
  }

  async #showTeams() {
    const { tournament: event } = this.#visited();
    await this.#socket.join(lobbyOf(this.#roomId));
    return this.#rooms.tournaments.teamsInfo(event);
  }

  async #endTournament() {
    const { tournament: event, page } = this.#visited();
    const user = await this.#platform.userOfToken(page.token ?? ""); // they may have been signed out
    // Compares with the creator's account, so being recognised as a host isn't enough.
    if (!user || user.id !== event.userId)
      refuse("Only the person who created the tournament can end it.", "NOT_ALLOWED");
    this.#rooms.tournaments.end(event, this.#socket);
    return null;
  }

  #leaveTeam() {
    const { tournament: event } = this.#visited();
    // `#visit` stays, so the page can enter another team without registering for the tournament
    // again.
    this.#leavePlace();
    return shownTo(null, event);
  }
}

/** Refuses a page that slept until its host had another event: it would come into that one. */
function expectSame(event: EventRecord, { eventId }: Pick<JoiningPage, "eventId">) {
  // A page that sends null for `eventId` passes, as there is nothing to compare.
  if (eventId !== null && eventId !== event.eventId) refuse("NOT_LIVE", "NOT_LIVE");
}
