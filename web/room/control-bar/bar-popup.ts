import { CdkTrapFocus } from "@angular/cdk/a11y";
import { CdkConnectedOverlay, type ConnectedPosition } from "@angular/cdk/overlay";
import { NgTemplateOutlet } from "@angular/common";
import {
  ChangeDetectionStrategy,
  Component,
  ContentChild,
  EventEmitter,
  Input,
  Output,
  TemplateRef,
} from "@angular/core";

/** A panel above its button, or below where there is no room above, with anything in it. Escape or a click elsewhere closes it. */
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
      (detach)="close()"
    >
      <div class="popup" role="dialog" cdkTrapFocus cdkTrapFocusAutoCapture [attr.aria-label]="label">
        <ng-container [ngTemplateOutlet]="content ?? null" />
      </div>
    </ng-template>
  `,
})
export class BarPopup {
  /** Its button: one of the bar's own sets it by `[popup]`. */
  @Input() origin!: HTMLElement;
  @Input({ required: true }) label = "";
  @Input() isOpen = false;
  @Output() readonly closed = new EventEmitter<void>();
  @ContentChild(TemplateRef) content?: TemplateRef<unknown>;

  readonly positions: ConnectedPosition[] = [
    { originX: "center", originY: "top", overlayX: "center", overlayY: "bottom", offsetY: -12 },
    { originX: "center", originY: "bottom", overlayX: "center", overlayY: "top", offsetY: 12 },
  ];

  /** A narrow window has no room for some buttons: the bar itself takes their place. */
  get place() {
    return this.origin.offsetParent ? this.origin : (this.origin.closest("nav") ?? this.origin);
  }

  close() {
    this.isOpen = false;
    this.closed.emit();
  }

  /** The button itself closes what it opened. */
  clickedOutside({ target }: MouseEvent) {
    if (!this.origin.contains(target as Node)) this.close();
  }
}
