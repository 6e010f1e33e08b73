import { clockTime } from "./transcript-times.ts";

/** Words too common to say what a meeting was about. */
export const STOPWORDS = new Set(
  (
    "about after again all also and any are because been before being but can could did does doing done don down for " +
    "from get gets getting goes going gonna good got great had has have having her here him his how into its just " +
    "know let like little look lot make many maybe mean might more most much must need not now off okay one only " +
    "other our out over people please put quite really right said same say see she should some something sort still " +
    "such sure take than thank thanks that the their them then there these they thing things think this those though " +
    "time too two under until use very want was way well were what when where which while who why will with would " +
    "yeah yes yet you your"
  ).split(" "),
);

/** A text without what stands in angle brackets, and without white space around it. */
export const stripTags = (text: string | null | undefined) => (text ?? "").replace(/<[^<>]*>/g, "").trim();

export const countWords = (text: string | null | undefined) => stripTags(text).match(/\S+/g)?.length ?? 0;

/** The name of a speaker who isn't known. */
export const unknownSpeaker = "Unknown";

/** Lines such as "[03:04:05 PM] Ana: Hello". */
export const captionLinesToText = (lines: readonly { time: number; peerName: string; message: string }[]) =>
  lines
    .map(({ time, peerName, message }) => `[${clockTime(time)}] ${peerName || unknownSpeaker}: ${stripTags(message)}`)
    .join("\n");

export const makeId = (prefix: string) =>
  `${prefix}-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 7)}`;
