import * as v from "valibot";
import { placeInRoom } from "../room/session.ts";
import { anyId, shortText } from "../texts.ts";
import { clipTime, mediaSlots } from "../trivia-question.ts";

const slot = v.picklist(mediaSlots, "A question has no such place for a picture");
/** A moment of a video, or "null" where nothing was chosen. */
const boundInForm = v.pipe(
  shortText(20),
  v.transform((text) => (text === "null" || !text ? null : text)),
  v.nullable(clipTime),
);

/** The texts of a form whose `file` comes last. */
export const questionMediaForm = {
  questionId: anyId,
  imagebasedon: slot,
  starttimeduration: boundInForm,
  endtimeduration: boundInForm,
};
export const questionUploadPath = "/trivia/uploadImg";

/** Where files are: for people who may see the questions, and for players from the moment they may see this. */
export const questionPicturePath = "/trivia/getImageByQuestionId";
export const questionVideoPath = "/trivia/getVideoByQuestionId";
export const questionMediaRequest = v.object({
  questionId: anyId,
  imageBasedOn: slot,
  ...v.partial(placeInRoom).entries,
});

/** The change of one slot of a question. */
export const questionMediaItem = v.object({
  /** Null empties the slot. "update" changes only which part of the video is shown. */
  img: v.nullable(v.union([v.literal("update"), v.object({})])),
  imagebasedon: slot,
  imagefilename: v.nullable(shortText(255)),
  starttimeduration: v.nullable(clipTime),
  endtimeduration: v.nullable(clipTime),
});
export type QuestionMediaItem = v.InferOutput<typeof questionMediaItem>;
