import * as v from "valibot";

/** How a film plays for a room: it stands at second `position` until the clock reads `startsAt`, and then runs. */
export const playback = v.object({ position: v.number(), startsAt: v.number(), isPlaying: v.boolean() });
export interface Playback extends v.InferOutput<typeof playback> {}

export const playingMode = v.picklist(["Play", "Pause"]);
export type PlayingMode = v.InferOutput<typeof playingMode>;

/** Milliseconds until every page has the picture ready. */
const lead = { sameFilm: 500, newFilm: 1500 };

/** The playback of an event that opens: at the beginning, so that nobody is late. */
export const atBeginning: Playback = { position: 0, startsAt: 0, isPlaying: false };

/** The second of the film when the room's clock reads `now`. */
export const positionAt = ({ position, startsAt, isPlaying }: Playback, now: number) =>
  isPlaying ? position + Math.max(0, now - startsAt) / 1000 : position;

/** What becomes of the playback when somebody steers the film. */
export type Change = (before: Playback, now: number) => Playback;

export const switchedTo =
  (mode: PlayingMode): Change =>
  (before, now) => {
    const isPlaying = mode === "Play";
    if (isPlaying === before.isPlaying) return before; // two pressed at once
    return { position: positionAt(before, now), startsAt: now + (isPlaying ? lead.sameFilm : 0), isPlaying };
  };

export const movedTo =
  (position: number): Change =>
  ({ isPlaying }, now) => ({ position, startsAt: now + lead.sameFilm, isPlaying });

/** Another film, from its beginning. */
export const begunAnew: Change = (_before, now) => ({ position: 0, startsAt: now + lead.newFilm, isPlaying: true });
