import type { ComponentType } from "@angular/cdk/overlay";
import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { type HighlightNotice, HighlightSupportDialog } from "./highlight-support-dialog.ts";
import { ScorecardNotAvailable } from "./scorecard-not-available.ts";

const ids = { scoreCard: "noScorecardDataDialogExist", highlight: "noHighlightDataDialogExist" };

/** Tells that parts of a recording or match are missing, once however many ask. */
@Service()
export class HighlightNotices {
  readonly #dialog = inject(MatDialog);

  tellNoScoreCard(name: string) {
    this.#open(ScorecardNotAvailable, ids.scoreCard, name);
  }

  tellNoHighlight(name: string) {
    this.#open(HighlightSupportDialog, ids.highlight, name);
  }

  /** Whether somebody is told that there is no score card, and may be waiting for one. */
  get awaitsScoreCard() {
    return this.#dialog.getDialogById(ids.scoreCard) !== undefined;
  }

  /** Closes the notice when the score card is there. */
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
