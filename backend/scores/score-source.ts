/** What the score's page was opened with. */
export interface MatchQuery {
  clubId?: string | undefined;
  matchId?: string | undefined;
  fixtureId?: string | undefined;
  /** Of the sample match any panel can be seen. */
  view?: string | undefined;
}

/** Tells how matches stand, in the form of `protocol/live-scores.ts`. */
export interface ScoreSource {
  overlay(query: MatchQuery): Promise<unknown>;
  charts(query: MatchQuery): Promise<unknown>;
  /** Rejects when there is none. */
  picture(path: string): Promise<{ type: string; bytes: Uint8Array<ArrayBuffer> }>;
}
