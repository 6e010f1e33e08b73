/*
 * Holds the codecs and header extensions that a router offers, and derives from them what a
 * receiver is told about a stream. `routerCodec` matches a sender's codec to one of the router's,
 * `forwardedExtensions` maps the sender's extension ids, and `consumerParameters` describes the
 * stream with the router's numbers instead of the sender's. Nothing here changes at run time, so
 * the mapped ids and the described ones agree because both come from the same table.
 */
import type {
  MediaKind,
  RtpCapabilities,
  RtpCodecCapability,
  RtpCodecParameters,
  RtpHeaderExtension,
  RtpParameters,
} from "mediasoup-client/types";

const audioFeedback = [{ type: "nack" }];
const videoFeedback = [
  { type: "nack" },
  { type: "nack", parameter: "pli" },
  { type: "ccm", parameter: "fir" },
  { type: "goog-remb" },
];

/**
 * Receivers are told these payload types whatever the sender uses: VP8 sent as 96 is described to
 * them as 101. The native engine creates its routers from this list, too.
 */
export const codecs: RtpCodecCapability[] = [
  {
    kind: "audio",
    mimeType: "audio/opus",
    preferredPayloadType: 100,
    clockRate: 48000,
    channels: 2,
    parameters: {},
    rtcpFeedback: audioFeedback,
  },
  {
    kind: "video",
    mimeType: "video/VP8",
    preferredPayloadType: 101,
    clockRate: 90000,
    parameters: {},
    rtcpFeedback: videoFeedback,
  },
  {
    kind: "video",
    mimeType: "video/H264",
    preferredPayloadType: 103,
    clockRate: 90000,
    parameters: { "packetization-mode": 1, "level-asymmetry-allowed": 1, "profile-level-id": "42e01f" },
    rtcpFeedback: videoFeedback,
  },
];

export const extension = {
  mid: "urn:ietf:params:rtp-hdrext:sdes:mid",
  streamId: "urn:ietf:params:rtp-hdrext:sdes:rtp-stream-id",
  sendTime: "http://www.webrtc.org/experiments/rtp-hdrext/abs-send-time",
  audioLevel: "urn:ietf:params:rtp-hdrext:ssrc-audio-level",
  orientation: "urn:3gpp:video-orientation",
} as const;

/**
 * Directions are the router's: a `recvonly` extension is accepted from senders but left out of
 * what `consumerParameters` tells receivers.
 */
const headerExtensions: RtpHeaderExtension[] = [
  { kind: "audio", uri: extension.mid, preferredId: 1, direction: "sendrecv" },
  { kind: "video", uri: extension.mid, preferredId: 1, direction: "sendrecv" },
  { kind: "video", uri: extension.streamId, preferredId: 2, direction: "recvonly" },
  { kind: "audio", uri: extension.sendTime, preferredId: 4, direction: "recvonly" },
  { kind: "video", uri: extension.sendTime, preferredId: 4, direction: "recvonly" },
  { kind: "audio", uri: extension.audioLevel, preferredId: 10, direction: "sendrecv" },
  { kind: "video", uri: extension.orientation, preferredId: 11, direction: "sendrecv" },
];

export const rtpCapabilities: RtpCapabilities = { codecs, headerExtensions };

/** The ids of the header extensions that are forwarded, from the sender's to ours. */
export function forwardedExtensions({ headerExtensions: sent = [] }: RtpParameters, kind: MediaKind) {
  const ids = new Map<number, number>();
  for (const { uri, id } of sent) {
    const ours = headerExtensions.find((known) => known.uri === uri && known.kind === kind);
    // A sender that uses id 3 for its audio level gives the entry 3 to 10. On a video stream the
    // same uri finds nothing, as the kind must match, too.
    if (ours && (uri === extension.audioLevel || uri === extension.orientation)) ids.set(id, ours.preferredId);
  }
  return ids;
}

export function routerCodec(sent: RtpCodecParameters) {
  // Only the mime type is compared, in any case of letters. The result is undefined if the router
  // has no such codec.
  return codecs.find((codec) => codec.mimeType.toLowerCase() === sent.mimeType.toLowerCase());
}

/** Settings of a sender's sound that receivers must know. Pictures say everything in their codec. */
const soundSwitches = ["usedtx", "useinbandfec", "stereo", "sprop-stereo"];

function switchesOf({ parameters = {} }: RtpCodecParameters) {
  // `Number` accepts 1 as well as "1". A switch that is off or absent is left out, not passed on
  // as 0.
  return Object.fromEntries(soundSwitches.flatMap((name) => (Number(parameters[name]) === 1 ? [[name, 1]] : [])));
}

export function consumerParameters(
  sent: RtpParameters,
  codec: RtpCodecCapability,
  capabilities: RtpCapabilities,
  { ssrc, mid, source }: { ssrc: number; mid: string; source: string },
): RtpParameters {
  const name = codec.mimeType.toLowerCase();
  // Receivers that list no codecs at all are refused here, too.
  if (!capabilities.codecs?.some(({ mimeType }) => mimeType.toLowerCase() === name))
    throw new Error(`The receiver can't play ${codec.mimeType}`);
  // Sound gets payload type 100 and the extension ids 1 and 10, VP8 gets 101 with 1 and 11. The
  // sender's switches are spread after the codec's own parameters, so they win where both name
  // one.
  return {
    mid,
    codecs: [
      {
        mimeType: codec.mimeType,
        payloadType: codec.preferredPayloadType,
        clockRate: codec.clockRate,
        ...(codec.channels && { channels: codec.channels }),
        parameters: {
          ...codec.parameters,
          ...(codec.kind === "audio" && sent.codecs[0] && switchesOf(sent.codecs[0])),
        },
        rtcpFeedback: codec.rtcpFeedback ?? [],
      },
    ],
    headerExtensions: headerExtensions
      .filter(({ kind, direction }) => kind === codec.kind && direction === "sendrecv")
      .map(({ uri, preferredId }) => ({ uri, id: preferredId })),
    encodings: [{ ssrc }],
    // Sound and pictures of one source are played in step.
    rtcp: { cname: source, reducedSize: true, mux: true },
  };
}
