/*
 * Shows a ticket card in the browser's own modal dialog, opened as soon as the view exists. Inputs
 * go straight down to the card, and its join and leave events come back up unchanged. The native
 * close event becomes `dismiss`. No code here closes the dialog, so whoever placed it has to react
 * to the outputs.
 */
import {
  type AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  Output,
} from "@angular/core";
import { TicketCard } from "./ticket-card.ts";

/** The ticket over the page on which somebody has just registered. */
@Component({
  selector: "ticket-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [TicketCard],
  styles: `
    dialog {
      width: min(450px, calc(100vw - 24px));
      padding: 32px 24px 20px;
      border: 0;
      border-radius: var(--mat-sys-corner-large);
      background: var(--mat-sys-surface);
      color: inherit;
    }
    dialog::backdrop {
      background: rgb(0 0 0 / 0.5);
    }
  `,
  template: `
    <dialog aria-labelledby="ticket-heading" (close)="dismiss.emit()">
      <ticket-card
        [leaving]="leaving"
        [event]="event"
        [joinLink]="joinLink"
        [accessCode]="accessCode"
        [notice]="notice"
        [isMailHeld]="isMailHeld"
        [hasActions]="hasActions"
        (join)="join.emit()"
        (leave)="leave.emit()"
      />
    </dialog>
  `,
})
export class TicketDialog implements AfterViewInit {
  /**
   * The host element, within which `ngAfterViewInit` looks for the dialog.
   */
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  @Input({ required: true }) event!: TicketCard["event"];
  @Input() joinLink = "";
  @Input() accessCode = "";
  @Input() notice = "";
  @Input() isMailHeld = false;
  @Input() leaving = "Close";
  @Input() hasActions = true;
  @Output() readonly join = new EventEmitter<void>();
  @Output() readonly leave = new EventEmitter<void>();
  /** Emits after Escape, which a page can't refuse twice. It leads nowhere. */
  @Output() readonly dismiss = new EventEmitter<void>();

  ngAfterViewInit() {
    // The dialog comes from the template, so it can't be found before this hook. `showModal`
    // brings the backdrop, makes the page behind inert and lets Escape close it; the `open`
    // attribute alone would do none of that.
    this.#element.querySelector("dialog")?.showModal();
  }
}
