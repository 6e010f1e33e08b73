/*
 * Serves the upload and download of the pictures and videos of trivia questions. An upload needs a
 * logged-in caller with rights to the question and ends in `media.keep`. A download is allowed in
 * one of two ways: as a person in a running event, who sees a question's media only once the room
 * shows it, or as a logged-in caller with rights to the question. Both ways end in the same
 * `sendFile`.
 */
import type { Context, Hono } from "hono";
import * as v from "valibot";
import {
  questionMediaForm,
  questionMediaRequest,
  questionPicturePath,
  questionUploadPath,
  questionVideoPath,
} from "../../protocol/rest/question-media.ts";
import type { Accounts } from "../accounts/accounts.ts";
import { sendFile } from "../files/send-file.ts";
import { takeFile } from "../files/take-file.ts";
import { Refusal } from "../refusal.ts";
import { callerOf, smallBody } from "../rest.ts";
import { triviaHost } from "../room/member.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { QuestionRights } from "./question-rights.ts";
import type { QuestionStore } from "./question-store.ts";

interface QuestionMediaParts {
  accounts: Accounts;
  questions: QuestionStore;
  questionRights: QuestionRights;
  runningEvents: RunningEvents;
}

export function serveQuestionMedia(
  app: Hono,
  { accounts, questions, questionRights, runningEvents }: QuestionMediaParts,
) {
  const { media } = questions;
  app.post(questionUploadPath, async (context) => {
    // The caller is identified before the form is taken in. Rights have to wait for the callback,
    // as the question id is a field of that form.
    const caller = await callerOf(context, accounts);
    return takeFile(context, questionMediaForm, async ({ questionId, imagebasedon: slot }, file) => {
      const { eventId } = questionRights.eventOfQuestion(questionId, caller);
      await media.keep(eventId, questionId, slot, file);
      return {};
    });
  });

  const answer = async (context: Context) => {
    // A body that isn't JSON becomes null and goes through the same schema check, so it ends in a
    // `Refusal` and not in a parse error.
    const request = v.safeParse(questionMediaRequest, await context.req.json().catch(() => null));
    if (!request.success) throw new Refusal(request.issues[0].message);
    const { questionId, imageBasedOn: slot, eventId, peerId, secret } = request.output;
    // All three are needed to count as a person in a room. If one is missing or empty, the request
    // is treated as one from a logged-in caller.
    if (eventId && peerId && secret) {
      const { room, person } = runningEvents.personOf({ eventId, peerId, secret });
      // The host may look ahead; others wait for the room. The last argument tells options from
      // the question itself: `optionA` gives true, `questionTextVideo` false, so answers can
      // appear later than the question.
      const isShown = triviaHost(person) || room.showsQuestion(questionId, slot.startsWith("option"));
      // Whoever hosts a game chooses its questions, but may not read those of other events.
      if (!isShown || questions.eventOf(questionId) !== room.event.eventId)
        throw new Refusal("This picture comes later", 403);
    } else questionRights.eventOfQuestion(questionId, await callerOf(context, accounts));
    return sendFile(context, media.pathOf(questionId, slot), { caching: "private" });
  };
  // Both paths share one handler, because the slot in the body already decides whether a picture
  // or a video is sent.
  for (const path of [questionPicturePath, questionVideoPath]) app.post(path, smallBody, answer);
}
