import { betterPreset, cheaperPreset, type QualityPreset } from "./quality.ts";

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
}

export interface QualityStep {
  preset: QualityPreset;
  /** The text for the list of events. */
  text: string;
  kind: "info" | "warn";
}

/** Finds the quality that computer and line can bear: down after a bad time, and up once after a long good one. */
export class AutomaticQuality {
  adaptiveQuality = true;
  /** The best quality that a step up may reach. */
  qualityCeiling: QualityPreset | null = null;
  /** The name of the quality to which it had to be reduced. */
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
    if (!this.adaptiveQuality || now - this.#changedAt < pause) return null;
    if (observed.isUnsettled) {
      this.#badSince = this.#goodSince = 0;
      return null;
    }
    const { preset, fps, uplinkTrouble } = observed;
    const isFluid = fps >= enoughPictures * preset.fps;
    if (isFluid && !uplinkTrouble) {
      this.#badSince = 0;
      return this.#considerImproving(now, observed);
    }
    this.#goodSince = 0;
    this.#badSince ||= now;
    const cheaper = cheaperPreset(preset);
    if (now - this.#badSince < badSpell || !cheaper) return null;
    this.changed(now);
    this.#hasBackedOff = true;
    this.autoReducedTo = cheaper.label;
    const reason = isFluid
      ? uplinkTrouble
      : `This computer makes ${String(fps)}/${String(preset.fps)} pictures a second`;
    return { preset: cheaper, text: `${reason ?? ""} - lowered to ${cheaper.label}`, kind: "warn" };
  }

  #considerImproving(now: number, { preset, mayRise }: Observation): QualityStep | null {
    if (this.#hasBackedOff || !mayRise) {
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
