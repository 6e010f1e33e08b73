import { ProducerKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { RoomClient } from "../room-client.ts";

/** How often a connection that the room answers with "ask again" is asked for in a row. */
const mostAttempts = 5;
const askAgain = 1;

const kinds = {
  mic: {
    producer: ProducerKind.Mic,
    isOn: (peer: PeerRecord) => peer.isProducingAudio,
    tracks: "PS_peersAudioTracks",
    consumers: "PS_peersAudioConsumers",
  },
  webcam: {
    producer: ProducerKind.Webcam,
    isOn: (peer: PeerRecord) => peer.isProducingVideo,
    tracks: "PS_peersVideoTracks",
    consumers: "PS_peersVideoConsumers",
  },
  shareScreen: {
    producer: ProducerKind.ShareScreen,
    isOn: (peer: PeerRecord) => peer.isSharingScreen,
    tracks: "PS_peersSScreenTracks",
    consumers: "PS_peersShareScreenConsumers",
  },
} as const;

/** Gets a participant's track into the room client, or takes an ended one out of it. Tells whether it is sent. */
export function connectPeer(room: RoomClient, peer: PeerRecord, name: keyof typeof kinds): boolean {
  const kind = kinds[name];
  const consumer = room[kind.consumers][peer.id];
  if (!kind.isOn(peer)) {
    Reflect.deleteProperty(room[kind.tracks], peer.id);
    return false;
  }
  if (consumer) room[kind.tracks][peer.id] ??= consumer.track;
  else {
    void ask(room, peer, kind.producer).then(() => {
      if (name === "webcam" && !peer.isProducingVideo) Reflect.deleteProperty(room.PS_peersVideoTracks, peer.id);
    });
  }
  return true;
}

/** The room has one presentation, whoever gives it. */
export function connectPresentation(room: RoomClient, peer: PeerRecord, kind: "audio" | "video") {
  if (kind === "video" && peer.isProducingPresentationVideo && !room.hasLivePresentation)
    void ask(room, peer, ProducerKind.PresentationVideo);
  if (kind === "audio" && peer.isProducingPresentationAudio && !room.ME_presentationAudioTrack)
    void ask(room, peer, ProducerKind.PresentationAudio);
}

async function ask(room: RoomClient, peer: PeerRecord, kind: ProducerKind) {
  for (let attempt = 1; ; attempt++) {
    try {
      await room.connectConsumer(peer.id, kind);
      return;
    } catch (error) {
      const isEarly =
        typeof error === "object" && error !== null && "errorCode" in error && error.errorCode === askAgain;
      if (isEarly && attempt < mostAttempts) continue;
      console.warn(`[tile] no ${kind} of ${peer.displayName}`, error);
      return;
    }
  }
}
