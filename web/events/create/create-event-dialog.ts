import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogContent, MatDialogRef, MatDialogTitle } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { View } from "../../room/client/view.ts";
import type { EventDialogData, EventDialogResult } from "./event-dialog-data.ts";
import { titleOf } from "./event-titles.ts";

@Component({
  selector: "create-event-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDialogContent, MatDialogTitle, MatIcon, MatIconButton],
  templateUrl: "./create-event-dialog.html",
  styleUrl: "./create-event-dialog.css",
})
export class CreateEventDialogComponent {
  readonly data = inject<EventDialogData | null>(MAT_DIALOG_DATA);
  readonly diaref = inject<MatDialogRef<unknown, EventDialogResult>>(MatDialogRef);
  readonly view = inject(View);

  readonly mode = !this.data?.eventid ? "new" : this.data.type === "reSchedule" ? "reschedule" : "edit";

  get title() {
    return titleOf(this.view.typeOfEventDialog, this.mode);
  }
}
