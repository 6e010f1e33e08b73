/*
 * Answers the REST calls with which a host writes, edits, lists, imports and deletes trivia
 * questions. A handler that touches an event's questions first resolves the event through
 * `questionRights`, which throws for callers without rights, and only then reads or changes the
 * store. Sheets take a longer path: rows are judged against the stored questions, a report of them
 * can be kept for the caller, and an import counts against limits per sender before files are
 * fetched and stored.
 */
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { triviaCalls } from "../../protocol/rest/trivia-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Attempts } from "../brakes/attempts.ts";
import type { EventStore } from "../events/event-store.ts";
import type { DiskShares } from "../files/disk-shares.ts";
import type { OutsideFiles } from "../files/outside-files.ts";
import { mostMediaBytes } from "./question-media.ts";
import type { QuestionRights } from "./question-rights.ts";
import { expectRightOption, type QuestionStore } from "./question-store.ts";
import { judgeRows } from "./sheet-check.ts";
import { importRows } from "./sheet-import.ts";
import type { SheetReports } from "./sheet-reports.ts";

/** How many sheets may be imported, as each may have the platform fetch hundreds of files. */
const sheets = { person: 10, network: 50, within: 10 * 60_000 };
/**
 * Five times what `sheets` allows over the same time: 50 against 10 for a person, 250 against 50
 * for a network.
 */
const reports = { person: 50, network: 250, within: 10 * 60_000 };

interface QuestionParts {
  questionRights: QuestionRights;
  questions: QuestionStore;
  sheetReports: SheetReports;
  events: EventStore;
  outsideFiles: OutsideFiles;
  disk: DiskShares;
  attempts: Attempts;
}

export function questionHandlers({
  questionRights,
  questions,
  sheetReports,
  events,
  outsideFiles,
  disk,
  attempts,
}: QuestionParts): RestHandlers<typeof triviaCalls, UserRecord> {
  // Stands outside the returned object because two calls share it. The rights check throws a 404
  // for a question that is gone, so a caller that wants to allow repeats must ask
  // `questions.eventOf` first, as `deleteQuestionById` does.
  const deletequestion = ({ questionId }: { questionId: string }, caller: UserRecord) => {
    questionRights.eventOfQuestion(questionId, caller);
    questions.delete(questionId);
    return {};
  };

  return {
    submitnewquestion: ({ questionBank }, caller) => {
      const event = questionRights.eventByNumber(questionBank.eventId, caller);
      expectRightOption(questionBank);
      // Room is counted per trivia type. With 499 questions stored, 499 + 1 is still within the
      // limit of 500; with 500 stored, the call is refused before anything is written.
      questions.expectRoom(event, questionBank.triviaType, 1);
      return { questionBank: questions.add(event, questionBank) };
    },
    editquestion: ({ questionBank }, caller) => {
      // Rights follow from the event stored for this question id, not from the `eventId` in the
      // sent record. An edit can't move a question either, as `change` leaves the `eventId` column
      // alone.
      questionRights.eventOfQuestion(questionBank.questionId, caller);
      expectRightOption(questionBank);
      questions.change(questionBank);
      return { questionBank };
    },
    getquestionbytriviatype: ({ eventId, triviaType }, caller) => ({
      questionBank: questions.questionsOf(questionRights.eventByNumber(eventId, caller), triviaType),
    }),
    createImange: ({ questionId }, caller) => {
      questionRights.eventOfQuestion(questionId, caller);
      return {};
    },
    updateQuestionImage: ({ questionId, questionImage }, caller) => {
      questionRights.eventOfQuestion(questionId, caller);
      // Only entries without `img` do anything: they clear their slot. Entries that still name a
      // picture are passed over, since files arrive through the upload path.
      for (const { img, imagebasedon } of questionImage) if (!img) questions.media.remove(questionId, imagebasedon);
      return {};
    },
    getOnlineVideoByQuestionId: ({ questionId }, caller) => {
      questionRights.eventOfQuestion(questionId, caller);
      return { path: questions.streamOf(questionId) };
    },
    validatequestion: ({ questionBank: rows }, caller) => {
      const event = questionRights.eventOfAll(rows, caller);
      // Without rows there is no event to compare with, so the answer is an empty list.
      return { questionBank: event ? judgeRows(rows, questions.questionsOf(event, "normal")) : [] };
    },
    importvalidquestion: ({ questionBank: rows, validationApiLog }, caller, sender) => {
      const event = questionRights.eventOfAll(rows, caller);
      // Counted after the rights check, so a refused caller uses up no attempt, but before the
      // check for rows, so an empty report does count.
      attempts.expectFrom(sender, "reports of sheets", reports);
      if (event) sheetReports.keep(caller.id, event, validationApiLog, rows);
      return {};
    },
    getuploadexceldetails: (_, caller) => ({
      logs: sheetReports.logsOf(caller.id, (eventId) => events.eventById(eventId)?.eventNumber ?? ""),
    }),
    getuploadexcelquestions: ({ eventId, uploadId }, caller) => ({
      questionBank: sheetReports.rowsOf(caller.id, questionRights.eventByNumber(eventId, caller), uploadId),
    }),
    importquestion: async ({ questionBank: rows }, caller, sender) => {
      const event = questionRights.eventOfAll(rows, caller);
      // An empty sheet ends here, before it counts as an attempt.
      if (!event) return { questionBank: [] };
      attempts.expectFrom(sender, "sheets of questions", sheets);
      const payer = attempts.payerOf(sender);
      // Each file that the import keeps goes through `disk.use` in the name of the sender's payer,
      // with the 10 megabytes of `mostMediaBytes` as its size.
      return importRows(event, rows, questions, outsideFiles, (keep) => disk.use(payer, mostMediaBytes, keep));
    },
    deletequestion,
    // Deletes a question with everything in it. A second call finds none, which is fine.
    deleteQuestionById: (question, caller) =>
      questions.eventOf(question.questionId) === null ? {} : deletequestion(question, caller),
    deleteallquestion: ({ eventId }, caller) => {
      // Clears only the written questions. Drawn ones and those thrown out are stored under other
      // types and stay.
      questions.deleteAll(questionRights.eventByNumber(eventId, caller), "normal");
      return {};
    },
  };
}
