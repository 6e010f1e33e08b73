import type { RtpCapabilities } from "mediasoup-client/types";
import { EventKind } from "../../protocol/enumerations.ts";
import { type EventRecord, filmFields, isPaidEvent } from "../../protocol/event-record.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { session } from "../../protocol/room/session.ts";
import { isForOthers, shownToOthers } from "../events/event-rights.ts";
import type { Attendance } from "./attendance.ts";
import { expectFreeDevice } from "./entrance.ts";
import type { Groups } from "./groups.ts";
import { hosts, type Member, onlyHost, outsideToo, panelists, type Right } from "./member.ts";
import { putOutTexts } from "./put-out.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

type EntranceRequest = "getRoomStatus" | "REGISTER_PEER";
type SessionRequests = Omit<typeof session.requests, EntranceRequest>;

/** Joining, ending for everyone, and who was there. */
export class RoomSession implements Topic {
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #attendance: Attendance;
  readonly #snapshotFor: (me: Member) => RoomSnapshot;
  /** People who waited when they were last told about the room. They know nothing of what is going on in it. */
  readonly #waiting = new Set<Member>();
  /** The same people until they are in, also while their page sleeps. */
  readonly #notIn = new WeakSet<Member>();

  constructor(room: Room, groups: Groups, attendance: Attendance, snapshotFor: (me: Member) => RoomSnapshot) {
    this.#room = room;
    this.#groups = groups;
    this.#attendance = attendance;
    this.#snapshotFor = snapshotFor;
    room.eventChanged.add((before) => this.#tellChange(before));
    for (const change of [groups.moved, room.roleChanged]) change.add(() => this.#letIn());
    room.connectionLost.add((member) => this.#waiting.delete(member));
  }

  readonly rights = {
    joinRoom: outsideToo,
    getServerTime: outsideToo,
    endMeeting: hosts,
    getAttendeeList: panelists,
  } satisfies Rights<SessionRequests>;

  readonly isToldOutside = true;

  readonly changesNothing = ["getServerTime", "getAttendeeList"] satisfies (keyof SessionRequests)[];

  readonly requests = {
    joinRoom: async (me, { device, rtpCapabilities, isViewOnly }) => {
      me.record.device = device;
      me.rtpCapabilities = rtpCapabilities as RtpCapabilities | null;
      if (!this.#room.members.has(me.id)) {
        expectFreeDevice(this.#room, me);
        if (isViewOnly && this.#room.mode !== EventKind.WatchParty) refuse(putOutTexts.PARTY_OVER, "LOBBY"); // A meeting has no unseen visitors.
        if (isViewOnly && !this.#groups.mayOnlyWatch(me))
          refuse("The host lets people in one by one. Please wait in the lobby.", "LOBBY");
        me.isViewer = isViewOnly;
      }
      await this.#room.enter(me);
      if (this.#groups.isWaiting(me)) {
        this.#noteWaiting(me);
        return { ...this.#snapshotFor(me) };
      }
      this.#waiting.delete(me);
      this.#attendance.beginStay(me);
      return { ...this.#snapshotFor(me), wasLetIn: this.#notIn.delete(me) };
    },
    getServerTime: () => Date.now(),
    endMeeting: (me) => this.#room.end(me),
    getAttendeeList: (me) => {
      // Co-hosts and presenters get addresses only in a paid webinar. The host's page leaves out presenters by them.
      const isShown = onlyHost(me) || (this.#room.mode === EventKind.Webinar && isPaidEvent(this.#room.event));
      return this.#attendance.list.map((one) => (isShown ? one : { ...one, email: "", accessCode: "" }));
    },
  } satisfies Handlers<SessionRequests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    const { event, mode } = this.#room;
    if (!me) return { eventMode: mode };
    const { record } = me;
    const { isHost, isCoHost, isTriviaHost, isTeamHost } = record;
    return {
      event: isHost ? event : shownToOthers(event, me.identity.provedEmail, !this.#groups.isWaiting(me)),
      eventMode: mode,
      me: record,
      isHost,
      isCoHost,
      isTriviaHost,
      isTeamHost,
    };
  }

  #noteWaiting(member: Member) {
    this.#waiting.add(member);
    this.#notIn.add(member);
  }

  /** Tells people's pages that they are in. Each then asks for the room, and a thousand of them take turns. */
  #letIn() {
    const members = [...this.#room.members.values()];
    const letIn = members.filter((member) => !this.#groups.isWaiting(member) && this.#waiting.delete(member));
    for (const member of members) if (this.#groups.isWaiting(member)) this.#noteWaiting(member);
    this.#room.followAsleep();
    for (const member of letIn) if (member.socket) this.#attendance.beginStay(member); // sleepers begin when they wake
    this.#room.tellAtOnce(letIn, [["letIn"]]);
  }

  /** Tells people that the event was changed. Changes of its film are told by `WatchParty`. */
  #tellChange(before: EventRecord) {
    const changes = Object.entries(this.#room.event).filter(
      ([name, value]) =>
        !filmFields.some((field) => field === name) &&
        JSON.stringify(value) !== JSON.stringify(before[name as keyof EventRecord]),
    );
    const tell = (readers: Right, fields: typeof changes) => {
      if (fields.length) this.#room.tellEverybody(readers, "eventChanged", Object.fromEntries(fields));
    };
    tell(onlyHost, changes);
    for (const isInside of [true, false])
      tell(
        (member) => !onlyHost(member) && isInside !== this.#groups.isWaiting(member),
        changes.filter(([name]) => isForOthers(name, isInside)),
      );
  }

  restore({ eventMode }: RoomSnapshot) {
    if (eventMode) this.#room.mode = eventMode;
  }
}
