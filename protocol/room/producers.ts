import * as v from "valibot";
import { isSound, ProducerKind } from "../enumerations.ts";
import { anyId, count, shortText } from "../texts.ts";
import { dtlsParameters, rtpParameters, sctpStreamParameters } from "./media.ts";
import { nothing, request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

/** What the media library hands on as it is. Its own types hold at both ends. */
const media = <T>() => v.custom<T>((value) => typeof value === "object" && value !== null);

/** How the platform wants cameras and microphones to be opened and sent. */
const streamParameters = v.object({
  VIDEO_CONSTRAINS: v.optional(v.record(v.string(), media<object>())),
  AUDIO_PARAMETERS: v.optional(v.object({ maxBitrate: v.optional(v.number()) })),
  STUDIO_PARAMETERS: v.optional(
    v.object({ width: v.number(), height: v.number(), encodings: v.optional(v.array(media<object>())) }),
  ),
});
export type StreamParameters = v.InferOutput<typeof streamParameters>;

const id = anyId;
const producer = v.object({ producerId: id });
const privateMode = v.object({ peerId: shortId, mode: v.boolean() });

export const producers = {
  requests: {
    getRouterRtpCapabilities: request(
      nothing,
      v.object({ rtpCapabilities: media<object>(), streamParameters: v.optional(streamParameters) }),
    ),
    createWebRtcTransport: request(v.object({ direction: v.picklist(["send", "recv"]) }), media<object>()),
    connectWebRtcTransport: request(v.object({ transportId: id, dtlsParameters })),
    restartIce: request(v.object({ transportId: id }), media<object>()),
    produce: requestUpTo({ letters: 10_000 })(
      v.pipe(
        v.object({
          transportId: id,
          kind: v.picklist(["audio", "video"]),
          rtpParameters,
          appData: v.object({ sourceType: v.enum(ProducerKind), isPrivate: v.optional(v.boolean()) }),
        }),
        // A picture that says it is a voice can't be received, and stops whoever mixes voices.
        v.check(
          ({ kind, rtpParameters: { codecs }, appData: { sourceType } }) =>
            (kind === "audio") === isSound(sourceType) &&
            codecs.every(({ mimeType }) => mimeType.startsWith(`${kind}/`)),
          "There is no such sound or picture",
        ),
      ),
      v.object({ id }),
    ),
    produceData: request(
      v.object({
        transportId: id,
        sctpStreamParameters,
        label: v.optional(shortText(100)),
        protocol: v.optional(shortText(100)),
      }),
      v.object({ id }),
    ),
    closeProducer: request(producer),
    pauseProducer: request(producer),
    resumeProducer: request(producer),
    peerPublicPrivateVideoModeChanged: request(privateMode),
    peerPublicPrivateScreenShareModeChanged: request(privateMode),
    getTransportStats: request(v.object({ transportId: id }), v.unknown()),
    getProducerStats: request(producer, v.unknown()),
    getDataProducerStats: request(v.object({ dataProducerId: id }), v.unknown()),
  },
  notifications: {
    producerStatusChanged: v.object({ peerId: shortId, sourceType: v.enum(ProducerKind), status: v.boolean() }),
    producerScore: v.object({ producerId: id, score: v.array(v.object({ score: v.number() })) }),
    /** Tells the largest size that anybody receives, from 0 on, so that its page needn't make larger ones. */
    producerSizeWanted: v.object({ producerId: id, largest: count(2) }),
    peerPublicPrivateVideoModeChanged: privateMode,
    peerPublicPrivateScreenShareModeChanged: privateMode,
    /** Somebody's own camera or screen has ended, as only their group saw it and all groups have become one. */
    privateSharingEnded: v.object({ sourceType: v.enum(ProducerKind) }),
  },
  /** Who sends what is shown to the whole room, by its kind. */
  snapshot: { sharedSenders: v.record(v.enum(ProducerKind), shortId) },
};
