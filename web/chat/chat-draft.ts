/** A file that waits to be sent. */
export interface PreviewFile {
  file: File;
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
    this.previewFiles = [...this.previewFiles, { file, imageURL }];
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
