// What a stream over WHIP asks of the browser's encoder, in words of its codec lists and of SDP.

export interface WhipOptions {
  /** As it stands after "video/" in the browser's list. */
  codec: string;
  /** These three in kbit/s. */
  maxBitrate: number;
  startBitrate: number;
  minBitrate: number;
  maxFramerate: number;
}

export const WHIP_DEFAULTS: WhipOptions = {
  codec: "H264",
  maxBitrate: 6000,
  startBitrate: 4000,
  minBitrate: 1500,
  maxFramerate: 30,
};

/** How the profile-level-ids of High, Main, Constrained Baseline and Baseline begin. */
export const H264_PROFILE_ORDER = ["64", "4d", "42e0", "42"];

type Codec = Pick<RTCRtpCodec, "mimeType" | "sdpFmtpLine">;

/** The codecs with the wanted one first, in its best form; null where the browser lacks it. */
export function preferredCodecs<T extends Codec>(codecs: readonly T[], name: string): T[] | null {
  const isWanted = ({ mimeType }: Codec) => mimeType === `video/${name}`;
  const wanted = codecs.filter(isWanted).sort((one, other) => rankOf(one) - rankOf(other));
  return wanted.length ? [...wanted, ...codecs.filter((codec) => !isWanted(codec))] : null;
}

function rankOf({ mimeType, sdpFmtpLine = "" }: Codec) {
  if (mimeType !== "video/H264") return 0;
  const [, profile = ""] = /profile-level-id=([\da-f]{6})/i.exec(sdpFmtpLine) ?? [];
  const index = H264_PROFILE_ORDER.findIndex((start) => profile.toLowerCase().startsWith(start));
  const isWhole = sdpFmtpLine.includes("packetization-mode=1");
  return (index === -1 ? H264_PROFILE_ORDER.length : index) + (isWhole ? 0 : 10);
}

/** The description with bitrates, without which the picture would be blurred for half a minute. */
export function withBitrateHints(sdp: string, { startBitrate, minBitrate, maxBitrate }: WhipOptions) {
  const hint = Object.entries({ start: startBitrate, min: minBitrate, max: maxBitrate })
    .map(([name, rate]) => `x-google-${name}-bitrate=${String(rate)}`)
    .join(";");
  const lines = sdp.split(/\r?\n/);
  const pictures = new Set<string>();
  let isVideo = false;
  for (const line of lines) {
    if (line.startsWith("m=")) isVideo = line.startsWith("m=video");
    const [, payload] = /^a=rtpmap:(\d+) (?:H264|VP8|VP9|AV1)\//i.exec(line) ?? [];
    if (isVideo && payload) pictures.add(payload);
  }
  if (!pictures.size) return sdp;
  const payloadOf = (line: string, kind: string) => {
    const [, payload = ""] = new RegExp(`^a=${kind}:(\\d+) `).exec(line) ?? [];
    return pictures.has(payload) ? payload : null;
  };
  const described = new Set(lines.map((line) => payloadOf(line, "fmtp")));
  return lines
    .flatMap((line) => {
      if (payloadOf(line, "fmtp")) return `${line};${hint}`;
      const payload = payloadOf(line, "rtpmap");
      return payload && !described.has(payload) ? [line, `a=fmtp:${payload} ${hint}`] : line;
    })
    .join("\r\n");
}
