import type { Conversation } from "./chat-message.ts";

/** A file that waits to be sent, or is on its way. */
export interface PreviewFile {
  file: File;
  /** Once its sender has pressed the button. */
  to: Conversation | null;
  /** For pictures: an address on this page. */
  imageURL: string | null;
}

/** What is written and not sent yet. It outlives its window. */
export class ChatDraft {
  text = "";
  previewFiles: PreviewFile[] = [];
  /** The files are on their way, whether the window is open or not. */
  isUploading = false;

  add(file: File) {
    const imageURL = file.type.startsWith("image/") ? URL.createObjectURL(file) : null;
    this.previewFiles = [...this.previewFiles, { file, to: null, imageURL }];
  }

  /** There is something that the button would send. */
  get canSend() {
    return this.text.trim() !== "" || this.previewFiles.some(({ to }) => !to);
  }

  remove(item: PreviewFile) {
    if (item.imageURL) URL.revokeObjectURL(item.imageURL);
    this.previewFiles = this.previewFiles.filter((other) => other !== item);
  }

  empty() {
    for (const item of this.previewFiles) this.remove(item);
    this.text = "";
  }
}
