import type { QualityPreset } from "./quality.ts";

export type OutputState = "idle" | "connecting" | "starting" | "live" | "error";

/** One way to send the composed stream to a platform. */
export interface Output {
  readonly state: OutputState;
  /** What last went wrong, in words for the user. */
  readonly error: string;
  /** The upload in the last seconds; 0 while unknown. */
  readonly uploadKbps: number;
  /** Bytes since its last start. */
  readonly bytesSent: number;
  /** Why the line can't carry the stream; null while it can. */
  troubleOf(preset: QualityPreset): string | null;
  /** What the line carries, while viewers fall further and further behind; 0 where the browser follows the line. */
  readonly lineKbps: number;
  stop(): Promise<void>;
}

/** For a start that the user has stopped, of which nobody has to be told. */
export const stopped = () => new DOMException("The stream was stopped", "AbortError");

export const wasStopped = (error: unknown) => error instanceof DOMException && error.name === "AbortError";
