/*
 * Sends the requests for document records and files. A record is created first, and its id then
 * goes along with the upload; deletion and download name a document by its id and name. The
 * session's place in the room is added to each request but the download. Nothing here catches a
 * failure, so it reaches the caller.
 */
import { inject, Service } from "@angular/core";
import { firstValueFrom } from "rxjs";
import { webinarCalls } from "../../../protocol/rest/webinar-calls.ts";
import { documentPath, documentUploadPath } from "../../../protocol/rest/webinar-documents.ts";
import { Remote } from "../../core/rest/remote.ts";
import { RoomSession } from "../../room/client/session.ts";
import type { WebinarDocument } from "./document-rules.ts";

/** Requests for the files of a webinar's documents. */
@Service()
export class DocumentRemote extends Remote {
  readonly #session = inject(RoomSession);

  /** Resolves with the document's id. */
  async createWebinarDocs({ id, name, ispublic }: WebinarDocument) {
    const { response } = await this.call(webinarCalls.createWebinarDocs, {
      id,
      name,
      ispublic,
      ...this.#session.placeInRoom,
    });
    return response.id;
  }

  async deleteWebinarDocByDocsId({ id: docId, name: docName }: WebinarDocument) {
    await this.call(webinarCalls.deleteWebinarDocByDocsId, { docId, docName, ...this.#session.placeInRoom });
  }

  async postWebinarDocFile(id: number, file: File) {
    const form = new FormData();
    const texts = { ...this.#session.placeInRoom, docId: String(id), fileFullName: file.name, isPublic: "true" };
    // Entries come in the order they were written above, and the file is set after them.
    for (const [field, value] of Object.entries(texts)) form.set(field, value);
    form.set("file", file); // last, as the platform needs the other fields to read it
    await this.upload(documentUploadPath, form);
  }

  /**
   * Asks for a blob because HttpClient would otherwise parse the answer as JSON. An HTTP error
   * rejects the promise.
   */
  fetchWebinarDocFile({ id: docId, name: docName }: WebinarDocument) {
    const address = this.appState.RestUrl + documentPath;
    return firstValueFrom(this.http.post(address, { docId, docName }, { responseType: "blob" }));
  }
}
