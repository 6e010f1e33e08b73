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
    setListenAllStatus: request(status),
    setHostOnlyListenAllStatus: request(status),
    startBrodcastAudio: request(),
    stopBroadcastAudio: request(),
    /** Who is in a studio's programme now, from whoever makes it. */
    setOnAir: request(v.object({ peerIds: shortList(shortId, 100) })),
  },
  notifications: {
    micPeerChanged: v.object({ micPeerId: v.nullable(shortId) }),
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

/** What counts of the room, beside the two people. */
export interface RoomSound {
  mode: EventKind;
  /** Somebody makes the picture of this watch party in a studio. In a break it is another kind of event. */
  isStudioParty: boolean;
  lockLobby: boolean;
  isBreakoutRoomEnabled: boolean;
  /** The group on the stage. */
  stageId: string | null;
  micPeerId: string | null;
  isListenAll: boolean;
  isHostOnlyListenAll: boolean;
  /** The people in a studio's programme. */
  onAir: readonly string[];
}

export type Hearer = Leader & Pick<PeerRecord, "iGroupId">;
export type Voice = Hearer & Pick<PeerRecord, "id" | "isTriviaHost" | "isBroadcastMode" | "isCricketStudioBroadcaster">;

export type Shower = Voice & Pick<PeerRecord, "isProducingPrivateVideo" | "isProducingPrivateShareScreen">;

/** Whether one person hears what another says. Both ends ask: the back end sends nobody a voice that isn't for them. */
export const hears = (listener: Hearer, speaker: Voice, sound: RoomSound) =>
  !isInProgramme(listener, speaker, sound) && isMeantFor(listener, speaker, sound);

/** A studio's programme brings these voices. By themselves they would be heard twice, or while they are off the air. */
export const isInProgramme = (listener: Hearer, speaker: Voice, { mode, isStudioParty, stageId }: RoomSound) =>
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
  const isHost = leads(speaker) || speaker.isTriviaHost;
  if (speaker.isBroadcastMode && isHost && hasSoundSwitch(sound.mode, "announcement")) return true;
  if (speaker.iGroupId === null) return false; // who waits outside is not heard inside
  // Who of a webinar's audience has a microphone speaks to everybody.
  if (speaker.iGroupId === sound.stageId || sound.mode === EventKind.Webinar) return true;
  if (sound.isListenAll && hasSoundSwitch(sound.mode, "listenAll")) return true;
  return sound.isHostOnlyListenAll && leads(listener) && hasSoundSwitch(sound.mode, "hostsListenAll");
}

/** In a conference without groups people listen to the stage, however they sit. */
const sitsInAudience = ({ iGroupId }: Voice, { mode, isBreakoutRoomEnabled, stageId }: RoomSound) =>
  mode === EventKind.Conference && !isBreakoutRoomEnabled && iGroupId !== stageId;

/** Whether one person may receive what another sends of a kind. Both ends ask, as they do with `hears`. */
export function maySee(viewer: Hearer, sender: Shower, kind: ProducerKind, sound: RoomSound) {
  if (isOutside(viewer, viewer.iGroupId, sound.lockLobby)) return false;
  if (kind !== ProducerKind.Webcam && kind !== ProducerKind.ShareScreen) return true;
  const isForGroup = sender[kind === ProducerKind.Webcam ? "isProducingPrivateVideo" : "isProducingPrivateShareScreen"];
  if (isForGroup && (viewer.iGroupId === null || viewer.iGroupId !== sender.iGroupId)) return false;
  // Of those on a studio's stage its audience sees what the programme shows.
  return sound.mode !== EventKind.Studio || !isInProgramme(viewer, sender, sound);
}
