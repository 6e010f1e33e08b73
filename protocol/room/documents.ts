import * as v from "valibot";
import { documentId, documentName } from "../rest/webinar-documents.ts";
import { request } from "./message.ts";

const document = { id: documentId, name: documentName };

export const documents = {
  requests: {
    /** Lets everybody keep the document, or no longer. Its file has arrived. */
    updateMakePublicDoc: request(v.object({ ...document, ispublic: v.boolean() })),
  },
  notifications: {
    updateMakePublicDoc: v.object({ ...document, action: v.picklist(["add", "remove"]), peerName: v.string() }),
  },
  snapshot: { WebinarDocData: v.array(v.object(document)) },
};
