import { isOn } from "../../protocol/enumerations.ts";
import { floor } from "../../protocol/room/floor.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { expectTakesPart, hosts, type Member, others, outsideToo } from "./member.ts";
import type { Producers } from "./producers.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import { restored, type Rights, type Topic } from "./topic.ts";

/** What a host can take from a person: the mark on the record, and the words of both sides. */
const restrictions = {
  mute: { flag: "isMutedByHost", on: "mutePeer", off: "allowToUnmutePeer", told: "peerMutedByHostModeChanged" },
  video: {
    flag: "isVideoDisabledByHost",
    on: "disablePeerVideo",
    off: "allowToEnablePeerVideo",
    told: "peerVideoDisabledByHostModeChanged",
  },
  chat: {
    flag: "isChatBannedByHost",
    on: "banPeerFromChat",
    off: "unbanPeerFromChat",
    told: "peerChatBannedByHostModeChanged",
  },
} as const;
type Restriction = keyof typeof restrictions;

/** What a host can take from all at once. */
const restrictionsOfAll = {
  mute: { state: "isMutedAll", on: "muteAll", off: "allowToUnmuteAll" },
  video: { state: "isAllVideoDisabled", on: "disableAllVideo", off: "allowToEnableAllVideo" },
} as const;

/** Who may speak, show themselves and write to all. */
export class Floor implements Topic {
  readonly #room: Room;
  readonly #producers: Producers;
  #state = {
    isMutedAll: false,
    isAllVideoDisabled: false,
  };

  constructor(room: Room, producers: Producers) {
    this.#room = room;
    this.#producers = producers;
    this.#state.isMutedAll = isOn(room.event.muteAll);
    this.#state.isAllVideoDisabled = isOn(room.event.disableAllVideo);
    room.arrived.add((member, isNew) => {
      if (!isNew || hosts(member)) return;
      const { record } = member;
      record.isMutedByHost ||= this.#state.isMutedAll;
      record.isVideoDisabledByHost ||= this.#state.isAllVideoDisabled;
    });
  }

  readonly rights = {
    muteAllPeers: hosts,
    allowToUnmuteAll: hosts,
    disableAllVideo: hosts,
    allowToEnableAllVideo: hosts,
    mutePeer: hosts,
    allowToUnmutePeer: hosts,
    disablePeerVideo: hosts,
    allowToEnablePeerVideo: hosts,
    banPeerFromChat: hosts,
    unbanPeerFromChat: hosts,
    setMutedByHostMode: outsideToo,
    setVideoDisabledByHostMode: outsideToo,
  } satisfies Rights<typeof floor.requests>;

  readonly requests = {
    muteAllPeers: (me) => this.#restrictAll(me, "mute", true),
    allowToUnmuteAll: (me) => this.#restrictAll(me, "mute", false),
    disableAllVideo: (me) => this.#restrictAll(me, "video", true),
    allowToEnableAllVideo: (me) => this.#restrictAll(me, "video", false),
    mutePeer: (_me, { peerId }) => this.#restrictOne(peerId, "mute", true),
    allowToUnmutePeer: (_me, { peerId }) => this.#restrictOne(peerId, "mute", false),
    disablePeerVideo: (_me, { peerId }) => this.#restrictOne(peerId, "video", true),
    allowToEnablePeerVideo: (_me, { peerId }) => this.#restrictOne(peerId, "video", false),
    banPeerFromChat: (_me, { peerId }) => this.#restrictOne(peerId, "chat", true),
    unbanPeerFromChat: (_me, { peerId }) => this.#restrictOne(peerId, "chat", false),
    setMutedByHostMode: (me, { mode }) => this.#restrictMyself(me, "mute", mode),
    setVideoDisabledByHostMode: (me, { mode }) => this.#restrictMyself(me, "video", mode),
  } satisfies Handlers<typeof floor.requests, Member>;

  snapshot(): RoomSnapshot {
    return { ...this.#state };
  }

  restore(snapshot: RoomSnapshot) {
    this.#state = restored(this.#state, snapshot);
  }

  #restrictAll(me: Member, restriction: keyof typeof restrictionsOfAll, mode: boolean) {
    const { state, on, off } = restrictionsOfAll[restriction];
    this.#state[state] = mode;
    for (const member of this.#room.knownPeople) {
      if (mode && hosts(member)) continue;
      if (member.record[restrictions[restriction].flag] !== mode) this.#restrict(member, restriction, mode);
    }
    this.#room.tellThose(others(me), mode ? on : off);
  }

  #restrictOne(peerId: string, restriction: Restriction, mode: boolean) {
    const person = this.#room.guest(peerId);
    person.markedAt = Date.now();
    // Often one device alone echoes, but who is banned would write on from the other.
    for (const page of restriction === "chat" ? this.#room.pagesOf(person) : [person]) {
      this.#restrict(page, restriction, mode);
      this.#tellRestriction(page, restriction, mode);
    }
  }

  #restrict(member: Member, restriction: Restriction, mode: boolean) {
    const { on, off } = restrictions[restriction];
    this.#mark(member, restriction, mode);
    if (!member.isViewer) this.#room.tell(member, mode ? on : off);
  }

  /** Who is shown as muted isn't heard. */
  #mark(member: Member, restriction: Restriction, mode: boolean) {
    member.record[restrictions[restriction].flag] = mode;
    if (mode && restriction === "mute") this.#producers.silence(member);
    if (mode && restriction === "video") this.#producers.hide(member);
  }

  /** A page that joins with everyone muted says so of itself. Only a host takes it back. */
  #restrictMyself(me: Member, restriction: Restriction, mode: boolean) {
    expectTakesPart(me);
    if (!mode) refuse("Only the host can do this.", "NOT_ALLOWED");
    if (me.record[restrictions[restriction].flag]) return;
    this.#mark(me, restriction, true);
    this.#tellRestriction(me, restriction, true);
  }

  #tellRestriction(member: Member, restriction: Restriction, mode: boolean) {
    this.#room.tellOthers(member, restrictions[restriction].told, { peerID: member.id, mode, name: member.name });
  }
}
