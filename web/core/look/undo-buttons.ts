/*
 * Offers undo and redo for whatever editor it is given, enabling each button by what the editor's
 * history allows at the moment. A press goes to the editor and not to its history, so the editor
 * decides what a step involves.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import type { History } from "../history.ts";
import { Named } from "./named.ts";

/** Buttons for a step back and forward: `<undo-buttons [editor]="editor" />`. */
@Component({
  selector: "undo-buttons",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, Named],
  template: `
    <button matIconButton named="Undo (Ctrl+Z)" [disabled]="!editor.history.canUndo" (click)="editor.undo()">
      <mat-icon>undo</mat-icon>
    </button>
    <button matIconButton named="Redo (Ctrl+Y)" [disabled]="!editor.history.canRedo" (click)="editor.redo()">
      <mat-icon>redo</mat-icon>
    </button>
  `,
})
export class UndoButtons {
  /**
   * The type of the history's states doesn't matter here, as only `canUndo` and `canRedo` are
   * read.
   */
  @Input({ required: true }) editor!: { history: History<unknown>; undo: () => void; redo: () => void };
}
