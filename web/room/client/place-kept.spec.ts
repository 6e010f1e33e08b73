/*
 * Checks that a place too large for session storage is still kept, without its longest part.
 */
import { afterEach, expect, it } from "vitest";
import { forgetPlace, keepPlace, keptPlace } from "./place-kept.ts";

afterEach(forgetPlace);

it("takes notes and drafts through a reload also when the day's transcript is too long for it", () => {
  const kept = { notes: "Ask Ana", transcript: "x".repeat(6_000_000), unsent: ["Hello"] };
  // Storing fails at first, so `keepPlace` tries again without `transcript`.
  keepPlace({ roomId: "100", peerId: "me", secret: "", isBroadcaster: false, kept, at: 0 });
  expect(keptPlace("100")?.kept).toEqual({ notes: "Ask Ana", unsent: ["Hello"] });
});
