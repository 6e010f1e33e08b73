import * as v from "valibot";

/** Files of a recorded karaoke night: playlists of the whole and of its parts, and a list of its parts. */
export const nightFiles = {
  all: "/_KARAOKE.m3u8",
  TriviaPart1: "/_Trivia 1.m3u8",
  TriviaPart2: "/_Trivia 2.m3u8",
  TriviaAll: "/_Trivia 1_Trivia 2.m3u8",
  scoreCard: "/_ScoreCard.m3u8",
};
export const singerFile = (name: string) => `/_${name}.m3u8`;

const singersMember = "Singers";
const triviaMembers = ["Trivia 1", "Trivia 2"] as const;

export interface KaraokeNight {
  eventName: string;
  singers: readonly string[];
  hasTriviaPart1: boolean;
  hasTriviaPart2: boolean;
}

/** `{ "Friday karaoke": { "Singers": { "1": "Mia" }, "Trivia 1": {}, "Trivia 2": {} } }`: all parts by their places. */
export const nightDocument = v.pipe(
  v.record(v.string(), v.looseObject({ [singersMember]: v.record(v.string(), v.string()) })),
  v.transform((document): KaraokeNight | null => {
    const [[eventName, event] = []] = Object.entries(document);
    if (eventName === undefined || !event) return null;
    const [, second, third] = Object.keys(event);
    return {
      eventName,
      singers: Object.values(event[singersMember]),
      hasTriviaPart1: second === triviaMembers[0],
      hasTriviaPart2: third === triviaMembers[1],
    };
  }),
);

export const documentOf = ({ eventName, singers }: Pick<KaraokeNight, "eventName" | "singers">) => ({
  [eventName]: {
    [singersMember]: Object.fromEntries(singers.map((name, index) => [index + 1, name])),
    [triviaMembers[0]]: {},
    [triviaMembers[1]]: {},
  },
});
