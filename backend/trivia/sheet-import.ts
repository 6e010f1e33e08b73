/*
 * Imports a checked sheet into an event: the good, new rows are stored first, and then their files
 * are fetched, a few at a time. A file that fails doesn't undo its question; it is named in
 * `missing` instead. Rows are judged again here against the event's present questions, so an
 * earlier verdict isn't relied on.
 */
import { judgeRows, readRow } from "./sheet-check.ts";
import type { SheetRow } from "../../protocol/question-sheet.ts";
import type { StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import type { OutsideFiles } from "../files/outside-files.ts";
import type { QuestionStore } from "./question-store.ts";

const atOnce = 4;
/** Milliseconds for fetching all files of a sheet, as its host waits. */
const timeLimit = 90_000;

/** Stores the good rows, and fetches their files. `missing` says which files couldn't be had, and why. */
export async function importRows(
  event: StoredEvent,
  rows: readonly SheetRow[],
  questions: QuestionStore,
  outsideFiles: OutsideFiles,
  /** Counts the bytes that `keep` stores. */
  shareDisk: (keep: () => Promise<number>) => Promise<void>,
) {
  const known = questions.questionsOf(event, "normal");
  const good = judgeRows(rows, known).filter(({ validRow, duplicateRow }) => validRow && !duplicateRow);
  // Stands before `addAll`, so a sheet that is too long is refused before any row is stored.
  questions.expectRoom(event, "normal", good.length);
  // `judgeRows` gives verdicts, not questions, so the good rows are read once more. The filter
  // tells the type checker that no texts remain.
  const read = good.map(readRow).filter((row) => typeof row !== "string");
  const stored = questions.addAll(
    event,
    read.map(({ question }) => question),
  );
  // Pairs questions and files by index, so `addAll` must return the questions in the order given.
  const wanted = stored.flatMap(({ questionId, questionText }, index) =>
    (read[index]?.files ?? []).map((file) => ({ ...file, questionId, questionText })),
  );

  const missing: string[] = [];
  const deadline = Date.now() + timeLimit;
  // One iterator shared by all fetchers: each takes the next file from it, so none is fetched
  // twice.
  const left = wanted.values();
  const fetchOneByOne = async () => {
    for (const { questionId, questionText, slot, column, address } of left) {
      try {
        // Checked only before a file is begun. Once time is up, the remaining files are still
        // passed through, and so each is named as missing.
        if (Date.now() > deadline) throw new Refusal("There was no time left for it");
        await shareDisk(async () => {
          await questions.media.keep(event.eventId, questionId, slot, await outsideFiles.open(address));
          return questions.media.sizeOf(questionId, slot);
        });
      } catch (error) {
        // Only the text of a `Refusal` is passed on to the host; other errors get a general
        // sentence.
        const reason = error instanceof Refusal ? error.message : "It did not arrive completely";
        missing.push(`${questionText} – ${column}: ${reason}`);
      }
    }
  };
  await Promise.all(Array.from({ length: atOnce }, fetchOneByOne));
  // `told` runs after all fetches, so its answer can show which files arrived.
  return { questionBank: stored.map((question) => questions.told(question)), missing };
}
