import { hash } from "node:crypto";
import type { Server } from "socket.io";
import * as v from "valibot";
import { demoEventNumber } from "../../protocol/demo-event.ts";
import { isOn } from "../../protocol/enumerations.ts";
import { type EventRecord, isTeamEvent, isTournament } from "../../protocol/event-record.ts";
import { mostTeams } from "../../protocol/rest/tournament-calls.ts";
import type { Acknowledgement } from "../../protocol/room/message.ts";
import { connectionQuery, session } from "../../protocol/room/session.ts";
import { tournament } from "../../protocol/room/tournament.ts";
import { callerAddress } from "../attempts.ts";
import { expectPasscode, withoutAddresses } from "../events/event-rights.ts";
import { Refusal } from "../refusal.ts";
import { recognise, type Registration, seat } from "./entrance.ts";
import type { Member } from "./member.ts";
import { Caller } from "../turns.ts";
import type { RoomPlatform, RunningEvents } from "./platform.ts";
import { expectValid, refusalOf, refuse } from "./refuse.ts";
import type { roomTimes } from "./room.ts";
import { RunningEvent } from "./running-event.ts";
import { lobbyOf, Tournaments } from "./tournaments.ts";

const minute = 60_000;
/** A hall of 3,000 comes in at once. Who has an account isn't held up by neighbours. */
const mostNewcomers = { person: 300, network: 6000, within: minute };
const mostOpened = { person: 30, network: 500, within: minute };
/** A page has one place. */
const mostPlaces = 3;

/** Lets the pages of running events talk to each other. */
export function serveRooms(io: Server, platform: RoomPlatform, times?: typeof roomTimes) {
  const running = new Map<string, RunningEvent>();
  const tournaments = new Tournaments(io, platform, running);

  function open(roomId: string, event: EventRecord) {
    const opened = new RunningEvent(roomId, event, io, platform, times);
    running.set(roomId, opened);
    opened.room.closed.add(() => running.delete(roomId));
    tournaments.tellOf(opened);
    return opened;
  }

  /** The demo meeting has no host: whoever comes opens it. A tournament is open as soon as it is planned. */
  const isOpen = (roomId: string) => running.has(roomId) || roomId === demoEventNumber || !!tournamentOf(roomId);

  /** An event's number as it is stored: people write it in small letters and capitals. */
  const numberOf = (roomId: string) => platform.eventByNumber(roomId)?.eventNumber ?? roomId;

  const tournamentOf = (roomId: string) => {
    const event = platform.eventByNumber(roomId);
    return event && isTournament(event) ? event : null;
  };

  /** Where an event takes place: a tournament does in the rooms of its teams. */
  const roomsOf = (roomId: string) => {
    const own = running.get(numberOf(roomId));
    const tournament = own ? null : tournamentOf(roomId);
    return own ? [own] : tournament ? tournaments.roomsOf(tournament) : [];
  };

  const knownPerson = ({ roomId, peerId }: { roomId: string; peerId: string }) => {
    for (const { room } of roomsOf(roomId)) {
      const known = room.knownPerson(peerId);
      if (known) return known;
    }
    return undefined;
  };

  for (const { roomId, state } of platform.roomStore.keptRooms()) {
    const event = platform.eventByNumber(roomId);
    try {
      if (event) open(roomId, event).restore(state);
      else {
        platform.roomStore.forgetRoom(roomId);
        platform.forgetChatFiles(roomId);
      }
    } catch (error) {
      console.warn(`room: event ${roomId} could not go on`, error);
      running.get(roomId)?.room.close();
    }
  }

  io.use((socket, next) => {
    const query = v.safeParse(connectionQuery, socket.handshake.query);
    const event = query.success && platform.eventByNumber(query.output.roomId);
    if (!query.success || !event) {
      next(new Error("This event does not exist."));
      return;
    }
    const { passcode, accessCode } = query.output;
    try {
      // Without one the door opens as far as the registration, where the host needs none.
      const isRegistered = accessCode !== "" && platform.attendeeByAccessCode(event.eventNumber ?? "", accessCode);
      if (passcode && !isRegistered && !knownPerson(query.output))
        expectPasscode(platform.attempts, event, passcode, { userId: null, address: callerAddress(socket.request) });
      next();
    } catch (error) {
      next(error as Error);
    }
  });

  io.on("connection", (socket) => {
    const roomId = numberOf(v.parse(connectionQuery, socket.handshake.query).roomId);
    const address = callerAddress(socket.request);
    const caller = new Caller(socket, `room ${roomId}`, `network ${address}`);
    let newPlaces = 0;
    let place: { event: RunningEvent; me: Member } | undefined;

    async function register(payload: unknown) {
      const registration = expectValid(session.requests.REGISTER_PEER.payload, payload);
      const event = platform.eventByNumber(roomId);
      // A tournament is no room, and nobody comes into a team's by its own number.
      if (!event || isOn(event.isTournamentMode) || numberOf(registration.roomId) !== roomId)
        refuse("This event does not exist.", "NO_EVENT");
      return takePlace(event, registration);
    }

    async function takePlace(record: EventRecord, registration: Registration) {
      platform.attempts.expect(`registrations of ${socket.id}`, { most: 20, within: 10_000 });
      const { eventNumber: number = "" } = record;
      const former = running.get(number)?.room.knownPerson(registration.peerId);
      const guest = await recognise(record, registration, platform, former, address);
      if (!socket.connected) refuse("The connection is gone.", "NOT_CONNECTED");
      const mayOpen = guest.isHost || guest.invitedAs.isPlayer || isOpen(number);
      if (!mayOpen) refuse("NOT_LIVE", "NOT_LIVE");
      if (!former) {
        if (++newPlaces > (isTeamEvent(record) ? mostTeams : mostPlaces)) refuse("Please reload the page.", "TOO_MANY");
        platform.attempts.expectFrom(guest, `newcomers to ${number}`, mostNewcomers);
      }
      if (!running.has(number)) platform.attempts.expectFrom(guest, "opened events", mostOpened);
      const event = running.get(number) ?? open(number, record);
      const me = seat(event.room, registration, guest);
      if (place && place.me !== me) place.event.room.leave(place.me);
      event.room.connect(me, socket);
      me.token = registration.token;
      place = { event, me };
      return { serverTime: Date.now() };
    }

    /** Of who is in a tournament: with it they enter its teams. */
    let visit: { tournament: EventRecord; registration: Registration } | undefined;
    const visited = () => {
      platform.attempts.expect(`teams for ${socket.id}`, { most: 50, within: 10_000 });
      return visit ?? refuse("Join the event first.", "NOT_JOINED");
    };

    async function enterTournament(payload: unknown) {
      const { GAME_REGISTER_PEER } = tournament.requests;
      const { tournamentId, isNewTournament, ...newcomer } = expectValid(GAME_REGISTER_PEER.payload, payload);
      const event = tournamentOf(roomId);
      if (!event || numberOf(tournamentId) !== roomId) refuse("This tournament does not exist.", "NO_EVENT");
      const registration = { ...newcomer, roomId, isNewEvent: isNewTournament, accessCode: null };
      await recognise(event, registration, platform, knownPerson(registration), address);
      visit = { tournament: event, registration };
      return { serverTime: Date.now() };
    }

    async function enterTeam(payload: unknown) {
      const { teamId, token } = expectValid(tournament.requests.joinTeamInTournament.payload, payload);
      const { tournament: event, registration } = visited();
      const team = platform.teamsOf(event).find(({ eventNumber }) => eventNumber === teamId);
      if (!team) refuse("This team is not in the tournament any more.", "NO_TEAM");
      await takePlace(team, { ...registration, roomId: teamId, password: null, token });
      await socket.leave(lobbyOf(roomId));
      return null;
    }

    async function showTeams() {
      const { tournament: event } = visited();
      await socket.join(lobbyOf(roomId));
      return tournaments.teamsInfo(event);
    }

    function leaveTeam() {
      const { tournament: event } = visited();
      place?.event.room.leave(place.me);
      place = undefined;
      return withoutAddresses(event, "");
    }

    /** What is answered to those who have no place in a room. */
    const atTheDoor: Partial<Record<string, (payload: unknown) => unknown>> = {
      REGISTER_PEER: register,
      getRoomStatus: () => (isOpen(roomId) ? null : refuse("NOT_LIVE", "NOT_LIVE")),
      GAME_REGISTER_PEER: enterTournament,
      joinTeamInTournament: enterTeam,
      getTeamsInfo: showTeams,
      leaveTheater: leaveTeam,
    };

    async function answer(name: string, payload: unknown): Promise<Acknowledgement> {
      try {
        const greet = Object.hasOwn(atTheDoor, name) ? atTheDoor[name] : undefined;
        if (greet) return { success: true, data: await greet(payload) };
        if (place?.me.socket !== socket) refuse("Join the event first.", "NOT_JOINED");
        return await place.event.answer(place.me, name, payload);
      } catch (error) {
        return refusalOf(error, name);
      }
    }

    socket.onAny((name: string, ...sent: unknown[]) => {
      const acknowledge = typeof sent.at(-1) === "function" ? (sent.pop() as (answer: Acknowledgement) => void) : null;
      platform.turns.take(caller, () => {
        answer(name, sent[0])
          .then((reply) => acknowledge?.(reply))
          // An answer that can't be sent costs this answer alone.
          .catch((error: unknown) => acknowledge?.(refusalOf(error, name)));
      });
    });

    socket.on("disconnect", (reason) => {
      if (place?.me.socket !== socket || reason === "server shutting down") return;
      if (reason === "client namespace disconnect") place.event.room.leave(place.me);
      else place.event.room.loseConnection(place.me);
    });
  });

  const runningEvents: RunningEvents = {
    isRunning: (eventNumber) => roomsOf(eventNumber).length > 0,
    end: (eventNumber) => running.get(eventNumber)?.room.end(),
    isAllowed: (eventNumber, userId, right) => {
      const people = running.get(numberOf(eventNumber))?.room.people ?? [];
      return people.some((person) => person.identity.userId === userId && right(person));
    },
    personOf: ({ eventId, peerId, secret }) => {
      const room = running.get(numberOf(eventId))?.room;
      const person = room?.members.get(peerId);
      if (!room || person?.identity.secretHash !== hash("sha256", secret))
        throw new Refusal("Join the event first", 403, { code: "NOT_JOINED" });
      return { room, person };
    },
  };
  return {
    ...runningEvents,
    /** One of a user's sessions has ended, or all: who came in by it goes out. */
    signOut: async (userId: number) => {
      for (const { room } of running.values())
        for (const member of room.knownPeople)
          if (member.identity.userId === userId && !(await platform.userOfToken(member.token ?? "")))
            room.sendAway(member, "You were signed out.");
    },
    /** Running events go on when the back end is started again. */
    suspend: () => {
      for (const event of running.values()) event.suspend();
    },
  };
}
