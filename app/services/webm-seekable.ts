// What FFmpeg does for recordings, WebM and MP4: a file that was written as it came gets its duration, its index and a form
// that players know, and the library its picture.
import { open, rename, rm, stat, statfs } from "node:fs/promises";
import { dirname, extname } from "node:path";
import { findFfmpeg } from "../programs.ts";
import { runProgram } from "../run-program.ts";

const hours = 60 * 60 * 1000;

/** Copies the streams into a file with duration, seek head and cues, which then replaces the first one. */
export async function makeSeekable(path: string) {
  const indexed = `${path}.indexed`;
  try {
    await rm(indexed, { force: true });
    const { size } = await stat(path);
    const { bavail, bsize } = await statfs(dirname(path));
    if (bavail * bsize < size * 1.1) throw new Error("The disk has no room for a second copy.");
    await copyStreams(path, indexed);
    if ((await stat(indexed)).size < size / 2) throw new Error("The copy is too short.");
    const file = await open(indexed, "r+");
    await file.sync();
    await file.close();
    await rename(indexed, path);
  } finally {
    await rm(indexed, { force: true });
  }
}

async function copyStreams(path: string, target: string) {
  const copy = (format: string, ...more: string[]) => {
    const input = ["-fflags", "+discardcorrupt", "-i", path, "-map", "0", "-c", "copy"];
    return ffmpeg(["-y", "-loglevel", "error", ...input, ...more, "-f", format, target], 2 * hours);
  };
  const extension = extname(path);
  if (extension === ".mp4") await copy("mp4", ...(await asPlayersKnow(path)), "-movflags", "+faststart");
  else if (extension === ".mkv") await copy("matroska");
  // WebM proper has no H.264, but players take the wider format under the same name.
  else await copy("webm").catch(() => copy("matroska"));
}

/** Beside H.264 many players only know AAC, and a picture whose size stands once at the beginning. */
async function asPlayersKnow(path: string) {
  const sound = /Audio: aac/.test(await describe(path))
    ? []
    : "-c:a aac -aac_coder fast -b:a 192k -af aresample=async=1".split(" ");
  return [...sound, ...((await keepsSize(path)) ? ["-tag:v", "avc1"] : [])];
}

/** Whether the picture keeps its size, and so the description that H.264 repeats with each whole picture. */
async function keepsSize(path: string) {
  const descriptions = "-map 0:v -c copy -bsf:v filter_units=pass_types=7 -f h264 -".split(" ");
  const found = await ffmpeg(["-loglevel", "error", "-i", path, ...descriptions], 2 * hours);
  return new Set(found.toString("latin1").split("\0\0\0\u0001").filter(Boolean)).size <= 1;
}

/** FFmpeg's words about a file. Without an output it only describes it, and calls that a failure. */
const describe = (path: string) =>
  ffmpeg(["-hide_banner", "-i", path], 60_000).then(String, (error: Error) => error.message);

/** Milliseconds, or 0 if the file doesn't tell. */
export async function readDuration(path: string) {
  const [, h, m, s] = /Duration: (\d+):(\d\d):(\d\d\.\d+)/.exec(await describe(path)) ?? [];
  return h ? Math.round((Number(h) * 3600 + Number(m) * 60 + Number(s)) * 1000) : 0;
}

/** Makes a picture of a recording: a later one, or the first if nothing moved for long. */
export async function makeThumbnail(path: string, durationMs: number) {
  for (const second of [Math.min(10, durationMs / 4000), 0]) {
    const frame = ["-ss", String(second), "-i", path, "-frames:v", "1", "-vf", "scale=480:-2", "-f", "mjpeg", "-"];
    const jpeg = await ffmpeg(["-loglevel", "error", ...frame], 60_000);
    if (jpeg.length) return jpeg;
  }
  throw new Error("This video has no picture.");
}

function ffmpeg(values: string[], limit: number) {
  const program = findFfmpeg();
  if (!program) throw new Error("FFmpeg is missing.");
  return runProgram(program, values, limit);
}
