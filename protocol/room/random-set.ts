import * as v from "valibot";
import { anyId, shortList } from "../texts.ts";
import { request } from "./message.ts";

const questionIds = { playVimoriaPanelQuestionIdArray: shortList(anyId, 25) };

/** The questions that were drawn for the event. An empty list gives them up; otherwise they go with their game. */
export const randomSet = {
  requests: { playVimoriaQuestionIdArray: request(v.object(questionIds)) },
  notifications: { playVimoriaQuestionIdArrayChanged: v.object(questionIds) },
  snapshot: questionIds,
};
