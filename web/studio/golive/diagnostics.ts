/*
 * Builds a line of text from the current state of composition, outputs and logos, without changing
 * any of them.
 */
import type { Composition } from "./composition.ts";
import type { ImageOverlays } from "./image-overlays.ts";
import type { LiveStream } from "./live-stream.ts";

/**
 * An empty error yields the empty string itself, so nothing is added to the line.
 */
const worded = (error: string) => error && ` err=${error}`;

/** One line with everything about a stream, for people who have to find out why it stutters. */
export function diagnosticsOf(composition: Composition, liveStream: LiveStream, { overlays }: ImageOverlays) {
  const { options, stats, maxRemoteQuality } = composition;
  const { preset, whip, rtmp, autoReducedTo } = liveStream;
  // The share of pictures that were made but not painted: 24 drawn of 30 gives 20. Zero `fps`
  // would divide by zero and counts as 0, and `Math.max` keeps the result from going negative when
  // more were drawn than made.
  const skipped = stats.fps ? Math.max(0, Math.round(100 * (1 - stats.drawnFps / stats.fps))) : 0;
  const { kbps, fps, width, height, rtt, limitation } = whip.stats;
  const parts = [
    `preset=${preset.id} canvas=${String(options.width)}x${String(options.height)}@${String(options.fps)}` +
      ` drawn=${String(stats.drawnFps)} of ${String(stats.fps)}fps skipped=${String(skipped)}%`,
    whip.state === "idle"
      ? "whip idle"
      : `whip=${whip.state} ${String(kbps)}kbps ${String(fps)}fps ${String(width)}x${String(height)}` +
        ` rtt=${String(rtt)} limit=${limitation || "none"}${worded(whip.error)}`,
    `cams=${String(stats.cams)} share=${stats.hasShare ? "yes" : "no"} maxRemote=${maxRemoteQuality ? "on" : "off"}` +
      ` overlays=${String(overlays.length)}${autoReducedTo && ` autoReduced=${autoReducedTo}`}`,
  ];
  // An idle RTMP output is left out altogether, unlike WHIP, which is then named as idle.
  if (rtmp.state !== "idle")
    parts.push(
      `rtmp=${rtmp.state} ${rtmp.encoding} chunks=${String(rtmp.chunksSent)} ${String(Math.round(rtmp.bytesSent / 1024))}KB` +
        ` slow=${String(rtmp.backpressureChunks)}${worded(rtmp.error)}`,
    );
  return parts.join(" | ");
}
