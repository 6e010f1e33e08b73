/*
 * Wraps the demo form in a dialog, with its button disabled until a name is typed, and closes once
 * the form reports that it has joined.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatDialogClose, MatDialogContent, MatDialogRef, MatDialogTitle } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { DemoJoin } from "./demo-join.ts";

@Component({
  selector: "demo-join-popup",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [DemoJoin, MatDialogClose, MatDialogContent, MatDialogTitle, MatIcon, MatIconButton],
  template: `
    <h2 mat-dialog-title>Join Demo Meeting</h2>
    <mat-dialog-content><demo-join [waitsForName]="true" (joined)="dialogRef.close()" /></mat-dialog-content>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class DemoJoinPopupComponent {
  /**
   * Injectable only in a component that MatDialog has opened, so this one can't stand in a page.
   */
  readonly dialogRef = inject(MatDialogRef);
}
