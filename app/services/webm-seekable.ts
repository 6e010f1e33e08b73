// What FFmpeg does for recordings, WebM and MP4: duration and index of a file that was written as it came, and its picture.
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
  if (extension === ".mp4") await copy("mp4", "-movflags", "+faststart");
  else if (extension === ".mkv") await copy("matroska");
  // WebM proper has no H.264, but players take the wider format under the same name.
  else await copy("webm").catch(() => copy("matroska"));
}

/** Milliseconds, or 0 if the file doesn't tell. */
export async function readDuration(path: string) {
  // Without an output FFmpeg only describes the file, and calls that a failure.
  const words = await ffmpeg(["-hide_banner", "-i", path], 60_000).catch((error: Error) => error.message);
  const [, h, m, s] = /Duration: (\d+):(\d\d):(\d\d\.\d+)/.exec(words.toString()) ?? [];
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
