import { hash } from "node:crypto";
import type { Server } from "socket.io";
import * as v from "valibot";
import { demoEventNumber } from "../../protocol/demo-event.ts";
import type { EventRecord } from "../../protocol/event-record.ts";
import type { Acknowledgement } from "../../protocol/room/message.ts";
import { connectionQuery, session } from "../../protocol/room/session.ts";
import { callerAddress } from "../attempts.ts";
import { expectPasscode } from "../events/event-rights.ts";
import { Refusal } from "../refusal.ts";
import { recognise, seat } from "./entrance.ts";
import type { Member } from "./member.ts";
import { Caller } from "../turns.ts";
import type { RoomPlatform, RunningEvents } from "./platform.ts";
import { expectValid, refusalOf, refuse } from "./refuse.ts";
import type { roomTimes } from "./room.ts";
import { RunningEvent } from "./running-event.ts";

const minute = 60_000;
/** A hall of 3,000 comes in at once. Who has an account isn't held up by neighbours. */
const mostNewcomers = { person: 300, network: 6000, within: minute };
const mostOpened = { person: 30, network: 500, within: minute };
/** A page has one place. */
const mostPlaces = 3;

/** Lets the pages of running events talk to each other. */
export function serveRooms(io: Server, platform: RoomPlatform, times?: typeof roomTimes) {
  const running = new Map<string, RunningEvent>();

  function open(roomId: string, event: EventRecord) {
    const opened = new RunningEvent(roomId, event, io, platform, times);
    running.set(roomId, opened);
    opened.room.closed.add(() => running.delete(roomId));
    return opened;
  }

  /** The demo meeting has no host: whoever comes opens it. */
  const isOpen = (roomId: string) => running.has(roomId) || roomId === demoEventNumber;

  /** An event's number as it is stored: people write it in small letters and capitals. */
  const numberOf = (roomId: string) => platform.eventByNumber(roomId)?.eventNumber ?? roomId;

  const knownPerson = ({ roomId, peerId }: { roomId: string; peerId: string }) =>
    running.get(numberOf(roomId))?.room.knownPerson(peerId);

  for (const { roomId, state } of platform.store.keptRooms()) {
    const event = platform.eventByNumber(roomId);
    try {
      if (event) open(roomId, event).restore(state);
      else {
        platform.store.forgetRoom(roomId);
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
      platform.attempts.expect(`registrations of ${socket.id}`, { most: 20, within: 10_000 });
      const registration = expectValid(session.requests.REGISTER_PEER.payload, payload);
      const record = platform.eventByNumber(roomId);
      if (!record || numberOf(registration.roomId) !== roomId) refuse("This event does not exist.", "NO_EVENT");
      const former = knownPerson(registration);
      const guest = await recognise(record, registration, platform, former, address);
      if (!socket.connected) refuse("The connection is gone.", "NOT_CONNECTED");
      const mayOpen = guest.isHost || isOpen(roomId);
      if (!mayOpen) refuse("NOT_LIVE", "NOT_LIVE");
      if (!former) {
        if (++newPlaces > mostPlaces) refuse("Please reload the page.", "TOO_MANY");
        platform.attempts.expectFrom(guest, `newcomers to ${roomId}`, mostNewcomers);
      }
      if (!running.has(roomId)) platform.attempts.expectFrom(guest, "opened events", mostOpened);
      const event = running.get(roomId) ?? open(roomId, record);
      const me = seat(event.room, registration, guest);
      if (place && place.me !== me) place.event.room.leave(place.me);
      event.room.connect(me, socket);
      me.token = registration.token;
      place = { event, me };
      return { serverTime: Date.now() };
    }

    async function answer(name: string, payload: unknown): Promise<Acknowledgement> {
      try {
        if (name === "REGISTER_PEER") return { success: true, data: await register(payload) };
        if (name === "getRoomStatus")
          return isOpen(roomId) ? { success: true, data: null } : refuse("NOT_LIVE", "NOT_LIVE");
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
    isRunning: (eventNumber) => running.has(eventNumber),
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
