/*
 * Gathers the requests about trivia questions, so that editors and forms need not know paths or
 * body shapes. Most methods wrap their arguments in the body that a protocol call expects and hand
 * it to the inherited call, which ties the body's type to that call. Media take other ways: files
 * go up as a form through upload, and pictures and stored videos come back as bytes through one
 * private helper that adds the caller's place in the room. Apart from the injected session,
 * nothing is kept here; questions and drafts belong to the callers.
 */
import { inject, Service } from "@angular/core";
import { firstValueFrom } from "rxjs";
import type { BodyOf } from "../../protocol/rest/call.ts";
import {
  type QuestionMediaItem,
  questionPicturePath,
  questionUploadPath,
  questionVideoPath,
} from "../../protocol/rest/question-media.ts";
import type { JudgedRow, QuestionImportLog, SheetRow } from "../../protocol/question-sheet.ts";
import { randomTriviaCalls, type RandomTriviaRequest } from "../../protocol/rest/random-trivia-calls.ts";
import { triviaCalls } from "../../protocol/rest/trivia-calls.ts";
import type { MediaSlot, NewQuestion, TriviaQuestion } from "../../protocol/trivia-question.ts";
import { Making } from "../core/rest/making.ts";
import { Remote } from "../core/rest/remote.ts";
import { RoomSession } from "../room/client/session.ts";

/**
 * Taken from the call's own body, so a change in the protocol shows up here when types are
 * checked.
 */
type TriviaType = BodyOf<typeof triviaCalls.getquestionbytriviatype>["triviaType"];

/** Calls about events' trivia questions. */
@Service()
export class QuestionBankRemote extends Remote {
  readonly #session = inject(RoomSession);

  /**
   * An arrow function in a field, so it keeps its this when newQuestion passes it on as a value.
   * The answer must carry the questionId, with which newQuestion turns a later version of the same
   * question into an edit.
   */
  submitnewquestion = (questionBank: NewQuestion) => this.call(triviaCalls.submitnewquestion, { questionBank });
  /** Makes one new question, for the form that writes it. */
  newQuestion = () =>
    new Making(this.submitnewquestion, ({ questionBank: { questionId } }, question: NewQuestion) =>
      this.editquestion({ ...question, questionId }),
    );
  /**
   * Needs a question that already has its id, unlike submitnewquestion.
   */
  editquestion = (questionBank: TriviaQuestion) => this.call(triviaCalls.editquestion, { questionBank });
  getquestionbytriviatype = (eventId: string, triviaType: TriviaType) =>
    this.call(triviaCalls.getquestionbytriviatype, { eventId, triviaType });
  deletequestion = (questionId: string) => this.call(triviaCalls.deletequestion, { questionId });
  deleteQuestionById = (questionId: string) => this.call(triviaCalls.deleteQuestionById, { questionId });
  validatequestion = (questionBank: SheetRow[]) => this.call(triviaCalls.validatequestion, { questionBank });
  /** Takes longer than usual, as the platform fetches the pictures. */
  importquestion = (questionBank: SheetRow[]) => this.call(triviaCalls.importquestion, { questionBank }, 120_000);
  /**
   * Takes rows that have been judged, together with the log of that judgement, where
   * importquestion takes plain sheet rows.
   */
  importvalidquestion = (questionBank: JudgedRow[], validationApiLog: QuestionImportLog) =>
    this.call(triviaCalls.importvalidquestion, { questionBank, validationApiLog });
  getuploadexceldetails = () => this.call(triviaCalls.getuploadexceldetails, {});
  /**
   * The uploadId picks one upload among those of the event.
   */
  getuploadexcelquestions = (eventId: string, uploadId: number) =>
    this.call(triviaCalls.getuploadexcelquestions, { eventId, uploadId });
  async deleteallquestion(eventId: string) {
    await this.call(triviaCalls.deleteallquestion, { eventId });
    // Reached only after the deletion has succeeded; if the call is rejected, this step is skipped
    // and the error goes to the caller.
    this.forgetLost(triviaCalls.importquestion);
  }

  /** The categories of the bank that everybody shares. */
  getTriviaCategory = () => this.call(randomTriviaCalls.getTriviaCategory, {});
  getallTriviaSubCategory = () => this.call(randomTriviaCalls.getallTriviaSubCategory, {});
  getTriviaSubCategory = (triviaCategoryId: number) =>
    this.call(randomTriviaCalls.getTriviaSubCategory, { triviaCategoryId });
  setRandomQuestionBank = (randomTrivia: RandomTriviaRequest) =>
    this.call(randomTriviaCalls.setRandomQuestionBank, { randomTrivia });
  importrandomquestion = (questionBank: NewQuestion[]) =>
    this.call(randomTriviaCalls.importrandomquestion, { questionBank });
  deleteQuestionBankByEventId = (eventId: string) =>
    this.call(randomTriviaCalls.deleteQuestionBankByEventId, { eventId });
  /**
   * Accepts a whole question but sends nothing of it except the id.
   */
  adddeletequestionbank = ({ questionId }: TriviaQuestion) =>
    this.call(randomTriviaCalls.adddeletequestionbank, { randomQuestionTempDelete: { questionId } });
  getdeletequestionbank = (eventId: string) => this.call(randomTriviaCalls.getdeletequestionbank, { eventId });

  createImange = (questionId: string, questionImage: QuestionMediaItem[]) =>
    this.call(triviaCalls.createImange, { questionId, questionImage });
  /**
   * Describes the slots without their contents. MediaSlots sends this list first and then each new
   * file through uploadImg.
   */
  updateQuestionImage = (questionId: string, questionImage: QuestionMediaItem[]) =>
    this.call(triviaCalls.updateQuestionImage, { questionId, questionImage });
  /**
   * Uses upload and not call, because the body is a form with a file in it.
   */
  uploadImg = (form: FormData) => this.upload(questionUploadPath, form);

  /** A question's picture. Players get it from the moment they may see it. */
  getImageByQuestionId = (questionId: string, imageBasedOn: MediaSlot) =>
    this.#bytes(questionPicturePath, questionId, imageBasedOn);
  /**
   * The slot is fixed, as questionTextVideo is the one slot that holds a video.
   */
  getVideoByQuestionIdVideo = (questionId: string) => this.#bytes(questionVideoPath, questionId, "questionTextVideo");
  async getOnlineVideoByQuestionId(questionId: string) {
    // The const assertion keeps the slot's literal type; as a plain string it would not fit
    // MediaSlot.
    const request = { questionId, imageBasedOn: "questionTextVideo" as const };
    // Gives the video's path and no bytes, unlike getVideoByQuestionIdVideo.
    return (await this.call(triviaCalls.getOnlineVideoByQuestionId, request)).path;
  }

  #bytes(path: string, questionId: string, imageBasedOn: MediaSlot) {
    // The place in the room is read anew for each request. It is spread last, so its fields would
    // win over others of the same name.
    const request = { questionId, imageBasedOn, ...this.#session.placeInRoom };
    // The request starts when firstValueFrom subscribes. Without the blob type, Angular would try
    // to parse the bytes as JSON.
    return firstValueFrom(this.http.post(this.appState.RestUrl + path, request, { responseType: "blob" }));
  }
}
