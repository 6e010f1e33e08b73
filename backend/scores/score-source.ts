/** The query with which the overlay page was opened. */
export interface MatchQuery {
  clubId?: string | undefined;
  matchId?: string | undefined;
  fixtureId?: string | undefined;
  /** The panel to show, for the sample match. */
  view?: string | undefined;
}

/** Tells how matches stand, in the form of `protocol/live-scores.ts`. */
export interface ScoreSource {
  overlay(query: MatchQuery): Promise<unknown>;
  charts(query: MatchQuery): Promise<unknown>;
  /** A picture from the service. Rejects when there is none. */
  picture(path: string): Promise<{ type: string; bytes: Uint8Array<ArrayBuffer> }>;
}
