import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { AppState } from "../../core/app-state.ts";
import { openProfile } from "./open-profile.ts";

/** A button beside a text about what waits for a verified address. It asks for the code on the same page. */
@Component({
  selector: "verify-email",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton],
  styles: `
    button {
      margin-block: 4px;
    }
  `,
  template: `
    @if (appState.CurrentUser?.isEmailVerify === false) {
      <button matButton="tonal" type="button" class="vimo-small" (click)="openProfile(dialog, 'email')">
        Verify Email
      </button>
    }
  `,
})
export class VerifyEmail {
  readonly appState = inject(AppState);
  readonly dialog = inject(MatDialog);
  readonly openProfile = openProfile;
}
