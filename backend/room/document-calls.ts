/*
 * Lets those who answer the audience create, fill and delete a webinar's documents, and sends the
 * files out for download. A document first gets its id through the REST handler, and the upload
 * route then puts a file under that id. Creating, uploading and deleting all pass through
 * `roomOf`, which turns the caller's place into a room id or refuses with 403.
 */
import type { Hono } from "hono";
import * as v from "valibot";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { webinarCalls } from "../../protocol/rest/webinar-calls.ts";
import {
  documentForm,
  documentPath,
  documentRequest,
  documentUploadPath,
} from "../../protocol/rest/webinar-documents.ts";
import type { PlaceInRoom } from "../../protocol/room/session.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { sendFile } from "../files/send-file.ts";
import { takeFile } from "../files/take-file.ts";
import { Refusal } from "../refusal.ts";
import { smallBody } from "../rest.ts";
import type { WebinarDocuments } from "../webinar/webinar-documents.ts";
import { answersAudience } from "./member.ts";
import type { RunningEvents } from "./room-platform.ts";

export interface DocumentParts {
  webinarDocuments: WebinarDocuments;
  runningEvents: Pick<RunningEvents, "personOf">;
}

export function webinarDocumentHandlers({
  webinarDocuments,
  runningEvents,
}: DocumentParts): Pick<
  RestHandlers<typeof webinarCalls, UserRecord>,
  "createWebinarDocs" | "deleteWebinarDocByDocsId"
> {
  return {
    createWebinarDocs: ({ name, ...place }) => {
      const { id } = webinarDocuments.create(roomOf(runningEvents, place), name);
      return { response: { id, name, eventId: place.eventId } };
    },
    deleteWebinarDocByDocsId: ({ docId, ...place }) => {
      const document = webinarDocuments.get(roomOf(runningEvents, place), docId);
      // An id that isn't found in this room is passed over and answered like a deletion, so asking
      // twice does no harm.
      if (document) webinarDocuments.delete(document);
      return {};
    },
  };
}

export function serveWebinarDocuments(app: Hono, { webinarDocuments, runningEvents }: DocumentParts) {
  app.post(documentUploadPath, (context) =>
    takeFile(context, documentForm.entries, async ({ docId, ...place }, file) => {
      // Awaited, so that the page gets its answer only once the file is kept, and a failure
      // reaches `takeFile`.
      await webinarDocuments.keep(roomOf(runningEvents, place), docId, file);
      return {};
    }),
  );
  app.post(documentPath, smallBody, async (context) => {
    // A body that isn't JSON becomes null instead of throwing. Whatever doesn't fit the form goes
    // on as id 0, so that `sendFile` gives the answer in that case too.
    const request = v.safeParse(documentRequest, await context.req.json().catch(() => null));
    const { docId, docName } = request.success ? request.output : { docId: 0, docName: "" };
    return sendFile(context, webinarDocuments.pathOf(docId), { downloadAs: docName });
  });
}

/** The room of somebody who may hand out documents there. */
function roomOf(runningEvents: Pick<RunningEvents, "personOf">, place: PlaceInRoom) {
  const { room, person } = runningEvents.personOf(place);
  if (!answersAudience(person)) throw new Refusal("Only the host and the presenters share documents", 403);
  return room.id;
}
