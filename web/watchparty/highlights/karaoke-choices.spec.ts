/*
 * Checks which link, title and statuses come from a chosen part and singer.
 */
import { expect, it } from "vitest";
import { choiceOf } from "./karaoke-choices.ts";

// A clip's file replaces "ev.m3u8" in the same folder: "A B" gives "_A B.m3u8", with the space
// still unescaped.
it.each([
  ["", "", "https://streams.example.com/rec/ev.m3u8", "Full Event"],
  ["all", "", "https://streams.example.com/rec/_KARAOKE.m3u8", "All performances"],
  ["TriviaAll", "", "https://streams.example.com/rec/_Trivia 1_Trivia 2.m3u8", "Full Trivia"],
  ["player", "A B", "https://streams.example.com/rec/_A B.m3u8", "A B"],
] as const)("finds what %s %s stands for beside the night's own playlist", (part, singer, link, title) => {
  expect(choiceOf("https://streams.example.com/rec/ev.m3u8", part, singer)).toMatchObject({
    watchPartyLink: link,
    watchpartyLinkStatus: part,
    currentTeamPlayingplayerNameStatus: singer,
    karaokeIndexCurrentValue: title,
  });
});
