import type { Clip } from "../../protocol/match-clips.ts";

/** Plays what is chosen in a score card, for everybody or only for its viewer. */
export interface ClipPlayer {
  /** Whether the user may choose. Everybody can read the score card. */
  readonly mayChoose: boolean;
  playClip(clip: Clip): Promise<void>;
}
