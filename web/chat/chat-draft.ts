import type { Conversation } from "./chat-message.ts";

/** A file that waits to be sent, or is on its way. */
export interface PreviewFile {
  file: File;
  /** Who it is sent to, once its sender has pressed the button. */
  to: Conversation | null;
  /** A picture's address on this page. */
  imageURL: string | null;
}

/** What is written and not sent yet. It stays when its window is closed. */
export class ChatDraft {
  text = "";
  previewFiles: PreviewFile[] = [];
  /** Whether its files are on their way. They go on with the window closed. */
  isUploading = false;

  add(file: File) {
    const imageURL = file.type.startsWith("image/") ? URL.createObjectURL(file) : null;
    this.previewFiles = [...this.previewFiles, { file, to: null, imageURL }];
  }

  /** Whether there is anything to send. */
  get canSend() {
    return this.text.trim() !== "" || this.previewFiles.some(({ to }) => !to);
  }

  remove(item: PreviewFile) {
    if (item.imageURL) URL.revokeObjectURL(item.imageURL);
    this.previewFiles = this.previewFiles.filter((other) => other !== item);
  }

  /** Goes to another page of the same person, with what was written for that one. */
  goOn({ text, previewFiles }: ChatDraft, peerId: string) {
    this.text = [this.text, text].filter(Boolean).join("\n");
    this.previewFiles = [...this.previewFiles, ...previewFiles];
    for (const { to } of this.previewFiles) if (to) to.peerId = peerId;
  }

  empty() {
    for (const item of this.previewFiles) this.remove(item);
    this.text = "";
  }
}
