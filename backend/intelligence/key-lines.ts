/*
 * Answers questions about a meeting without a language model. The task named in the prompt picks a
 * function from a table, which draws on facts in the prompt, on the spoken lines or on both. For a
 * summary, the lines are cut into sentences with their words, and these words decide which
 * sentences are quoted. The answer leaves as JSON text, `{}` for a task that the table lacks.
 */
import { factOf, knownFactsOf, readSpokenLine, taskOf } from "../../protocol/summary-prompt.ts";

interface Sentence {
  speaker: string;
  text: string;
  /**
   * Distinct and mostly in lower case, so a word said twice in a sentence counts once.
   */
  words: Set<string>;
}

/** The fewest sentences that say enough about a meeting. */
const fewest = 20;
/**
 * Later sentences are left out, which bounds the ranking. The speakers and the length still come
 * from all lines.
 */
const mostSentences = 10_000;
const unspaced = /[\u0E00-\u0E7F\u3040-\u30FF\u3400-\u9FFF]/;
const segmenter = new Intl.Segmenter(undefined, { granularity: "word" });

/**
 * Answers a question about a meeting as a chat service would, but only with sentences that were said. The `note` tells
 * the summary's readers why no service did.
 */
export function answerWithoutModel(prompt: string, conversation: string, note = "") {
  const lines = conversation.split("\n").flatMap((line) => readSpokenLine(line) ?? []);
  return JSON.stringify(answers[taskOf(prompt)]?.(prompt, lines, note) ?? {});
}

/** Whether the answer has to be read out of the conversation. The other questions hold their answer themselves. */
export const readsConversation = (task: string) => task === "PLAN" || task === "EXEC_SUMMARY";

type Line = NonNullable<ReturnType<typeof readSpokenLine>>;
const speakersOf = (lines: Line[]) => [...new Set(lines.map(({ speaker }) => speaker))];

const answers: Partial<Record<string, (prompt: string, lines: Line[], note: string) => object>> = {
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

  EXEC_SUMMARY: (_, lines, note) => {
    const sentences = sentencesOf(lines);
    if (sentences.length < fewest)
      return { sufficient: false, recognizedStatements: keySentences(sentences, 5).map(({ text }) => text) };
    // Five quotes, six from 220 sentences on, and seven from 260: 260 / 40 is 6.5, which rounds
    // up.
    const quotes = keySentences(sentences, Math.min(7, Math.max(5, Math.round(sentences.length / 40))));
    return {
      summary: [
        `${count(speakersOf(lines).length, "person", "people")} spoke for ${lengthOf(lines)}.`,
        ...(note ? [note] : []),
      ],
      keyTakeaways: quotes.map(({ speaker, text }) => `“${text}” ${speaker}`),
      badges: [{ label: "Picked from the transcript, no AI", tone: "info" }],
    };
  },
};

const count = (number: number, one: string, many: string) => `${String(number)} ${number === 1 ? one : many}`;

function lengthOf(lines: Line[]) {
  // Reversed, so that hours may be missing: "06:10" gives 10 seconds and 6 minutes, which round to
  // 6 minutes. Without lines all are 0, and the answer is still 1 minute.
  const [seconds = 0, minutes = 0, hours = 0] = (lines.at(-1)?.time ?? "").split(":").map(Number).reverse();
  return count(Math.max(1, Math.round(hours * 60 + minutes + seconds / 60)), "minute", "minutes");
}

function sentencesOf(lines: Line[]): Sentence[] {
  // A full stop ends a sentence only if a space follows, so "3.5" stays whole. The wide marks need
  // no space.
  const sentences = lines.flatMap(({ speaker, text }) =>
    text
      .split(/(?<=[.!?।؟])\s+|(?<=[。！？])(?=\S)/)
      .map((sentence) => ({ speaker, text: sentence, words: wordsOf(sentence) })),
  );
  return sentences.slice(0, mostSentences);
}

function wordsOf(text: string) {
  const lower = text.toLowerCase();
  // A text without letters or digits matches null, which makes an empty set.
  if (!unspaced.test(lower)) return new Set(lower.match(/[\p{L}\p{M}\p{N}']+/gu));
  return new Set(Array.from(segmenter.segment(lower)).flatMap((part) => (part.isWordLike ? part.segment : [])));
}

/**
 * The sentences that have most to do with others, by words that come back but aren't everywhere. They stay as they were
 * said, in their order, and no two say the same.
 */
function keySentences(all: Sentence[], count: number) {
  const telling = all.filter(({ text, words }) => words.size >= 5 && text.length <= 240);
  // Short or very long sentences are used only if there are too few others.
  const candidates = telling.length >= count ? telling : all;
  const uses = new Map<string, number>();
  for (const { words } of candidates) for (const word of words) uses.set(word, (uses.get(word) ?? 0) + 1);
  // Zero for a word in one sentence and for a word in all of them. Among 1000 sentences, one that
  // is in 10 weighs most.
  const weightOf = (word: string) => {
    const used = uses.get(word) ?? 1;
    return Math.log(used) * Math.log(candidates.length / used) ** 2;
  };
  const ranks = new Map(
    candidates.map((sentence) => {
      // The root keeps long sentences from winning by length alone. Without words the divisor is
      // 1, as 0 / 0 would give NaN and upset the sorting.
      const weight = [...sentence.words].reduce((sum, word) => sum + weightOf(word), 0);
      return [sentence, weight / Math.sqrt(sentence.words.size || 1)];
    }),
  );

  // Common words would make unrelated sentences look alike. The limit is 12 uses up to 600
  // candidates, and 2% of them beyond.
  const isRare = (word: string) => (uses.get(word) ?? 0) <= Math.max(12, candidates.length / 50);
  const rareOf = ({ words }: Sentence) => [...words].filter(isRare);
  // Alike means sharing more than half of the rare words of the one that has fewer: with 4 and 6,
  // three shared words are enough and two aren't.
  const areAlike = (one: Sentence, other: Sentence) => {
    const [words, others] = [rareOf(one), rareOf(other)];
    return words.filter((word) => other.words.has(word)).length * 2 > Math.min(words.length, others.length);
  };
  const chosen: Sentence[] = [];
  for (const sentence of candidates.toSorted((a, b) => (ranks.get(b) ?? 0) - (ranks.get(a) ?? 0))) {
    if (chosen.length === count) break;
    if (!chosen.some((other) => areAlike(sentence, other))) chosen.push(sentence);
  }
  // The sorting made a copy, so `candidates` still has the order in which people spoke.
  return candidates.filter((sentence) => chosen.includes(sentence));
}
