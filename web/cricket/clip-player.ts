import type { Clip } from "../../protocol/match-clips.ts";

/** Plays what is chosen in a score card: for everybody, or for its viewer alone. */
export interface ClipPlayer {
  /** Everybody reads the score card; not everybody may choose. */
  readonly mayChoose: boolean;
  playClip(clip: Clip): Promise<void>;
}
