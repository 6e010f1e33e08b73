/*
 * Feeds the interleaved captions of four speakers to `takeCaption` and checks the transcript and
 * the number of lines that brought news.
 */
import { expect, it } from "vitest";
import type { ReceivedCaption } from "../../protocol/room/captions.ts";
import { type CaptionEntry, takeCaption } from "./caption-lines.ts";

const said = (peerName: string, id: string, text: string, time: number, is_final = false): ReceivedCaption => ({
  id,
  peerId: peerName,
  peerName,
  text,
  is_final,
  time,
  group_id: null,
});

it("keeps every sentence once and in order while several people speak at once", () => {
  const entries: CaptionEntry[] = [];
  const news = [
    said("Ana", "a1", "If the", 10),
    said("Bo", "b1", "Then", 11),
    said("Ana", "a1", "If the date moves.", 12, true),
    said("Cy", "c1", "Huh", 13),
    said("Bo", "b1", "Then let us", 14),
    said("Ana", "a2", "Right", 15),
    said("Cy", "c1", "", 16), // a cough
    said("Ana", "a1", "If the date moves.", 17, true), // sent again
    said("Bo", "b1", "Then let us wait.", 18, true),
    said("Di", "d1", "Said while the connection was lost.", 12, true),
  ].filter((line) => takeCaption(entries, line));
  // Di's line comes last but began at 12, so it lands between Bo's 11 and Ana's 15. Cy's sentence
  // is gone, as its text became empty.
  expect(entries.map(({ peerName, message }) => `${peerName}: ${message}`)).toEqual([
    "Ana: If the date moves.",
    "Bo: Then let us wait.",
    "Di: Said while the connection was lost.",
    "Ana: Right",
  ]);
  // Of ten lines only Ana's repeated final one changes nothing; the empty one counts, since it
  // removes an entry.
  expect(news).toHaveLength(9);
});
