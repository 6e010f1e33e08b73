import type { ComponentType } from "@angular/cdk/overlay";
import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { type HighlightNotice, HighlightSupportDialog } from "./highlight-support-dialog.ts";
import { ScorecardNotAvailable } from "./scorecard-not-available.ts";

const ids = { scoreCard: "noScorecardDataDialogExist", highlight: "noHighlightDataDialogExist" };

/** Says what there is not of a recording or a match: once, whoever says it. */
@Service()
export class HighlightNotices {
  readonly #dialog = inject(MatDialog);

  tellNoScoreCard(name: string) {
    this.#open(ScorecardNotAvailable, ids.scoreCard, name);
  }

  tellNoHighlight(name: string) {
    this.#open(HighlightSupportDialog, ids.highlight, name);
  }

  /** Somebody reads that there is none, and may be waiting for it. */
  get awaitsScoreCard() {
    return this.#dialog.getDialogById(ids.scoreCard) !== undefined;
  }

  /** What was missing is there. */
  closeScoreCard() {
    this.#dialog.getDialogById(ids.scoreCard)?.close();
  }

  closeAll() {
    this.closeScoreCard();
    this.#dialog.getDialogById(ids.highlight)?.close();
  }

  #open(component: ComponentType<unknown>, id: string, name: string) {
    const data: HighlightNotice = { name };
    openOnce(this.#dialog, component, { id, data, width: "28rem", ariaLabel: name });
  }
}
