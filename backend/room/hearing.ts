import { isStudioParty } from "../../protocol/party-kinds.ts";
import { hearing, type RoomSound } from "../../protocol/room/hearing.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { Listeners } from "../listeners.ts";
import type { Groups } from "./groups.ts";
import { broadcaster, hosts, type Member, others } from "./member.ts";
import type { Room } from "./room.ts";
import { restored, type Rights, type Topic } from "./topic.ts";

/** Who hears whom. */
export class Hearing implements Topic {
  /** Somebody may hear somebody else than before. */
  readonly changed = new Listeners();
  readonly #room: Room;
  readonly #groups: Groups;
  #state = {
    micPeerId: null as string | null,
    isListenAll: false,
    isHostOnlyListenAll: false,
    onAir: [] as string[],
  };
  /** Who told last who is on air. */
  #programmeMaker: Member | null = null;

  constructor(room: Room, groups: Groups) {
    this.#room = room;
    this.#groups = groups;
    groups.moved.add(() => this.changed.call());
    room.roleChanged.add(() => this.changed.call());
    room.gone.add((member) => {
      if (this.#state.micPeerId === member.id) this.#passMic(null);
    });
    room.connectionLost.add((member) => {
      if (member === this.#programmeMaker) this.#setOnAir(member, []); // their page tells it again
    });
  }

  readonly rights = {
    passMicToPeer: hosts,
    removeMicFromPeer: hosts,
    setListenAllStatus: hosts,
    setHostOnlyListenAllStatus: hosts,
    startBrodcastAudio: hosts,
    stopBroadcastAudio: hosts,
    setOnAir: broadcaster,
  } satisfies Rights<typeof hearing.requests>;

  readonly requests = {
    passMicToPeer: (_me, { peerId }) => this.#passMic(this.#room.person(peerId).id),
    removeMicFromPeer: (_me, { peerId }) => {
      if (this.#state.micPeerId === peerId) this.#passMic(null);
    },
    setListenAllStatus: (me, { status }) => {
      this.#state.isListenAll = status;
      this.changed.call();
      this.#room.tellThose(others(me), "listenAllStatusChanged", { status });
    },
    setHostOnlyListenAllStatus: (me, { status }) => {
      this.#state.isHostOnlyListenAll = status;
      this.changed.call();
      this.#room.tellThose(others(me), "hostOnlyListenAllStatusChanged", { status });
    },
    startBrodcastAudio: (me) => this.#setBroadcast(me, true),
    stopBroadcastAudio: (me) => this.#setBroadcast(me, false),
    setOnAir: (me, { peerIds }) => this.#setOnAir(me, peerIds),
  } satisfies Handlers<typeof hearing.requests, Member>;

  /** `hears(listener.record, speaker.record, hearing.sound)` */
  get sound(): RoomSound {
    const { features, list } = this.#groups;
    const { mode, event } = this.#room;
    return {
      ...this.#state,
      mode,
      isStudioParty: isStudioParty(event),
      lockLobby: features.lockLobby,
      stageId: list.stage?.id ?? null,
    };
  }

  snapshot(): RoomSnapshot {
    return { ...this.#state };
  }

  restore(snapshot: RoomSnapshot) {
    this.#state = { ...restored(this.#state, snapshot), onAir: [] };
  }

  #setOnAir(me: Member, onAir: string[]) {
    this.#programmeMaker = me;
    this.#state.onAir = onAir;
    this.changed.call();
  }

  #passMic(micPeerId: string | null) {
    this.#state.micPeerId = micPeerId;
    this.changed.call();
    this.#room.tellAll("micPeerChanged", { micPeerId });
  }

  #setBroadcast(me: Member, status: boolean) {
    me.record.isBroadcastMode = status;
    this.changed.call();
    this.#room.tellOthers(me, "peerBroadcastModeChanged", { peerId: me.id, status });
  }
}
