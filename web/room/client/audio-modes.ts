import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { EventKind } from "../../../protocol/enumerations.ts";
import { isStudioParty } from "../../../protocol/party-kinds.ts";
import { hears, isMeantFor, type RoomSound, sitsInAudience, type Voice } from "../../../protocol/room/hearing.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { GroupList } from "./group-list.ts";
import { Microphone } from "./microphone.ts";
import { Peers } from "./peers.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";
import { View } from "./view.ts";

/**
 * Kept apart from the service so that a fresh instance holds just the starting values, which a
 * reset can copy over the current ones.
 */
class AudioModesFields {
  /** Whether everyone hears every group, or only the host does. */
  Event_isListenAll = false;
  Event_isHostOnlyListenAll = false;
  /** The person who holds the passed microphone. */
  Event_micPeerId: string | null = null;
}

/** Who hears whom across the groups. */
@Service()
export class AudioModes extends AudioModesFields implements Topic {
  readonly #session = inject(RoomSession);
  readonly #view = inject(View);
  readonly #peers = inject(Peers);
  readonly #groups = inject(GroupList);
  readonly #microphone = inject(Microphone);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);

  /** Emits when everybody hears everybody, or no longer. */
  readonly listenAllChanged = new Subject<boolean>();
  /** Whether hearing all groups begins a moment later, so that people can finish their sentences. */
  delaysListenAll = () => false;
  /** Whether I have sat in a conference's audience, where nobody heard me, and nobody does yet. */
  #isUnheard = false;

  constructor() {
    super();
    this.#groups.updated.subscribe(() => this.#tellIfHeard());
  }

  readonly notifications = {
    micPeerChanged: ({ micPeerId, isOnStage }) => {
      const me = this.#session.ME_me?.id;
      const former = this.Event_micPeerId;
      this.Event_micPeerId = micPeerId;
      if (!me || former === micPeerId || (me !== former && me !== micPeerId)) return;
      const text =
        me === micPeerId ? "The host has passed you a mic, you can speak now!" : "The host has taken the mic back.";
      // Only the message depends on the stage; the view is told in both cases.
      if (!isOnStage) this.#toast.toast(text, ToastKind.Info, 5000);
      this.#view.hearersChanged.next();
    },
    listenAllStatusChanged: ({ status }) => {
      this.#listenAll(status);
      // The mode has already changed here, so a running trivia skips just the messages.
      if (this.#session.isTriviaRunning) return; // it changes with every answer
      if (status)
        this.#toast.toast("Listen All mode is enabled.", ToastKind.Warning, 5000); // a warning, as others hear my group
      else this.#toast.toast("Listen All mode is disabled.");
    },
    hostOnlyListenAllStatusChanged: ({ status }) => this.#hostOnlyListenAll(status),
    peerBroadcastModeChanged: ({ peerId, status }) => {
      const peer = this.#peers.peerOf(peerId);
      if (peer) peer.isBroadcastMode = status;
      if (peerId !== this.#session.ME_me?.id) return;
      // For me this also sets the session's own record and tells the view; for others the flag on
      // their peer record is all that changes.
      this.#broadcast(status);
      if (!status && !this.#session.isTriviaRunning)
        this.#toast.toast("Your announcement has ended.", ToastKind.Info, 5000);
    },
  } satisfies NotificationHandlers;

  /**
   * A value that the snapshot leaves out falls back to off or to nobody, so nothing from before it
   * remains.
   */
  applySnapshot({ isListenAll = false, isHostOnlyListenAll = false, micPeerId = null }: RoomSnapshot) {
    this.Event_micPeerId = micPeerId;
    this.Event_isListenAll = isListenAll;
    this.Event_isHostOnlyListenAll = isHostOnlyListenAll;
  }

  clear() {
    Object.assign(this, new AudioModesFields());
  }

  forget() {
    this.#isUnheard = false;
  }

  /** My own record for `hears` and `maySee`. */
  get listener(): Voice | null {
    const { ME_me: me } = this.#session;
    // A copy with my present group, so the session's record stays as it is. It is null as long as
    // the session has no record of me.
    return me && { ...me, iGroupId: this.#groups.GS_myGroupId };
  }

  /**
   * Put together anew at each read, so callers that test many peers read it once and keep it.
   * While `delaysListenAll` returns true, hearing all groups counts as off here, although its
   * field is already on.
   */
  get roomSound(): RoomSound {
    const { Event_mode: mode, ME_event: event } = this.#session;
    const { GS_panelGroups, ME_lockLobby: lockLobby, Event_isBreakoutRoomEnabled } = this.#groups;
    return {
      mode,
      isStudioParty: event !== null && isStudioParty(event),
      lockLobby,
      isBreakoutRoomEnabled: Event_isBreakoutRoomEnabled,
      stageId: GS_panelGroups[0]?.id ?? null,
      micPeerId: this.Event_micPeerId,
      isListenAll: this.Event_isListenAll && !this.delaysListenAll(),
      isHostOnlyListenAll: this.Event_isHostOnlyListenAll,
      onAir: [], // the programme brings their voices
    };
  }

  /** Whether I hear what this person says. */
  hears(speaker: Voice) {
    const { listener } = this;
    return listener !== null && hears(listener, speaker, this.roomSound);
  }

  async passMicToPeer(peerId: string) {
    await this.#socket.request("passMicToPeer", { peerId });
  }

  async removeMicFromPeer(peerId: string) {
    await this.#socket.request("removeMicFromPeer", { peerId });
  }

  async enableListenAll() {
    // The room is asked first: if it refuses, the call rejects and the local state stays as it
    // was. The other switches below work in the same order.
    await this.#socket.request("setListenAllStatus", { status: true });
    this.#listenAll(true);
  }

  async disableListenAll() {
    await this.#socket.request("setListenAllStatus", { status: false });
    this.#listenAll(false);
  }

  async enableHostOnlyListenAll() {
    await this.#socket.request("setHostOnlyListenAllStatus", { status: true });
    this.#hostOnlyListenAll(true);
  }

  async disableHostOnlyListenAll() {
    await this.#socket.request("setHostOnlyListenAllStatus", { status: false });
    this.#hostOnlyListenAll(false);
  }

  /** Speaks to all groups. */
  async startBroadcast() {
    await this.#socket.request("startBrodcastAudio");
    this.#broadcast(true);
  }

  async stopBroadcast() {
    await this.#socket.request("stopBroadcastAudio");
    this.#broadcast(false);
  }

  /** Tells a host whom everybody has heard if only their group does now. */
  tellOfGroupAudio() {
    const { listener: me, roomSound } = this;
    if (me && this.#peers.PS_peers.some((peer) => peer.iGroupId !== null && !isMeantFor(peer, me, roomSound)))
      this.#toast.tellAbsent(
        "Only your group hears you now. Press to speak to all groups.",
        () => void this.startBroadcast(),
      );
  }

  /** Tells who left the microphone on in a conference's audience that others hear it, now that the event goes on. */
  #tellIfHeard() {
    const { listener: me, roomSound: sound } = this;
    // Without a group, the note from the conference is left untouched and waits for the next
    // update.
    if (!me?.iGroupId) return;
    // Worked out again at each update during the conference, so it reflects the last one: someone
    // who has come on stage or holds the microphone by then gets no notice afterwards. Once the
    // conference is over, the note stays until a peer is meant to hear me, so being alone in a
    // group doesn't use it up.
    if (sound.mode === EventKind.Conference) this.#isUnheard = sitsInAudience(me, sound) && me.id !== sound.micPeerId;
    else if (this.#isUnheard && this.#peers.PS_peers.some((peer) => isMeantFor(peer, me, sound))) {
      // Cleared before the microphone is looked at, so the chance passes even if it is off, and
      // unmuting later brings no notice.
      this.#isUnheard = false;
      if (this.#microphone.ownMicrophone.isOn)
        this.#toast.tellAbsent(
          "Others hear you now. Press to mute.",
          () => (this.#microphone.initialMicStatus = false),
        );
    }
  }

  #listenAll(on: boolean) {
    this.Event_isListenAll = on;
    // The field is set first, so subscribers that read `roomSound` find the new state.
    this.listenAllChanged.next(on);
    this.#view.hearersChanged.next();
  }

  #hostOnlyListenAll(on: boolean) {
    this.Event_isHostOnlyListenAll = on;
    this.#view.hearersChanged.next();
  }

  #broadcast(on: boolean) {
    if (this.#session.ME_me) this.#session.ME_me.isBroadcastMode = on;
    // Announcing doesn't turn the microphone on by itself, so someone who is muted is asked to do
    // it.
    if (on && !this.#microphone.ownMicrophone.isWanted)
      this.#toast.toast("Unmute, and every group hears you.", ToastKind.Info, 5000);
    this.#view.hearersChanged.next();
  }
}
