import { factOf, knownFactsOf, readSpokenLine, taskOf } from "../../protocol/summary-prompt.ts";

interface Sentence {
  speaker: string;
  text: string;
  words: Set<string>;
}

/** Fewer say too little about a meeting. */
const fewest = 20;
const mostSentences = 10_000;
/** Who shares a word with many others says nothing special. */
const mostWithWord = 12;
const unspaced = /[\u0E00-\u0E7F\u3040-\u30FF\u3400-\u9FFF]/;
const segmenter = new Intl.Segmenter(undefined, { granularity: "word" });

/** Answers a question about a meeting as a language model would, but only with what was said: nothing is made up. */
export function answerWithoutModel(prompt: string, conversation: string) {
  const lines = conversation.split("\n").flatMap((line) => readSpokenLine(line) ?? []);
  return JSON.stringify(answers[taskOf(prompt)]?.(prompt, lines) ?? {});
}

type Line = NonNullable<ReturnType<typeof readSpokenLine>>;
const speakersOf = (lines: Line[]) => [...new Set(lines.map(({ speaker }) => speaker))];

const answers: Partial<Record<string, (prompt: string, lines: Line[]) => object>> = {
  PLAN: (prompt, lines) => ({
    knowledge: {
      meetingTitle: factOf(prompt, "title"),
      meetingDate: factOf(prompt, "date"),
      meetingTime: factOf(prompt, "time"),
      participantsHeard: speakersOf(lines).join(", "),
    },
    executionPlan: [],
  }),

  MEETING_OVERVIEW: (prompt) => {
    const { meetingTitle, meetingDate, meetingTime, participantsHeard } = knownFactsOf(prompt);
    return { meetingTitle, date: meetingDate, time: meetingTime, participantsHeard };
  },

  EXEC_SUMMARY: (_, lines) => {
    const sentences = sentencesOf(lines);
    if (sentences.length < fewest)
      return { sufficient: false, recognizedStatements: keySentences(sentences, 5).map(({ text }) => text) };
    const quotes = keySentences(sentences, Math.min(7, Math.max(5, Math.round(sentences.length / 40))));
    return {
      summary: [`${count(speakersOf(lines).length, "person", "people")} spoke for ${lengthOf(lines)}.`],
      keyTakeaways: quotes.map(({ speaker, text }) => `“${text}” ${speaker}`),
      badges: [{ label: "Picked from the transcript, no AI", tone: "info" }],
    };
  },
};

const count = (number: number, one: string, many: string) => `${String(number)} ${number === 1 ? one : many}`;

function lengthOf(lines: Line[]) {
  const [seconds = 0, minutes = 0, hours = 0] = (lines.at(-1)?.time ?? "").split(":").map(Number).reverse();
  return count(Math.max(1, Math.round(hours * 60 + minutes + seconds / 60)), "minute", "minutes");
}

function sentencesOf(lines: Line[]): Sentence[] {
  const sentences = lines.flatMap(({ speaker, text }) =>
    text
      .split(/(?<=[.!?।؟])\s+|(?<=[。！？])(?=\S)/)
      .map((sentence) => ({ speaker, text: sentence, words: wordsOf(sentence) })),
  );
  return sentences.slice(0, mostSentences);
}

function wordsOf(text: string) {
  const lower = text.toLowerCase();
  if (!unspaced.test(lower)) return new Set(lower.match(/[\p{L}\p{M}\p{N}']+/gu));
  return new Set(Array.from(segmenter.segment(lower)).flatMap((part) => (part.isWordLike ? part.segment : [])));
}

/**
 * The sentences that most others have to do with, by the rare words that they share, as they were said and in their
 * order. None says the same as another.
 */
function keySentences(all: Sentence[], count: number) {
  const telling = all.filter(({ text, words }) => words.size >= 5 && text.length <= 240);
  const candidates = telling.length >= count ? telling : all;
  const places = new Map<string, number[]>();
  for (const [place, { words }] of candidates.entries())
    for (const word of words) places.set(word, [...(places.get(word) ?? []).slice(0, mostWithWord), place]);

  const links = candidates.map(() => new Map<number, number>());
  for (const sharing of places.values()) {
    if (sharing.length > mostWithWord) continue;
    const weight = Math.log(candidates.length / sharing.length) ** 2;
    for (const one of sharing)
      for (const other of sharing) if (one !== other) links[one]?.set(other, (links[one].get(other) ?? 0) + weight);
  }
  const totals = links.map((link) => link.values().reduce((sum, weight) => sum + weight, 0));
  let ranks = candidates.map(() => 1);
  for (let round = 0; round < 20; round++) {
    const next = candidates.map(() => 0.15);
    for (const [one, link] of links.entries())
      for (const [other, weight] of link)
        next[other] = (next[other] ?? 0) + (0.85 * (ranks[one] ?? 0) * weight) / (totals[one] || 1);
    ranks = next;
  }
  const rankOf = new Map(candidates.map((sentence, place) => [sentence, ranks[place] ?? 0]));

  const isRare = (word: string) => (places.get(word)?.length ?? 0) <= mostWithWord;
  const areAlike = (one: Sentence, other: Sentence) => {
    const [rare, shared] = [[...one.words].filter(isRare), [...other.words].filter(isRare)];
    return rare.filter((word) => shared.includes(word)).length * 2 > Math.min(rare.length, shared.length);
  };
  const chosen: Sentence[] = [];
  const best = candidates.toSorted((a, b) => (rankOf.get(b) ?? 0) - (rankOf.get(a) ?? 0));
  for (const sentence of best)
    if (chosen.length < count && !chosen.some((other) => areAlike(sentence, other))) chosen.push(sentence);
  return candidates.filter((sentence) => chosen.includes(sentence));
}
