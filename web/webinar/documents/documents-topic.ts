/*
 * Keeps the document list in step with the room: a snapshot rebuilds it and notifications change
 * single entries. An entry with a file was added in this page and outlives a snapshot or a
 * withdrawal, while one without a file goes when the room no longer shares it. Requests to share
 * or withdraw leave the list alone, so their caller has to update it.
 */
import { inject, Service } from "@angular/core";
import type { NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { addLoss } from "../../core/losses.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { Notices } from "../../room/client/notices.ts";
import { RoomSocket } from "../../room/client/room-socket.ts";
import type { Topic } from "../../room/client/topic.ts";
import type { WebinarDocument } from "./document-rules.ts";
import { DocumentState } from "./document-state.ts";

/** Keeps the list of documents that a webinar hands out. */
@Service()
export class DocumentsTopic implements Topic {
  readonly #socket = inject(RoomSocket);
  readonly #documents = inject(DocumentState);
  readonly #notices = inject(Notices);
  readonly #toast = inject(ToastService);

  constructor() {
    const isShared = () => this.#documents._webinarDocData.some(({ ispublic }) => ispublic);
    addLoss({ text: () => (isShared() ? "The shared documents will be deleted." : null), asks: ["end"] });
  }

  readonly notifications = {
    updateMakePublicDoc: ({ id, name, action, peerName }) => {
      // Taking out the same id first means that a repeated notification leaves one entry, not two.
      const others = this.#documents._webinarDocData.filter((document) => document.id !== id);
      if (action === "remove") this.#documents._webinarDocData = this.#withdrawn(id);
      else {
        this.#documents._webinarDocData = [...others, { id, name, ispublic: true }];
        this.#tell(`${escapeMarkup(peerName)} shared <b>${escapeMarkup(name)}</b>`);
      }
    },
  } satisfies NotificationHandlers;

  /** Takes the room's list and keeps what I have added here. */
  applySnapshot({ WebinarDocData: shared = [] }: RoomSnapshot) {
    const mine = this.#documents._webinarDocData.filter(({ file }) => file);
    // Ids below 0 are never in the room's list, so unsent files stay private. With 77 and -2 added
    // here and 77 and 5 shared, the result is 77 public, -2 private and 5 public.
    const isShared = ({ id }: { id: number }) => shared.some((document) => document.id === id);
    this.#documents._webinarDocData = [
      ...mine.map((document) => ({ ...document, ispublic: isShared(document) })),
      ...shared
        .filter(({ id }) => !mine.some((document) => document.id === id))
        .map((document) => ({ ...document, ispublic: true })),
    ];
  }

  forget() {
    this.#documents.forgetDocuments();
  }

  /** Tells the room whether everybody may download the document. Rejects if the room refuses. */
  async makePublicDoc({ id, name, ispublic }: WebinarDocument) {
    // Picks out three fields, so the File object stays out of the message.
    await this.#socket.request("updateMakePublicDoc", { id, name, ispublic });
  }

  /** The list without a withdrawn document. Where it was added it stays, to be shared again. */
  #withdrawn(id: number) {
    // flatMap can keep, swap or, with an empty array, drop an entry in one pass.
    return this.#documents._webinarDocData.flatMap((document) => {
      if (document.id !== id) return document;
      return document.file ? { ...document, ispublic: false } : [];
    });
  }

  /**
   * The text is taken as markup, so callers have to escape names in it. A click on the toast or on
   * its history entry asks for the list to open.
   */
  #tell(text: string) {
    const open = () => (this.#documents.isFilesMenuRequested = true);
    this.#notices.playNotificationAudio();
    this.#toast.toast(text, ToastKind.Success, 15_000, open);
    this.#toast.pushToHistory(text, "green", "file_shared", open);
  }
}
