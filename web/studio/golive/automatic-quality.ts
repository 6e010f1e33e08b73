import { betterPreset, cheaperPreset, type QualityPreset } from "./quality.ts";

const pause = 15_000;
const badSpell = 5000;
const goodSpell = 30_000;
const enoughPictures = 0.8;

/** How a stream does just now. */
export interface Observation {
  preset: QualityPreset;
  /** Pictures that were made in the last second. */
  fps: number;
  /** Line and encoder have room for more, and nobody who watches would see a break. */
  mayRise: boolean;
  /** An output begins, or has failed: nothing can be said. */
  isUnsettled: boolean;
  /** What tells that the line can't carry the stream; nothing while it can. */
  uplinkTrouble: string | null;
}

export interface QualityStep {
  preset: QualityPreset;
  /** For the list of what happened. */
  text: string;
  kind: "info" | "warn";
}

/** Finds the quality that computer and line can bear: down after a bad spell, and up once after a long good one. */
export class AutomaticQuality {
  adaptiveQuality = true;
  /** The best that a step up may reach. */
  qualityCeiling: QualityPreset | null = null;
  /** Label of the quality that it had to come down to. */
  autoReducedTo = "";
  #hasBackedOff = false;
  #badSince = 0;
  #goodSince = 0;
  #changedAt = 0;

  /** A stream begins: it may be raised again. */
  startAnew(now: number) {
    this.#hasBackedOff = false;
    this.changed(now);
  }

  /** Pictures begin, or come in another quality from now on: the first seconds tell nothing. */
  changed(now: number) {
    this.#changedAt = now;
    this.#badSince = this.#goodSince = 0;
  }

  /** For a look once a second. */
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
