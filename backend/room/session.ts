import type { RtpCapabilities } from "mediasoup-client/types";
import { EventKind } from "../../protocol/enumerations.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { session } from "../../protocol/room/session.ts";
import { withoutAddresses } from "../events/event-rights.ts";
import type { Attendance } from "./attendance.ts";
import { panelists } from "./audience.ts";
import { expectFreeDevice } from "./entrance.ts";
import { hosts, type Member } from "./member.ts";
import type { Room } from "./room.ts";
import type { Reserved, Topic } from "./topic.ts";

type EntranceRequest = "getRoomStatus" | "REGISTER_PEER";
type SessionRequests = Omit<typeof session.requests, EntranceRequest>;

/** Joining, ending for everyone, and who was there. */
export class Session implements Topic {
  readonly #room: Room;
  readonly #attendance: Attendance;
  readonly #snapshotFor: (me: Member) => RoomSnapshot;

  constructor(room: Room, attendance: Attendance, snapshotFor: (me: Member) => RoomSnapshot) {
    this.#room = room;
    this.#attendance = attendance;
    this.#snapshotFor = snapshotFor;
  }

  readonly reserved = { endMeeting: hosts, getAttendeeList: panelists } satisfies Reserved<SessionRequests>;

  readonly changesNothing = ["getServerTime", "getAttendeeList"] satisfies (keyof SessionRequests)[];

  readonly requests = {
    joinRoom: async (me, { device, rtpCapabilities, isViewOnly }) => {
      me.record.device = device;
      me.rtpCapabilities = rtpCapabilities as RtpCapabilities | null;
      if (!this.#room.members.has(me.id)) {
        expectFreeDevice(this.#room, me);
        me.isViewer = isViewOnly && this.#room.mode === EventKind.WatchParty; // nobody is in a meeting unseen
      }
      await this.#room.enter(me);
      return { ...this.#snapshotFor(me) };
    },
    getServerTime: () => Date.now(),
    endMeeting: (me) => this.#room.end(me),
    getAttendeeList: () => this.#attendance.list,
  } satisfies Handlers<SessionRequests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    const { event, mode } = this.#room;
    if (!me) return { eventMode: mode };
    const { record } = me;
    const { isHost, isCoHost, isTriviaHost, isTeamHost } = record;
    return {
      event: record.isHost ? event : withoutAddresses(event, me.identity.email),
      eventMode: mode,
      me: record,
      isHost,
      isCoHost,
      isTriviaHost,
      isTeamHost,
    };
  }

  restore({ eventMode }: RoomSnapshot) {
    if (eventMode) this.#room.mode = eventMode;
  }
}
