import * as v from "valibot";
import { DeviceKind, EventKind } from "../enumerations.ts";
import { eventRecord } from "../event-record.ts";
import { personName } from "../person-name.ts";
import { enteredCode, eventNumber, shortText } from "../texts.ts";
import { rtpCapabilities } from "./media.ts";
import { nothing, request, requestUpTo } from "./message.ts";
import { peerRecord, shortId } from "./peer-record.ts";

/** What a page opens its socket with. */
export const connectionQuery = v.object({
  roomId: eventNumber,
  peerId: shortId,
  passcode: v.optional(enteredCode, ""),
  accessCode: v.optional(enteredCode, ""),
  isGameTournament: v.optional(shortText(10)),
});
export type ConnectionQuery = v.InferInput<typeof connectionQuery>;

/** Beside the query, which proxies may write down. */
export const connectionAuth = v.fallback(v.object({ token: v.nullish(shortText(5000)) }), {});
export type ConnectionAuth = v.InferInput<typeof connectionAuth>;

/** Goes along with a call or a file that a page sends from a running event: who it is, guests too. */
export const placeInRoom = v.object({
  /** The room's id. */
  eventId: eventNumber,
  peerId: shortId,
  secret: shortText(100),
});
export interface PlaceInRoom extends v.InferOutput<typeof placeInRoom> {}

/** Who comes in, as their page says it. */
export const newcomer = {
  peerId: shortId,
  peerDisplayName: personName,
  password: v.nullable(enteredCode),
  token: v.nullable(shortText(5000)),
  /** Random, chosen by the page at its start and told to nobody else: who knows it may take the same place again. */
  secret: v.pipe(shortText(100), v.minLength(16)),
  /** Of who was inside and comes back by themselves: by now another event may have the same number. */
  eventId: v.nullish(v.number(), null),
};

export const session = {
  requests: {
    /**
     * Refused with "NOT_LIVE" until the host has started the event, with the code "ENDED" once it is over. `startTime` comes
     * along: the host may have moved it. "NO_EVENT" once the host has deleted it.
     */
    getRoomStatus: request(),
    REGISTER_PEER: requestUpTo({ letters: 10_000 })(
      v.object({
        ...newcomer,
        /** I start the event, if it is mine. Who comes back after a lost connection doesn't. */
        isNewEvent: v.boolean(),
        roomId: eventNumber,
        accessCode: v.nullable(enteredCode),
      }),
      v.object({ serverTime: v.number() }),
    ),
    joinRoom: requestUpTo({ letters: 50_000 })(
      v.object({
        device: v.object({ flag: v.enum(DeviceKind), name: v.optional(shortText(100)) }),
        rtpCapabilities: v.nullable(rtpCapabilities),
        isViewOnly: v.boolean(),
      }),
      v.record(v.string(), v.unknown()), // the snapshot: each topic checks its own part
    ),
    getServerTime: request(nothing, v.number()),
    endMeeting: request(),
    getAttendeeList: requestUpTo({ times: 10 })(
      nothing,
      v.array(
        v.object({
          peerName: v.string(),
          email: v.string(),
          accessCode: v.string(),
          startTime: v.number(),
          endTime: v.nullable(v.number()),
          isHost: v.boolean(),
          isCoHost: v.boolean(),
          isWebinarPresenter: v.boolean(),
        }),
      ),
    ),
  },
  notifications: {
    /** I waited outside a locked lobby, and can join again: now I am told all that is on. */
    letIn: nothing,
    /** I was removed from the room. */
    removePeer: v.object({ message: v.string() }),
    /** The host has ended the event for everyone. */
    meetingEnded: v.object({ message: v.string() }),
    /** The host has saved the event anew: what is different now. */
    eventChanged: v.partial(eventRecord),
  },
  snapshot: {
    event: eventRecord,
    /** How the event runs now: the host may have switched it since it was stored. */
    eventMode: v.enum(EventKind),
    /** As the others are told of me. Who comes back finds the own hand, group and host's marks again. */
    me: peerRecord,
    isHost: v.boolean(),
    isCoHost: v.boolean(),
    isTriviaHost: v.boolean(),
    isTeamHost: v.boolean(),
  },
};
