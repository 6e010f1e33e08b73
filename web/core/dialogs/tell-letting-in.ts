import type { Injector } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { lettingIn } from "../navigation/letting-in.ts";
import { openConfirm } from "./asks.ts";

/** Tells how others get in, beside what its reader is doing. */
export function tellLettingIn(injector: Injector) {
  openConfirm(injector.get(MatDialog), {
    headerMessage: lettingIn.question,
    descriptionMessage: lettingIn.answer.replaceAll("\n", "<br>"),
    okayOptionMessage: "Close",
  });
}
