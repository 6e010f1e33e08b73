import * as v from "valibot";
import { EventKind, ProducerKind } from "../enumerations.ts";
import { hasSoundSwitch } from "../event-kinds.ts";
import { shortList } from "../texts.ts";
import { request } from "./message.ts";
import { shortId, type PeerRecord } from "./peer-record.ts";
import { isOutside, type Leader, leads } from "./rules.ts";

const peer = v.object({ peerId: shortId });
const status = v.object({ status: v.boolean() });

/** What hosts decide about who hears whom. */
export const hearing = {
  requests: {
    passMicToPeer: request(peer),
    removeMicFromPeer: request(peer),
    /** Lets everybody hear all groups. */
    setListenAllStatus: request(status),
    /** Lets only hosts hear all groups. */
    setHostOnlyListenAllStatus: request(status),
    /** Lets all groups hear me. */
    startBrodcastAudio: request(),
    stopBroadcastAudio: request(),
    /** Tells who is in a studio's programme now. Sent by whoever makes it. */
    setOnAir: request(v.object({ peerIds: shortList(shortId, 100) })),
  },
  notifications: {
    /** `isOnStage`: whoever had it doesn't need it any more, as they speak from the stage now. */
    micPeerChanged: v.object({ micPeerId: v.nullable(shortId), isOnStage: v.exactOptional(v.boolean()) }),
    listenAllStatusChanged: status,
    hostOnlyListenAllStatusChanged: status,
    peerBroadcastModeChanged: v.object({ peerId: shortId, status: v.boolean() }),
  },
  snapshot: {
    micPeerId: v.nullable(shortId),
    isListenAll: v.boolean(),
    isHostOnlyListenAll: v.boolean(),
    onAir: v.array(shortId),
  },
};

/** What decides about hearing, beside the two people. */
export interface RoomSound {
  mode: EventKind;
  /** Whether somebody makes the picture of this watch party in a studio. In a break it is another kind of event. */
  isStudioParty: boolean;
  lockLobby: boolean;
  isBreakoutRoomEnabled: boolean;
  /** The id of the stage's group. */
  stageId: string | null;
  micPeerId: string | null;
  isListenAll: boolean;
  isHostOnlyListenAll: boolean;
  /** The ids of people in a studio's programme. */
  onAir: readonly string[];
}

export type Hearer = Leader & Pick<PeerRecord, "iGroupId">;
export type Voice = Hearer & Pick<PeerRecord, "id" | "isBroadcastMode" | "isCricketStudioBroadcaster">;

export type Shower = Voice & Pick<PeerRecord, "isProducingPrivateVideo" | "isProducingPrivateShareScreen">;

/** Whether one person hears what another says. The back end, too, sends nobody a voice that isn't for them. */
export const hears = (listener: Hearer, speaker: Voice, sound: RoomSound) =>
  !isInProgramme(listener, speaker, sound) && isMeantFor(listener, speaker, sound);

/** Whether a studio's programme brings this voice. By itself it would be heard twice, or while it is off the air. */
const isInProgramme = (listener: Hearer, speaker: Voice, { mode, isStudioParty, stageId }: RoomSound) =>
  mode === EventKind.Studio
    ? stageId !== null && speaker.iGroupId === stageId && listener.iGroupId !== stageId
    : mode === EventKind.WatchParty && isStudioParty && speaker.isCricketStudioBroadcaster;

/** Whether what somebody says is for another person, by whatever way it comes. */
export function isMeantFor(listener: Hearer, speaker: Voice, sound: RoomSound) {
  if (isOutside(listener, listener.iGroupId, sound.lockLobby)) return false;
  if (isInProgramme(listener, speaker, sound))
    return sound.mode !== EventKind.Studio || sound.onAir.includes(speaker.id);
  if (speaker.iGroupId === listener.iGroupId && !sitsInAudience(speaker, sound)) return true;
  if (speaker.id === sound.micPeerId && hasSoundSwitch(sound.mode, "passedMic")) return true;
  if (speaker.isBroadcastMode && leads(speaker) && hasSoundSwitch(sound.mode, "announcement")) return true;
  if (speaker.iGroupId === null) return false; // people who wait outside aren't heard inside
  // Whoever in a webinar's audience has a microphone speaks to everybody.
  if (speaker.iGroupId === sound.stageId || sound.mode === EventKind.Webinar) return true;
  if (sound.isListenAll && hasSoundSwitch(sound.mode, "listenAll")) return true;
  return sound.isHostOnlyListenAll && leads(listener) && hasSoundSwitch(sound.mode, "hostsListenAll");
}

/** Whether somebody listens to the stage, in a conference without groups. */
export const sitsInAudience = ({ iGroupId }: Voice, { mode, isBreakoutRoomEnabled, stageId }: RoomSound) =>
  mode === EventKind.Conference && !isBreakoutRoomEnabled && iGroupId !== stageId;

/** Whether one person may receive what another sends of a kind. Page and back end both use it, like `hears`. */
export function maySee(receiver: Hearer, sender: Shower, kind: ProducerKind, sound: RoomSound) {
  if (isOutside(receiver, receiver.iGroupId, sound.lockLobby)) return false;
  if (kind !== ProducerKind.Webcam && kind !== ProducerKind.ShareScreen) return true;
  if (isOutside(sender, sender.iGroupId, sound.lockLobby) && !leads(receiver)) return false; // nobody knows them yet
  const isForGroup = sender[kind === ProducerKind.Webcam ? "isProducingPrivateVideo" : "isProducingPrivateShareScreen"];
  if (isForGroup && (receiver.iGroupId === null || receiver.iGroupId !== sender.iGroupId)) return false;
  // A studio's audience sees the people on its stage only in the programme.
  return sound.mode !== EventKind.Studio || !isInProgramme(receiver, sender, sound);
}
