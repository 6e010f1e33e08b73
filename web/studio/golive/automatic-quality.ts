import { betterPreset, cheaperPreset, type QualityPreset, slowerPreset } from "./quality.ts";
import { uploadLabel } from "./stream-labels.ts";

const pause = 15_000;
const badSpell = 5000;
const goodSpell = 30_000;
const enoughPictures = 0.8;

/** How a stream does at this moment. */
export interface Observation {
  preset: QualityPreset;
  /** Pictures in the last second. */
  fps: number;
  /** Whether line and encoder have room for more, and no viewer would see a break. */
  mayRise: boolean;
  /** Whether nothing can be said, as an output has just begun or failed. */
  isUnsettled: boolean;
  /** Why the line can't carry the stream; null while it can. */
  uplinkTrouble: string | null;
  /** What the line carries, while viewers fall further and further behind; otherwise 0. */
  lineKbps: number;
}

export interface QualityStep {
  preset: QualityPreset;
  /** The text for the list of events. */
  text: string;
  kind: "info" | "warn";
}

/**
 * Finds the quality that computer and line can bear: down after a bad time, and up once after a long good one. Where no
 * smaller one is left, or the host has chosen this one, a slow line gets it at a lower bitrate, before it breaks.
 */
export class AutomaticQuality {
  /** Whether the size may change, too. */
  adaptiveQuality = true;
  /** The best quality that a step up may reach. */
  qualityCeiling: QualityPreset | null = null;
  /** The name of the quality, or the bitrate, to which it had to be reduced. */
  autoReducedTo = "";
  #hasBackedOff = false;
  #badSince = 0;
  #goodSince = 0;
  #changedAt = 0;

  /** Begins again with a new stream, which may be raised again. */
  startAnew(now: number) {
    this.#hasBackedOff = false;
    this.changed(now);
  }

  /** Waits after a start or another quality, as the first seconds tell nothing. */
  changed(now: number) {
    this.#changedAt = now;
    this.#badSince = this.#goodSince = 0;
  }

  /** Looks at the stream, once a second, and returns a change of quality, if any. */
  adaptQuality(now: number, observed: Observation): QualityStep | null {
    if (now - this.#changedAt < pause) return null;
    if (observed.isUnsettled) {
      this.#badSince = this.#goodSince = 0;
      return null;
    }
    const { preset, fps, uplinkTrouble, lineKbps } = observed;
    const isFluid = fps >= enoughPictures * preset.fps;
    if (isFluid && !uplinkTrouble) {
      this.#badSince = 0;
      return this.#considerImproving(now, observed);
    }
    this.#goodSince = 0;
    this.#badSince ||= now;
    const smaller = this.adaptiveQuality ? cheaperPreset(preset) : undefined;
    const lower = smaller ?? slowerPreset(preset, lineKbps);
    if (now - this.#badSince < badSpell || !lower) return null;
    this.changed(now);
    this.#hasBackedOff = true;
    this.autoReducedTo = smaller ? smaller.label : uploadLabel(lower.maxBitrate);
    const isLineSlow = isFluid || !smaller;
    const reason = isLineSlow
      ? uplinkTrouble
      : `This computer makes ${String(fps)}/${String(preset.fps)} pictures a second`;
    return { preset: lower, text: `${reason ?? ""} - lowered to ${this.autoReducedTo}`, kind: "warn" };
  }

  #considerImproving(now: number, { preset, mayRise }: Observation): QualityStep | null {
    if (!this.adaptiveQuality || this.#hasBackedOff || !mayRise) {
      this.#goodSince = 0;
      return null;
    }
    this.#goodSince ||= now;
    const better = betterPreset(preset, this.qualityCeiling);
    if (now - this.#goodSince < goodSpell || !better) return null;
    this.changed(now);
    this.autoReducedTo = "";
    return { preset: better, text: `Connection is comfortable - raised to ${better.label}`, kind: "info" };
  }
}
