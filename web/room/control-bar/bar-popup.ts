import { CdkTrapFocus } from "@angular/cdk/a11y";
import { CdkConnectedOverlay, type ConnectedPosition } from "@angular/cdk/overlay";
import { NgTemplateOutlet } from "@angular/common";
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  ContentChild,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  Output,
  TemplateRef,
  ViewChild,
} from "@angular/core";
import { takesKeys } from "../../core/keys.ts";

/** A panel above its button, or below if there is more room. Escape or a press elsewhere closes it. */
@Component({
  selector: "bar-popup",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CdkConnectedOverlay, CdkTrapFocus, NgTemplateOutlet],
  styleUrl: "./bar-popup.css",
  template: `
    <ng-template
      cdkConnectedOverlay
      [cdkConnectedOverlayPush]="true"
      [cdkConnectedOverlayViewportMargin]="6"
      [cdkConnectedOverlayOrigin]="$any(isOpen ? place : origin)"
      [cdkConnectedOverlayPositions]="positions"
      [cdkConnectedOverlayOpen]="isOpen"
      (overlayOutsideClick)="clickedOutside($event)"
      (attach)="takeFocus()"
      (detach)="returnFocus(); close()"
    >
      <div #panel class="popup" role="dialog" cdkTrapFocus [attr.aria-label]="label">
        <ng-container [ngTemplateOutlet]="content ?? null" />
      </div>
    </ng-template>
  `,
})
export class BarPopup {
  /** Its button. One of the bar sets it by `[popup]`. */
  @Input() origin!: HTMLElement;
  @Input({ required: true }) label = "";
  @Input() isOpen = false;
  @Output() readonly closed = new EventEmitter<void>();
  @ContentChild(TemplateRef) content?: TemplateRef<unknown>;
  @ViewChild(CdkTrapFocus) trap?: CdkTrapFocus;
  @ViewChild("panel") panel?: ElementRef<HTMLElement>;
  readonly #injector = inject(Injector);
  #before: HTMLElement | null = null;

  readonly positions: ConnectedPosition[] = [
    { originX: "center", originY: "top", overlayX: "center", overlayY: "bottom", offsetY: -12 },
    { originX: "center", originY: "bottom", overlayX: "center", overlayY: "top", offsetY: 12 },
  ];

  /** Where it opens: at its button or, if a narrow window has no room for that, at the bar. */
  get place() {
    return this.origin.offsetParent ? this.origin : (this.origin.closest("nav") ?? this.origin);
  }

  /** Focuses the panel, unless somebody is typing or has a question to answer. */
  takeFocus() {
    const take = () => {
      this.#before = document.activeElement as HTMLElement | null;
      if (!this.#before?.closest(takesKeys)) this.trap?.focusTrap?.focusInitialElement();
    };
    afterNextRender({ read: take }, { injector: this.#injector });
  }

  /** Gives the focus back, unless a press elsewhere has moved it already. */
  returnFocus() {
    if (document.activeElement === document.body) this.#before?.focus();
  }

  close() {
    this.isOpen = false;
    this.closed.emit();
  }

  /** Closes a panel that was shown for a moment, unless the mouse is on it or somebody searches in it. */
  closeUnlessUsed() {
    const isUsed = this.panel?.nativeElement.matches(":hover, :has(input:not([type=checkbox]):focus)");
    if (!isUsed) this.isOpen = false;
  }

  /** Closes it after a press elsewhere. The button does so itself. */
  clickedOutside({ target }: MouseEvent) {
    if (!this.origin.contains(target as Node)) this.close();
  }
}
