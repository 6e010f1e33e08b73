/*
 * Runs the actions on a webinar's documents. Chosen files become local entries with ids below 0;
 * sharing one creates its record, uploads the file and then tells the room. Sharing, withdrawing,
 * removing and downloading all pass through one runner, which lets a single action run at a time
 * and turns a failure into a toast. The list lives in WebinarService and is replaced by a new
 * array at each change. The steps are ordered so that a failure midway leaves an entry on which
 * the action can be tried again.
 */
import { inject, Service } from "@angular/core";
import { addLoss } from "../../core/losses.ts";
import { download } from "../../core/export/download.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../../room/room-client.ts";
import { WebinarService } from "../webinar-service.ts";
import { DocumentRemote } from "./document-remote.ts";
import { sortFiles, type WebinarDocument } from "./document-rules.ts";

/** Shares, withdraws and removes documents, and tells people what goes wrong. */
@Service()
export class DocumentActions {
  readonly #room = inject(RoomClient);
  readonly #webinar = inject(WebinarService);
  readonly #remote = inject(DocumentRemote);
  readonly #toast = inject(ToastService);
  /**
   * Counts down, so files added here get -1, -2, -3 and can't clash with stored documents, whose
   * ids are taken to be above 0.
   */
  #tempIdCounter = -1;
  /** The document that is being shared or withdrawn. */
  busy: WebinarDocument | null = null;
  mutiDocsTypeError = "";
  mutiDocsMaxCountError = "";

  constructor() {
    // Worked out when the text is asked for, so the warning goes once each file added here is
    // public or removed.
    const isOnlyHere = () => this.#webinar._webinarDocData.some(({ file, ispublic }) => file && !ispublic);
    addLoss({ text: () => (isOnlyHere() ? "Your documents aren't shared yet." : null), asks: ["page"] });
  }

  selectDocFile(chosen: FileList | null | undefined) {
    const { _webinarDocData: documents } = this.#webinar;
    const { accepted, ...errors } = sortFiles([...(chosen ?? [])], documents.length);
    // The keys of errors have to match the two error fields of this class, as both are overwritten
    // here. That also clears the texts of an earlier choice.
    Object.assign(this, errors);
    const added = accepted.map((file) => ({ id: this.#tempIdCounter--, name: file.name, file, ispublic: false }));
    this.#webinar._webinarDocData = [...documents, ...added];
  }

  /** Shares a document. Everybody is told once the file is there. */
  async makePublicDoc(document: WebinarDocument) {
    const { file } = document;
    if (!file) return;
    if (!this.#room.appState.CurrentUser) {
      this.#toast.toast("Sign in to share documents.");
      return;
    }
    await this.#try(document, "This document could not be shared. Try again", async () => {
      if (document.id > 0) await this.#remote.deleteWebinarDocByDocsId(document); // of an earlier try
      const stored = { ...document, id: await this.#remote.createWebinarDocs(document) };
      try {
        await this.#remote.postWebinarDocFile(stored.id, file);
      } finally {
        this.#replace(document, stored); // if this fails, the next try finds it by this id
      }
      await this.#room.makePublicDoc({ ...stored, ispublic: true });
      // Looks for the stored id, because the list no longer holds the one document came with: -1
      // has already become, say, 77.
      this.#replace(stored, { ...stored, ispublic: true });
    });
  }

  /** Withdraws a document. The file goes last, so that it opens for everybody who still has it in their list. */
  async withdraw(document: WebinarDocument) {
    await this.#try(document, "This document could not be withdrawn. Try again", async () => {
      await this.#room.makePublicDoc({ ...document, ispublic: false });
      await this.#remote.deleteWebinarDocByDocsId(document);
      this.#replace(document, { ...document, ispublic: false });
    });
  }

  /**
   * An entry that was never sent, such as id -1, skips both requests and only leaves the list.
   */
  async removeDoc(document: WebinarDocument) {
    const { id, ispublic } = document;
    await this.#try(document, "This document could not be removed. Try again", async () => {
      if (ispublic) await this.#room.makePublicDoc({ ...document, ispublic: false });
      if (id > 0) await this.#remote.deleteWebinarDocByDocsId(document); // also one whose upload broke off: it takes a place
      // Reads the list anew after the requests, as a notification may have changed it meanwhile.
      this.#webinar._webinarDocData = this.#webinar._webinarDocData.filter((other) => other.id !== id);
    });
  }

  async downloadDoc(document: WebinarDocument) {
    await this.#try(document, "This document could not be downloaded. Try again", async () =>
      download(document.file ?? (await this.#remote.fetchWebinarDocFile(document)), document.name),
    );
  }

  #replace(before: WebinarDocument, after: WebinarDocument) {
    this.#webinar._webinarDocData = this.#webinar._webinarDocData.map((document) =>
      document.id === before.id ? after : document,
    );
  }

  /**
   * A call made while another runs is dropped, not queued. Failures end here, so callers resolve
   * either way and can't tell the outcome.
   */
  async #try(document: WebinarDocument, otherwise: string, task: () => Promise<unknown>) {
    if (this.busy) return;
    this.busy = document;
    try {
      await task();
    } catch (error) {
      this.#toast.toast(escapeMarkup(reasonOf(error, otherwise)), ToastKind.Danger, 5000);
    }
    // Reached after a failure too, since the error is caught above. Without it every later action
    // would be ignored.
    this.busy = null;
  }
}
