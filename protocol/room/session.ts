import * as v from "valibot";
import { DeviceKind, EventKind } from "../enumerations.ts";
import { eventRecord } from "../event-record.ts";
import { personName } from "../person-name.ts";
import { enteredCode, eventNumber, shortText } from "../texts.ts";
import { rtpCapabilities } from "./media.ts";
import { nothing, request, requestUpTo } from "./message.ts";
import { peerRecord, shortId } from "./peer-record.ts";

/** The query with which a page opens its socket. */
export const connectionQuery = v.object({
  roomId: eventNumber,
  peerId: shortId,
  passcode: v.optional(enteredCode, ""),
  accessCode: v.optional(enteredCode, ""),
  isGameTournament: v.optional(shortText(10)),
});
export type ConnectionQuery = v.InferInput<typeof connectionQuery>;

/** What stays out of the query, as proxies may write that down. */
export const connectionAuth = v.fallback(v.object({ token: v.nullish(shortText(5000)) }), {});
export type ConnectionAuth = v.InferInput<typeof connectionAuth>;

/** Why people are put out of a room. "ELSEWHERE": they have left this page for another one. */
const putOutReasons = ["REMOVED", "REJECTED", "ELSEWHERE", "SIGNED_OUT", "PARTY_OVER", "FLOODING"] as const;
export type PutOutReason = (typeof putOutReasons)[number];

/** Who sends a call or a file from a running event, for guests, too. */
export const placeInRoom = v.object({
  /** The room's id, which is the event's number. */
  eventId: eventNumber,
  peerId: shortId,
  secret: shortText(100),
});
export interface PlaceInRoom extends v.InferOutput<typeof placeInRoom> {}

/** What a page says of the person who comes in. */
export const newcomer = {
  peerId: shortId,
  peerDisplayName: personName,
  password: v.nullable(enteredCode),
  token: v.nullable(shortText(5000)),
  /** A random text that the page chooses at its start and tells nobody else: whoever knows it gets the place again. */
  secret: v.pipe(shortText(100), v.minLength(16)),
  /** The event in which somebody was before, if they come back by themselves: its number may lead to another now. */
  eventId: v.nullish(v.number(), null),
};

export const session = {
  requests: {
    /**
     * Asks whether I can come in. Refused with "NOT_LIVE" until the host has started the event, with "DESERTED" when
     * everybody has left and it may go on, with "ENDED" once it is over and with "NO_EVENT" once it is deleted.
     * `startTime` and `endTime` come along, as the host may have moved them.
     */
    getRoomStatus: request(),
    REGISTER_PEER: requestUpTo({ letters: 10_000 })(
      v.object({
        ...newcomer,
        /** Whether I start the event, if it is mine. A page that comes back after a lost connection doesn't. */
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
    /** I was let in from a locked lobby, and can join again to learn everything. */
    letIn: nothing,
    /** Tells me that I was removed from the room. */
    removePeer: v.object({ message: v.string(), reason: v.fallback(v.picklist(putOutReasons), "REMOVED") }),
    /** Tells that the host has ended the event for everyone. */
    meetingEnded: v.object({ message: v.string() }),
    /** The host has saved the event again. These fields are different now. */
    eventChanged: v.partial(eventRecord),
  },
  snapshot: {
    event: eventRecord,
    /** How the event runs now, as the host may have switched it since it was stored. */
    eventMode: v.enum(EventKind),
    /** My own record, as others know it. Whoever comes back finds their hand, group and what hosts have set. */
    me: peerRecord,
    isHost: v.boolean(),
    isCoHost: v.boolean(),
    isTriviaHost: v.boolean(),
    isTeamHost: v.boolean(),
    /** Whether I have waited outside a locked lobby until now. */
    wasLetIn: v.boolean(),
  },
};
