/*
 * Checks that one clip gives matching file names, title, key and sentence, with and without a
 * running match, and that score cards are read leniently but refused if they hold no team's lists.
 */
import { expect, it } from "vitest";
import { parse, safeParse } from "valibot";
import { type Clip, clipFile, clipKey, clipSentence, clipTitle, NumberConvert } from "./match-clips.ts";
import { highlightScoreCard } from "./scorecard.ts";

const live = { matchId: "7", clubId: "3" };
const team = { team: "X", other: "Y", place: 2 };

// `number` counts from 0: 1 gives "id_2" and "2nd", while the key keeps the 1. Wickets are filed
// under the other team, Y, though the title names X. Only full highlights lose their "__20" in a
// running match.
it.each<[Clip, file: string, ofLiveMatch: string, title: string, key: string]>([
  [{ kind: "fullhighlights", ...team }, "_TEAM_2__20", "_TEAM_2_7_3", "X team's highlights", ""],
  [{ kind: "six", ...team }, "_SIX_X__20", "_SIX_X__20_7_3", "X team's sixes", ""],
  [{ kind: "allwicket", ...team }, "_WICKET_Y__20", "_WICKET_Y__20_7_3", "X team's wickets", ""],
  [
    { kind: "singleSix", player: "AC/DC", number: 1 },
    "_SIX_AC/DC__id_2__20",
    "_SIX_AC/DC__id_2__20_7_3",
    "AC/DC's 2nd six",
    "AC/DC_1",
  ],
  [{ kind: "playerRun", player: "P" }, "_SIX_P__FOUR_P__20", "_SIX_P__FOUR_P__20_7_3", "P's all runs", "P"],
  [
    { kind: "batsmanWicket", player: "P", number: true },
    "_BATSMANWICKET_P__20",
    "_BATSMANWICKET_P__20_7_3",
    "P's Wicket",
    "P_true",
  ],
])("files and names %o", (clip, file, ofLiveMatch, title, key) => {
  expect([clipFile(clip), clipFile(clip, live)]).toEqual([`/${file}.m3u8`, `/${ofLiveMatch}.m3u8`]);
  expect([clipTitle(clip), clipKey(clip)]).toEqual([title, key]);
  // The capital in "Wicket" matters: it picks out the batsman's single wicket, while a team's
  // "wickets" take "are".
  expect(clipSentence(clip)).toMatch(
    title.includes("nd six") || title.includes("Wicket") ? / is playing$/ : / are playing$/,
  );
});

it("counts in English", () => {
  // 11, 12, 13 and 111 end in "th" although their last digits are 1, 2 and 3.
  expect([1, 2, 3, 4, 11, 12, 13, 21, 22, 23, 111].map(NumberConvert).join(" ")).toBe(
    "1st 2nd 3rd 4th 11th 12th 13th 21st 22nd 23rd 111th",
  );
});

it("reads what it can of an odd score card, and refuses what is none", () => {
  const card = {
    "Harbour City": {
      Batsmen: [{ playerName: "<b>A</b>", totalruns: 0, nooffours: "3", noofSiXes: -2, Wickets: "1" }],
    },
  };
  // Runs become text and counts become numbers, with -2 raised to 0. Markup in names stays as it
  // is, and the absent bowlers become an empty list.
  expect(parse(highlightScoreCard, card)).toEqual([
    {
      name: "Harbour City",
      Batsmen: [{ playerName: "<b>A</b>", totalruns: "0", nooffours: 3, noofSiXes: 0, Wickets: true }],
      Bowlers: [],
    },
  ]);
  // The value goes along as the message, since a failure in the loop wouldn't otherwise tell which
  // one was accepted.
  for (const other of [{}, [], null, "cut o", { Team: 5 }, { Team: { Batsmen: {} } }])
    expect(safeParse(highlightScoreCard, other).success, JSON.stringify(other)).toBe(false);
});
