// WHIP speaks SDP, the media engines speak of transports and producers: this reads the one and writes the other.
import type { DtlsParameters, RtpCapabilities, RtpCodecCapability, RtpParameters } from "mediasoup-client/types";
import {
  type MediaDescription,
  type ParamMap,
  parse,
  parseParams,
  type SessionDescription,
  write,
} from "sdp-transform";
import * as v from "valibot";
import { dtlsParameters, rtpParameters } from "../../protocol/room/media.ts";
import type { MediaTransport, SendOptions } from "./media-engine.ts";

type Codec = RtpParameters["codecs"][number];
type Extension = NonNullable<RtpParameters["headerExtensions"]>[number];

interface OfferedMedia extends SendOptions {
  mid: string;
  codec: Codec;
  extensions: Extension[];
}

export interface WhipOffer {
  dtlsParameters: DtlsParameters;
  /** One sound and one picture at most. */
  sent: OfferedMedia[];
  description: SessionDescription;
}

/** Header extensions by which engines measure a line and tell a page's streams apart. */
const extensionsTaken = [
  "urn:ietf:params:rtp-hdrext:sdes:mid",
  "http://www.webrtc.org/experiments/rtp-hdrext/abs-send-time",
];

/** The plainest profile of H.264 at its highest level: with its own, a browser would send no more than 1280x720. */
const anySize = { "profile-level-id": "42e034", "level-asymmetry-allowed": 1 };

/** The offer's parts, or null if it isn't one or offers nothing that the engine forwards. */
export function readOffer(text: string, capabilities: RtpCapabilities): WhipOffer | null {
  const description = parse(text);
  const fingerprint = description.fingerprint ?? description.media[0]?.fingerprint;
  if (!fingerprint) return null;
  const kinds = new Set<string>();
  const sent = description.media.flatMap((media) => {
    const taken = kinds.has(media.type) ? null : readMedia(media, capabilities);
    if (taken) kinds.add(media.type);
    return taken ?? [];
  });
  const fingerprints = [{ algorithm: fingerprint.type, value: fingerprint.hash }];
  const checked = v.safeParse(v.object({ dtlsParameters, sent: v.array(v.object({ rtpParameters })) }), {
    dtlsParameters: { role: "client", fingerprints },
    sent,
  });
  if (!checked.success || !sent.length) return null;
  return { dtlsParameters: checked.output.dtlsParameters as DtlsParameters, sent, description };
}

function readMedia(media: MediaDescription, { codecs = [] }: RtpCapabilities): OfferedMedia | null {
  const kind = media.type === "audio" || media.type === "video" ? media.type : null;
  const mid = String(media.mid ?? "");
  if (!kind || !mid) return null;
  for (const { payload: payloadType, codec: name, rate: clockRate = 0, encoding } of media.rtp) {
    const mimeType = `${kind}/${name}`;
    const parameters = parseParams(media.fmtp.find((line) => line.payload === payloadType)?.config ?? "");
    const known = codecs.find((one) => one.mimeType.toLowerCase() === mimeType.toLowerCase());
    if (!known || !suits(known, parameters)) continue;
    const codec: Codec = {
      mimeType,
      payloadType,
      clockRate,
      ...(encoding && { channels: encoding }),
      parameters,
      rtcpFeedback: known.rtcpFeedback ?? [],
    };
    const extensions = (media.ext ?? [])
      .filter(({ uri }) => extensionsTaken.includes(uri))
      .map(({ uri, value }) => ({ uri: uri as Extension["uri"], id: value }));
    const source = media.ssrcs?.find(({ attribute }) => attribute === "cname");
    const sent: RtpParameters = {
      mid,
      codecs: [codec],
      headerExtensions: extensions,
      ...(source && { encodings: [{ ssrc: Number(source.id) }] }),
      rtcp: { cname: source?.value ?? "stream", reducedSize: true, mux: true },
    };
    return { kind, mid, codec, extensions, rtpParameters: sent };
  }
  return null;
}

/** Whether this is a codec that everybody plays: for H.264, only the plainest profile in packets of mode 1. */
function suits({ mimeType }: RtpCodecCapability, parameters: ParamMap) {
  if (mimeType.endsWith("/rtx")) return false; // carries nothing of its own
  if (mimeType !== "video/H264") return true;
  return parameters["packetization-mode"] === 1 && /^42[ec]0/i.test(String(parameters["profile-level-id"]));
}

export function writeAnswer({ description, sent }: WhipOffer, { parameters }: MediaTransport) {
  const { iceParameters, iceCandidates, dtlsParameters } = parameters;
  const [fingerprint] = dtlsParameters.fingerprints.slice(-1);
  const connection = {
    iceUfrag: iceParameters.usernameFragment,
    icePwd: iceParameters.password,
    fingerprint: { type: fingerprint?.algorithm ?? "", hash: fingerprint?.value ?? "" },
    setup: "passive",
    candidates: iceCandidates.map(({ foundation, protocol, priority, ip, port, type, tcpType }) => ({
      foundation,
      component: 1,
      transport: protocol,
      priority,
      ip,
      port,
      type,
      ...(tcpType && { tcptype: tcpType }),
    })),
    endOfCandidates: "end-of-candidates" as const,
    rtcpMux: "rtcp-mux" as const,
    rtcpRsize: "rtcp-rsize" as const,
  };
  const media = description.media.map(({ type, protocol, mid = "", payloads = "" }) => {
    const taken = sent.find((one) => one.mid === String(mid));
    const line = { type, protocol, mid, connection: { version: 4, ip: "0.0.0.0" }, fmtp: [], rtp: [] };
    if (!taken) return { ...line, port: 0, payloads, direction: "inactive" as const };
    const { codec, extensions } = taken;
    const { payloadType: payload } = codec;
    const config = { ...codec.parameters, ...("profile-level-id" in (codec.parameters ?? {}) && anySize) };
    return {
      ...line,
      ...connection,
      port: 7,
      payloads: String(payload),
      direction: "recvonly" as const,
      rtp: [
        {
          payload,
          codec: codec.mimeType.slice(type.length + 1),
          rate: codec.clockRate,
          ...(codec.channels && { encoding: codec.channels }),
        },
      ],
      fmtp: Object.keys(config).length
        ? [
            {
              payload,
              config: Object.entries(config)
                .map((pair) => pair.join("="))
                .join(";"),
            },
          ]
        : [],
      rtcpFb: (codec.rtcpFeedback ?? []).map(({ type: feedback, parameter }) => ({
        payload,
        type: feedback,
        ...(parameter && { subtype: parameter }),
      })),
      ext: extensions.map(({ uri, id }) => ({ uri, value: id })),
    };
  });
  return write({
    version: 0,
    origin: { username: "-", sessionId: 1, sessionVersion: 1, netType: "IN", ipVer: 4, address: "0.0.0.0" },
    name: "-",
    timing: { start: 0, stop: 0 },
    icelite: "ice-lite",
    groups: [{ type: "BUNDLE", mids: sent.map(({ mid }) => mid).join(" ") }],
    media,
  });
}
