import * as v from "valibot";
import { flag } from "../enumerations.ts";
import { placeInRoom } from "../room/session.ts";
import { enteredCode, eventNumber, shortText } from "../texts.ts";
import { anyone } from "./call.ts";
import { documentId, documentName } from "./webinar-documents.ts";

const { eventId, ...place } = placeInRoom.entries;

export const webinarCalls = {
  /** `eventId` is the event's number. */
  verifyAccessCode: anyone(
    "POST /webinar/verifyAccessCode",
    { eventId: eventNumber, accessCode: enteredCode },
    { valid: v.boolean(), isPresenter: v.optional(flag), name: v.optional(v.string(), "") },
  ),
  /** Gives a document its id, before its file is sent. For a running webinar's host and presenters, as is the next. */
  createWebinarDocs: anyone(
    "POST /webinar/createWebinarDocs",
    { id: v.number(), name: documentName, ispublic: v.boolean(), eventId, ...place },
    { response: v.object({ id: documentId, name: documentName, eventId }) },
    { once: true },
  ),
  deleteWebinarDocByDocsId: anyone("POST /webinar/deleteWebinarDocByDocsId", {
    docId: documentId,
    docName: shortText(1000),
    eventId,
    ...place,
  }),
};
