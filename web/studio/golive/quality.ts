/** The least that a picture may weigh, in kbit/s. */
export const leastBitrate = 500;
/** The part of a slow line that the picture may take, so that the sound and what it falls behind by have room. */
const bearable = 0.7;

/** Size, rate and bitrate of a stream. */
export interface QualityPreset {
  id: string;
  label: string;
  width: number;
  height: number;
  fps: number;
  /** The picture's highest bitrate, in kbit/s. */
  maxBitrate: number;
}

/** In the order of the menu, which isn't that of their cost. */
export const QUALITY_PRESETS: readonly QualityPreset[] = [
  { id: "720p30", label: "720p - 30 fps", width: 1280, height: 720, fps: 30, maxBitrate: 4500 },
  { id: "720p60", label: "720p - 60 fps", width: 1280, height: 720, fps: 60, maxBitrate: 6500 },
  { id: "1080p30", label: "1080p - 30 fps", width: 1920, height: 1080, fps: 30, maxBitrate: 8000 },
  { id: "1080p60", label: "1080p - 60 fps (max)", width: 1920, height: 1080, fps: 60, maxBitrate: 12_000 },
  { id: "1440p30", label: "1440p - 30 fps (experimental)", width: 2560, height: 1440, fps: 30, maxBitrate: 16_000 },
];

export const presetOf = (id: string) => QUALITY_PRESETS.find((preset) => preset.id === id);

export const DEFAULT_QUALITY_PRESET = presetOf("720p30") as QualityPreset;

const manyProcessors = 16;

/** The first quality for "auto", by the computer. */
export const pickAutoPreset = (processors = navigator.hardwareConcurrency || 4) =>
  presetOf(processors >= manyProcessors ? "1080p30" : "720p30") ?? DEFAULT_QUALITY_PRESET;

const loadOf = ({ width, height, fps }: QualityPreset) => width * height * fps;

const byLoad = (one: QualityPreset, other: QualityPreset) => loadOf(one) - loadOf(other);

/** The next cheaper quality, never with a larger picture. */
export const cheaperPreset = (from: QualityPreset) =>
  QUALITY_PRESETS.filter((one) => one.width <= from.width && one.height <= from.height && loadOf(one) < loadOf(from))
    .sort(byLoad)
    .at(-1);

/** The same quality at a bitrate that the line carries; none if it carries this one, or no picture at all. */
export function slowerPreset(from: QualityPreset, lineKbps: number): QualityPreset | undefined {
  const maxBitrate = Math.max(leastBitrate, Math.round(bearable * lineKbps));
  return lineKbps && maxBitrate < from.maxBitrate ? { ...from, maxBitrate } : undefined;
}

/** Whether the quality had to be reduced to what the line carries. */
export const isSlowed = ({ id, maxBitrate }: QualityPreset) => maxBitrate < (presetOf(id)?.maxBitrate ?? 0);

/** The next better quality, up to the ceiling. Without one, at most four times the cost. */
export function betterPreset(from: QualityPreset, ceiling?: QualityPreset | null) {
  const most = ceiling ? loadOf(ceiling) : 4 * loadOf(from);
  return QUALITY_PRESETS.filter((one) => loadOf(one) > loadOf(from) && loadOf(one) <= most).sort(byLoad)[0];
}
