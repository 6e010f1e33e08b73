// What a video file holds, by FFmpeg.
import { execFileSync, spawnSync } from "node:child_process";

/** The peak of a part, in decibels. */
export function loudness(path: string, from = 0, seconds = 3600) {
  const part = [
    "-ss",
    String(from),
    "-t",
    String(seconds),
    "-i",
    path,
    "-af",
    "volumedetect",
    "-vn",
    "-f",
    "null",
    "-",
  ];
  return Number(/max_volume: (\S+)/.exec(spawnSync("ffmpeg", part).stderr.toString())?.[1]);
}

export function look(path: string) {
  const asked = ["-show_entries", "stream=codec_name,width:format=start_time,duration", "-of", "json", path];
  const { streams, format } = JSON.parse(execFileSync("ffprobe", ["-v", "error", ...asked]).toString()) as {
    streams: { codec_name?: string; width?: number }[];
    format: { start_time: string; duration: string };
  };
  return {
    codecs: streams.flatMap(({ codec_name }) => codec_name ?? []),
    width: Math.max(...streams.map(({ width = 0 }) => width)),
    start: Number(format.start_time),
    seconds: Number(format.duration),
  };
}

/** Seconds of a film that is still being written, or 0 before its first picture. */
export function secondsOf(path = "") {
  try {
    return look(path).seconds;
  } catch {
    return 0;
  }
}

/** Seconds between the pictures that are looked at. Without one for a while, the next one counts. */
const step = 0.5;
const [width, height] = [160, 90];

/** Seconds of the longest standstill in each part of the picture, while there were pictures. Parts are [x, y, w, h]. */
export function longestStandstills<Name extends string>(path: string, parts: Record<Name, readonly number[]>) {
  const chosen = `select='isnan(prev_selected_t)+gte(t-prev_selected_t,${String(step)})'`;
  const filter = `${chosen},scale=${String(width)}:${String(height)}:flags=area,format=gray`;
  const raw = ["-v", "error", "-i", path, "-vf", filter, "-vsync", "passthrough", "-f", "rawvideo", "-"];
  const film = execFileSync("ffmpeg", raw, { maxBuffer: 1e9 });
  const pictures = Array.from({ length: Math.floor(film.length / width / height) }, (_, index) =>
    film.subarray(index * width * height, (index + 1) * width * height),
  );
  const standstill = ([x = 0, y = 0, w = 1, h = 1]: readonly number[]) => {
    const places = Array.from({ length: width * height }, (_, index) => index).filter((index) => {
      const [column, row] = [(index % width) / width, Math.floor(index / width) / height];
      return column >= x && column < x + w && row >= y && row < y + h;
    });
    let [longest, now] = [0, 0];
    for (const [at, picture] of pictures.entries()) {
      const before = pictures[at - 1] ?? picture;
      const moves = places.some((index) => Math.abs((picture[index] ?? 0) - (before[index] ?? 0)) > 20);
      now = moves ? 0 : now + 1;
      longest = Math.max(longest, now);
    }
    return longest * step;
  };
  return Object.fromEntries(
    Object.entries<readonly number[]>(parts).map(([name, part]) => [name, standstill(part)]),
  ) as Record<Name, number>;
}

/** The colour at a place of the picture, in shares of its size, for each half second: red, green and blue. */
export function coloursAt(path: string, x: number, y: number) {
  const place = `crop=8:8:iw*${String(x)}:ih*${String(y)},scale=1:1:flags=area`;
  const raw = ["-v", "error", "-i", path, "-vf", `fps=2,${place},format=rgb24`, "-f", "rawvideo", "-"];
  const film = execFileSync("ffmpeg", raw);
  return Array.from({ length: film.length / 3 }, (_, at) => [...film.subarray(3 * at, 3 * at + 3)]);
}

export function picturesOf(path: string) {
  const asked = ["-select_streams", "v", "-show_entries", "packet=pts_time:stream=width,height", "-of", "json", path];
  const { packets, streams } = JSON.parse(execFileSync("ffprobe", ["-v", "error", ...asked]).toString()) as {
    packets: { pts_time: string }[];
    streams: { width: number; height: number }[];
  };
  const times = packets.map(({ pts_time }) => Number(pts_time)).sort((a, b) => a - b);
  const gaps = times.slice(1).map((time, index) => time - (times[index] ?? 0));
  const length = gaps.reduce((sum, gap) => sum + gap, 0);
  const size = streams.map(({ width, height }) => `${String(width)}x${String(height)}`).join();
  return { rate: gaps.length / length, gap: Math.max(...gaps) * 1000, size };
}

/** Seconds by which pictures lag behind: a tone of 880 Hz and a white picture in a part, [x, y, w, h], are one. */
export function delayOfPicture(path: string, [x, y, w, h]: readonly [number, number, number, number]) {
  const raw = (...values: string[]) =>
    execFileSync("ffmpeg", ["-v", "error", "-i", path, ...values, "-"], { maxBuffer: 1e9 });
  const rate = 60;
  const part = `crop=iw*${String(w)}:ih*${String(h)}:iw*${String(x)}:ih*${String(y)}`;
  const picture = raw("-vf", `${part},scale=1:1,format=gray,fps=${String(rate)}`, "-f", "rawvideo");
  const samples = 8000;
  const tone = "bandpass=f=880:width_type=h:w=200"; // others may speak meanwhile
  const sound = raw("-af", `${tone},${tone}`, "-ac", "1", "-ar", String(samples), "-f", "s8");
  const onsets = (values: readonly number[], most: number, perSecond: number) => {
    const times: number[] = [];
    for (const [index, value] of values.entries())
      if (value > most && index / perSecond - (times.at(-1) ?? -1) > 0.5) times.push(index / perSecond);
    return times;
  };
  const beeps = onsets([...new Int8Array(sound)].map(Math.abs), 10, samples);
  const blinks = onsets([...picture], 128, rate);
  const delays = blinks.map(
    (blink) => blink - beeps.reduce((a, b) => (Math.abs(b - blink) < Math.abs(a - blink) ? b : a), -9),
  );
  return delays.sort((a, b) => a - b)[Math.floor(delays.length / 2)] ?? NaN;
}
