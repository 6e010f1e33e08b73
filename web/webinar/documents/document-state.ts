import { Service } from "@angular/core";
import type { WebinarDocument } from "./document-rules.ts";

/** The documents that are shared, and those that I am about to share. */
@Service()
export class DocumentState {
  _webinarDocData: WebinarDocument[] = [];
  /** Whether a notice was clicked, for which the header opens its list. */
  isFilesMenuRequested = false;

  forgetDocuments() {
    this._webinarDocData = [];
    this.isFilesMenuRequested = false;
  }
}
