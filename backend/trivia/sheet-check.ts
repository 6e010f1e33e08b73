/*
 * Reads the rows of a question sheet and judges them, without storing or fetching anything.
 * `readRow` turns one row into a question with the files to fetch for it, or into a text that says
 * what is wrong; the first problem found is the one told. `judgeRows` runs it over a whole sheet
 * and also marks questions that occur already. Both compare texts through `wordsOf`, so case and
 * spacing make no difference.
 */
import * as v from "valibot";
import { clipProblem } from "../../protocol/question-clip.ts";
import { answerTimeOf, type JudgedRow, type SheetRow } from "../../protocol/question-sheet.ts";
import {
  type AnswerLetter,
  answerLetters,
  type MediaSlot,
  newQuestion,
  type NewQuestion,
  optionOf,
  pictureOf,
  tidied,
} from "../../protocol/trivia-question.ts";

/** The columns with addresses of files, and the slots that these fill. */
const links = [
  ["questionImage", "questionText", "Question Image"],
  ["questionVideo", "questionTextVideo", "Question Video"],
  ["optionAImage", "optionA", "Option A Image"],
  ["optionBImage", "optionB", "Option B Image"],
  ["optionCImage", "optionC", "Option C Image"],
  ["optionDImage", "optionD", "Option D Image"],
] as const;

export interface OutsideFile {
  slot: MediaSlot;
  /** The column in which it stands. */
  column: string;
  /**
   * Trimmed, and an http or https address by the time `readRow` returns it.
   */
  address: string;
}

/** A question of a row, and the files to fetch for it. */
export interface ReadRow {
  question: NewQuestion;
  /**
   * Lacks the address of a stream, which stands in the question itself.
   */
  files: OutsideFile[];
}

/**
 * "Which  ONE?" and " which one?" both become "which one?"; an empty cell becomes "".
 */
const wordsOf = (text: string | null) => (text ?? "").toLowerCase().replace(/\s+/g, " ").trim();
const isWebAddress = (text: string) => URL.canParse(text) && /^https?:$/.test(new URL(text).protocol);
/**
 * Looks at the path alone, so a query after ".m3u8" does no harm. `new URL` throws on a malformed
 * address, so `isWebAddress` must have passed first.
 */
const isStream = (address: string) => new URL(address).pathname.endsWith(".m3u8");

/** "0:01:30" as "00:01:30"; null for an empty cell. */
function momentOf(cell: string | null) {
  if (!cell) return null;
  // "1:30" has no hours and becomes "00:01:30". A cell of another form is returned unchanged, for
  // the later checks to judge.
  const [, hours = "0", minutes = "", seconds = ""] = /^(?:(\d{1,2}):)?(\d{1,2}):(\d{2})$/.exec(cell) ?? [];
  return minutes ? [hours, minutes, seconds].map((part) => part.padStart(2, "0")).join(":") : cell;
}

/** The letter of the right answer. Hosts write it, or the option's own words. */
function letterOf(row: SheetRow) {
  const written = wordsOf(row.correctOption);
  const isMeant = (letter: AnswerLetter) => letter.toLowerCase() === written;
  // Without the test for "", an empty cell would match the first blank option.
  const isSaid = (letter: AnswerLetter) => written !== "" && wordsOf(row[pictureOf(letter)]) === written;
  // Letters go before words: "B" means option B even if option A reads "b".
  return answerLetters.find(isMeant) ?? answerLetters.find(isSaid);
}

/** The question in a row, or a text for the host that says what is wrong. */
export function readRow(row: SheetRow): ReadRow | string {
  const time = typeof row.time === "number" ? row.time : answerTimeOf(row.time ?? "");
  if (time === null) return `The time “${row.time ?? ""}” can't be read. Write 30 Sec, 2 Min or 1 Min 30 Sec`;
  const files = links.flatMap(([field, slot, column]) => {
    const address = row[field]?.trim();
    return address ? { slot, column, address } : [];
  });
  const wrong = files.find(({ address }) => !isWebAddress(address));
  if (wrong) return `${wrong.column}: “${wrong.address}” isn't a web address`;
  const correctOption = letterOf(row);
  // An empty cell passes here, and `newQuestion` refuses it with its own message.
  if (row.correctOption?.trim() && !correctOption)
    return `Correct Option: “${row.correctOption}” is none of the options. Write its letter`;
  const video = files.find(({ slot }) => slot === "questionTextVideo")?.address;
  // A stream is kept as an address in `questionVideo`; another video counts as "local" and its
  // file is fetched.
  const stream = video && isStream(video) ? video : null;
  const [startTimeDuration, endTimeDuration] = [momentOf(row.startTime), momentOf(row.endTime)];
  // A clip needs a video and both moments. If one of them is missing, the others are left out of
  // the question without a message.
  const hasClip = !!video && !!startTimeDuration && !!endTimeDuration;
  const read = v.safeParse(newQuestion, {
    eventId: row.eventId,
    triviaType: row.triviaType,
    ...Object.fromEntries(
      (["questionText", "optionA", "optionB", "optionC", "optionD"] as const).map((name) => [
        name,
        tidied(row[name] ?? ""),
      ]),
    ),
    correctOption,
    time,
    questionVideoMediaType: stream ? "m3u8" : video ? "local" : null,
    questionVideo: stream,
    ...(hasClip && { startTimeDuration, endTimeDuration }),
  });
  if (!read.success) return read.issues[0].message;
  const question = read.output;
  // A valid letter isn't enough: "C" with an empty option C is refused here.
  if (!optionOf(question, question.correctOption)) return `Option ${question.correctOption} is blank`;
  const problem = hasClip && clipProblem(startTimeDuration, endTimeDuration, Infinity);
  return problem || { question, files: files.filter(({ address }) => address !== stream) };
}

/** Reads all rows, in order. `known`: questions that the event has already. */
export function judgeRows(rows: readonly SheetRow[], known: readonly { questionText: string }[]): JudgedRow[] {
  const seen = new Set(known.map(({ questionText }) => wordsOf(questionText)));
  return rows.map((row) => {
    const read = readRow(row);
    const words = wordsOf(row.questionText);
    // Blank questions don't count as duplicates of each other.
    const duplicateRow = words && seen.has(words) ? 1 : 0;
    const problem = typeof read === "string" ? read : "";
    // Only good rows are remembered, so a corrected row below a faulty one with the same question
    // isn't marked as its duplicate.
    if (!problem) seen.add(words);
    return { ...row, validRow: problem ? 0 : 1, duplicateRow, problem };
  });
}
