/*
 * Shows a search input whose text belongs to the parent: typing emits the new text, and the parent
 * has to hand it back through the binding. Escape and the clear button share one way of emptying,
 * which also emits instead of changing the input itself. The clear button only exists while there
 * is text.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatFormField, MatPrefix, MatSuffix } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";

/** A search: `<search-field label="Search attendees" [(text)]="searched" />`. Escape empties it. */
@Component({
  selector: "search-field",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatFormField, MatIcon, MatIconButton, MatInput, MatPrefix, MatSuffix],
  styles: `
    input::-webkit-search-cancel-button {
      display: none;
    }
  `,
  template: `
    <mat-form-field class="vimo-well">
      <mat-icon matIconPrefix>search</mat-icon>
      <input
        #field
        matInput
        type="search"
        [placeholder]="placeholder ?? label"
        [attr.aria-label]="label"
        [value]="text"
        (input)="textChange.emit(field.value)"
        (keydown.escape)="empty($event, field)"
      />
      @if (text) {
        <button matIconButton matIconSuffix aria-label="Clear search" (click)="empty($event, field)">
          <mat-icon>close</mat-icon>
        </button>
      }
    </mat-form-field>
  `,
})
export class SearchField {
  @Input({ required: true }) label = "";
  @Input() placeholder?: string;
  @Input({ required: true }) text = "";
  @Output() readonly textChange = new EventEmitter<string>();

  empty(event: Event, field: HTMLInputElement) {
    // With nothing to empty, Escape passes on, so a second press can close a surrounding dialog.
    if (!this.text) return;
    event.stopPropagation(); // otherwise Escape closes the dialog around it
    this.textChange.emit("");
    // The clear button disappears with the text, and the focus would be lost with it.
    field.focus();
  }
}
