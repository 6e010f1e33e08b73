import { hasSoundSwitch, type SoundSwitch } from "../../protocol/event-kinds.ts";
import { isStudioParty } from "../../protocol/party-kinds.ts";
import { hearing, type RoomSound } from "../../protocol/room/hearing.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { Listeners } from "../listeners.ts";
import type { Groups } from "./groups.ts";
import { broadcaster, hosts, type Member, others, triviaHost } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import { restored, type Rights, type Topic } from "./topic.ts";

/** Who hears whom. */
export class Hearing implements Topic {
  /** Called when somebody may hear somebody else than before. */
  readonly changed = new Listeners();
  readonly #room: Room;
  readonly #groups: Groups;
  #state = {
    micPeerId: null as string | null,
    isListenAll: false,
    isHostOnlyListenAll: false,
    onAir: [] as string[],
  };
  /** The group in which somebody was when they began to speak to all groups. */
  readonly #announcedFrom = new Map<string, string | null>();
  /** Whose page told last who is on air. */
  #programmeMaker: Member | null = null;

  constructor(room: Room, groups: Groups) {
    this.#room = room;
    this.#groups = groups;
    groups.moved.add(() => {
      this.#followSpeakers();
      this.changed.call();
    });
    room.roleChanged.add(() => this.changed.call());
    room.kindChanged.add(() => this.#endSwitches());
    room.eventChanged.add(() => this.changed.call()); // a party may have no broadcaster any more
    room.gone.add((member) => {
      if (this.#state.micPeerId === member.id) this.#passMic(null);
    });
    room.connectionLost.add((member) => {
      if (member === this.#programmeMaker) this.#setOnAir(member, []); // their page tells it again when it is back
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
    passMicToPeer: (_me, { peerId }) => {
      this.#expectSwitch("passedMic");
      this.#passMic(this.#room.person(peerId).id);
    },
    removeMicFromPeer: (_me, { peerId }) => {
      if (this.#state.micPeerId === peerId) this.#passMic(null);
    },
    setListenAllStatus: (me, { status }) => {
      if (status) this.#expectSwitch("listenAll");
      if (status !== this.#state.isListenAll) this.#setListenAll(status, me);
    },
    setHostOnlyListenAllStatus: (me, { status }) => {
      if (status) this.#expectSwitch("hostsListenAll");
      this.#setHostsListenAll(status, me);
    },
    startBrodcastAudio: (me) => {
      this.#expectSwitch("announcement");
      this.#setBroadcast(me, true);
    },
    stopBroadcastAudio: (me) => this.#setBroadcast(me, false),
    setOnAir: (me, { peerIds }) => this.#setOnAir(me, peerIds),
  } satisfies Handlers<typeof hearing.requests, Member>;

  /** The room's part in `hears(listener.record, speaker.record, hearing.sound)`. */
  get sound(): RoomSound {
    const { features, list } = this.#groups;
    const { mode, event } = this.#room;
    return {
      ...this.#state,
      mode,
      isStudioParty: isStudioParty(event),
      lockLobby: features.lockLobby,
      isBreakoutRoomEnabled: features.isBreakoutRoomEnabled,
      stageId: list.stage?.id ?? null,
    };
  }

  snapshot(): RoomSnapshot {
    return { ...this.#state };
  }

  restore(snapshot: RoomSnapshot) {
    this.#state = { ...restored(this.#state, snapshot), onAir: [] };
    for (const { record } of this.#room.knownPeople)
      if (record.isBroadcastMode) this.#announcedFrom.set(record.id, record.iGroupId);
  }

  /** Ends listening to other groups once nobody is left who could switch it off. Who has the microphone keeps it. */
  endListening() {
    this.endListenAll();
    if (this.#state.isHostOnlyListenAll) this.#setHostsListenAll(false);
  }

  endListenAll() {
    if (this.#state.isListenAll) this.#setListenAll(false);
  }

  /** Refuses to switch on what this kind of event doesn't have: another host may just have changed it. */
  #expectSwitch(name: SoundSwitch) {
    if (!hasSoundSwitch(this.#room.mode, name)) refuse("This isn't possible in this kind of event.", "NOT_AVAILABLE");
  }

  #setOnAir(me: Member, onAir: string[]) {
    this.#programmeMaker = me;
    this.#state.onAir = onAir;
    this.changed.call();
  }

  /** Ends switches that this kind of event doesn't have, or they would hold again when it changes back. */
  #endSwitches() {
    const { isListenAll, isHostOnlyListenAll, micPeerId } = this.#state;
    const isGone = (name: SoundSwitch) => !hasSoundSwitch(this.#room.mode, name);
    if (isListenAll && isGone("listenAll")) this.#setListenAll(false);
    if (isHostOnlyListenAll && isGone("hostsListenAll")) this.#setHostsListenAll(false);
    if (micPeerId && isGone("passedMic")) this.#passMic(null);
    if (!isGone("announcement")) return;
    for (const person of this.#room.knownPeople) if (person.record.isBroadcastMode) this.announce(person, false);
  }

  /** Ends the announcements of hosts who walk into a group to help there, or come onto the stage. */
  #followSpeakers() {
    for (const [id, groupId] of this.#announcedFrom) {
      const speaker = this.#room.knownPerson(id);
      const isOn = speaker?.record.isBroadcastMode;
      if (isOn && (speaker.record.iGroupId === groupId || (this.#room.game && triviaHost(speaker)))) continue;
      this.#announcedFrom.delete(id);
      if (isOn) this.announce(speaker, false);
    }
    const { micPeerId } = this.#state;
    if (micPeerId && this.#groups.list.of(micPeerId)?.isPanelGroup) this.#passMic(null, { isOnStage: true });
  }

  #setListenAll(status: boolean, me?: Member) {
    this.#state.isListenAll = status;
    this.changed.call();
    this.#room.tellThose(others(me), "listenAllStatusChanged", { status });
  }

  #setHostsListenAll(status: boolean, me?: Member) {
    this.#state.isHostOnlyListenAll = status;
    this.changed.call();
    this.#room.tellThose(others(me), "hostOnlyListenAllStatusChanged", { status });
  }

  #passMic(micPeerId: string | null, why = {}) {
    this.#state.micPeerId = micPeerId;
    this.changed.call();
    this.#room.tellAll("micPeerChanged", { micPeerId, ...why });
  }

  /** Begins or ends somebody's announcement for them, and tells their page. */
  announce(person: Member, status: boolean) {
    if (person.record.isBroadcastMode === status) return;
    this.#setBroadcast(person, status);
    this.#room.tell(person, "peerBroadcastModeChanged", { peerId: person.id, status });
  }

  #setBroadcast(me: Member, status: boolean) {
    me.record.isBroadcastMode = status;
    if (status) this.#announcedFrom.set(me.id, me.record.iGroupId);
    this.changed.call();
    this.#room.tellOthers(me, "peerBroadcastModeChanged", { peerId: me.id, status });
  }
}
