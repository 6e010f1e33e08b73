import * as v from "valibot";
import { judgedRow, keptImportLog, mostRows, questionImportLog, sheetRow } from "../question-sheet.ts";
import { anyId, eventNumber, shortList } from "../texts.ts";
import { mediaSlots, newQuestion, triviaQuestion } from "../trivia-question.ts";
import { signedIn } from "./call.ts";
import { questionMediaItem } from "./question-media.ts";

const sheetRows = shortList(sheetRow, mostRows);
const questionMediaItems = shortList(questionMediaItem, 20);
const questionId = anyId;
const eventId = eventNumber;

/** The questions of an event, for its owner and for whoever hosts its trivia now. */
export const triviaCalls = {
  submitnewquestion: signedIn(
    "POST /trivia/submitNewQuestion",
    { questionBank: newQuestion },
    { questionBank: triviaQuestion },
    { once: true },
  ),
  editquestion: signedIn(
    "POST /trivia/editQuestion",
    { questionBank: triviaQuestion },
    { questionBank: triviaQuestion },
  ),
  getquestionbytriviatype: signedIn(
    "GET /trivia/getQuestionByIdByType/:eventId/:triviaType",
    { eventId, triviaType: v.picklist(["normal", "random"]) },
    { questionBank: v.array(triviaQuestion) },
  ),
  deletequestion: signedIn("POST /trivia/deleteQuestionBank", { questionId }, {}, { once: true }),
  /** Deletes what is left of a question that was deleted. */
  deleteQuestionById: signedIn("POST /trivia/deleteQuestionById", { questionId }),
  /** Names the files that a new question gets. They follow one by one. */
  createImange: signedIn("POST /trivia/createImage", { questionId, questionImage: questionMediaItems }),
  /** Names the files that a changed question loses or gets. */
  updateQuestionImage: signedIn("POST /trivia/updateImage", { questionId, questionImage: questionMediaItems }),
  /** The address of a question's video, if it is a stream. */
  getOnlineVideoByQuestionId: signedIn(
    "POST /trivia/getOnlineVideoByQuestionId",
    { questionId, imageBasedOn: v.picklist(mediaSlots) },
    { path: v.string() },
  ),
  /** What each row of a spreadsheet is good for, in the same order. */
  validatequestion: signedIn(
    "POST /trivia/validateQuestion",
    { questionBank: sheetRows },
    { questionBank: v.array(judgedRow) },
    { mostBytes: 1_500_000 },
  ),
  /** Keeps a report of a file, for whoever sends it. */
  importvalidquestion: signedIn(
    "POST /trivia/importValidQuestion",
    { questionBank: shortList(judgedRow, mostRows), validationApiLog: questionImportLog },
    {},
    { mostBytes: 1_500_000, once: true },
  ),
  /** The caller's reports of all events, the last one first. */
  getuploadexceldetails: signedIn("GET /trivia/getUploadExcelDetails", {}, { logs: v.array(keptImportLog) }),
  getuploadexcelquestions: signedIn(
    "GET /trivia/getUploadExcelQuestions/:eventId/:uploadId",
    { eventId, uploadId: v.number() },
    { questionBank: v.array(judgedRow) },
  ),
  /** Stores the good rows. `missing` names the pictures that couldn't be fetched. */
  importquestion: signedIn(
    "POST /trivia/importQuestionBank",
    { questionBank: sheetRows },
    { questionBank: v.array(triviaQuestion), missing: v.optional(v.array(v.string()), []) },
    { mostBytes: 1_500_000, once: true },
  ),
  deleteallquestion: signedIn("POST /trivia/deleteAllQuestion", { eventId }),
};
