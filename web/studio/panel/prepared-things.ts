/*
 * Builds the questions shared by the panel's sections, each answered by a promise that callers
 * await before they change anything.
 */
import { inject } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import type { ConfirmationName } from "../../core/dialogs/confirmation-texts.ts";
import { DeleteConfirmationDialog } from "../../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";

/** Asks before something is lost that was prepared for a programme. Call it in a constructor. */
export function preparedThings() {
  const dialog = inject(MatDialog);
  const studio = inject(StudioCanvasService);
  const mayDelete = (name: ConfirmationName) => saysYes(dialog, DeleteConfirmationDialog, { name });
  return {
    mayDelete,
    // The active brand gets a text of its own, compared at the time of the call.
    mayDeleteBrand: (id: number) => mayDelete(id === studio.activeBrand?.id ? "activeBrand" : "brand"),
    mayReplaceLook: async () => {
      // One question at most: an unsaved look is asked about first, and its answer decides even
      // when the look is on air.
      if (await studio.isLookMissed()) return mayDelete("unsavedLook");
      return !studio.isLookOnAir || (await mayDelete("lookOnAir"));
    },
  };
}
