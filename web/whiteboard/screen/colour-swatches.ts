/*
 * Draws one button for each colour it is given and, unless it is square, a field for any other
 * colour. It remembers no choice itself: a press goes out through `choose`, and the mark moves
 * when the parent passes the new colour back as `chosen`.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";

/** Colours to choose from, and any other one. */
@Component({
  selector: "colour-swatches",
  changeDetection: ChangeDetectionStrategy.Eager,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(4, 36px);
      gap: 4px;
    }
    button {
      width: 36px;
      height: 36px;
      padding: 0;
      border: 5px solid var(--mat-sys-surface-container-high);
      border-radius: 50%;
      background: var(--colour);
      box-shadow: inset 0 0 0 1px rgb(128 128 128 / 0.5);
      cursor: pointer;
    }
    .square {
      border-radius: 10px;
    }
    .none {
      background: linear-gradient(135deg, transparent 46%, var(--vimo-on-air) 46% 54%, transparent 54%) #fff;
    }
    [aria-pressed="true"] {
      border-color: var(--mat-sys-primary);
    }
    label {
      grid-column: span 2;
      place-self: center;
      position: relative;
      color: var(--mat-sys-primary);
      font: var(--mat-sys-label-medium);
      cursor: pointer;
    }
    input {
      position: absolute;
      inset: 0;
      opacity: 0;
      cursor: pointer;
    }
    label:focus-within {
      outline: 2px solid currentColor;
      outline-offset: 2px;
      border-radius: 4px;
    }
  `,
  template: `
    @for (colour of colours; track colour) {
      <button
        type="button"
        [class.square]="isSquare"
        [class.none]="colour === 'transparent'"
        [style.--colour]="colour"
        [attr.aria-label]="colour === 'transparent' ? 'No color' : colour"
        [attr.aria-pressed]="colour === chosen"
        (click)="choose.emit(colour)"
      ></button>
    }
    @if (!isSquare) {
      <label>More Colors<input type="color" [value]="chosen" (input)="choose.emit($any($event.target).value)" /></label>
    }
  `,
})
export class ColourSwatches {
  /**
   * Each text is also its own key in the loop, so a colour should stand in the list once.
   * "transparent" gets a struck-through look and the label "No color".
   */
  @Input({ required: true }) colours: readonly string[] = [];
  /**
   * Compared letter by letter with the swatches: "#1a1a1a" would not mark the swatch "#1A1A1A",
   * nor "#FFFFFF" the one called "white".
   */
  @Input({ required: true }) chosen = "";
  /** Whether the swatches are square and offer no other colours, as for notes. */
  @Input({ transform: booleanAttribute }) isSquare = false;
  /**
   * The free colour field fires on `input`, so one visit to the picker can send many colours in a
   * row.
   */
  @Output() readonly choose = new EventEmitter<string>();
}
