import type { QualityPreset } from "./quality.ts";

export type OutputState = "idle" | "connecting" | "starting" | "live" | "error";

/** A way for the composed stream to a platform. */
export interface Output {
  readonly state: OutputState;
  /** What went wrong last, in words for the user. */
  readonly error: string;
  /** Of the last seconds; 0 while unknown. */
  readonly uploadKbps: number;
  /** Since its last start. */
  readonly bytesSent: number;
  /** What tells that the line can't carry the stream; nothing while it can. */
  troubleOf(preset: QualityPreset): string | null;
  stop(): Promise<void>;
}

/** A start that its user has stopped: nobody needs to be told. */
export const stopped = () => new DOMException("The stream was stopped", "AbortError");

export const wasStopped = (error: unknown) => error instanceof DOMException && error.name === "AbortError";
