import { ChangeDetectionStrategy, Component, model } from "@angular/core";
import { MatCheckbox } from "@angular/material/checkbox";
import { desktopBridge } from "../../core/bridge.ts";

/** Asks whether other people use this computer. Not in the desktop app, which is its user's own. */
@Component({
  selector: "shared-computer-box",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatCheckbox],
  template: `
    @if (isBrowser) {
      <mat-checkbox [checked]="isShared()" (change)="isShared.set($event.checked)">
        This is a shared computer
      </mat-checkbox>
    }
  `,
})
export class SharedComputerBox {
  readonly isShared = model(false);
  readonly isBrowser = !desktopBridge();
}
