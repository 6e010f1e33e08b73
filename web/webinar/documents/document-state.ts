import { Service } from "@angular/core";
import type { WebinarDocument } from "./document-rules.ts";

/** What there is to take along, and what I am about to share. */
@Service()
export class DocumentState {
  _webinarDocData: WebinarDocument[] = [];
  /** A notice was clicked: the header opens its list. */
  isFilesMenuRequested = false;

  forgetDocuments() {
    this._webinarDocData = [];
    this.isFilesMenuRequested = false;
  }
}
