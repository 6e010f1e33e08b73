/*
 * Shows the ways into the event as read-only fields with copy buttons, followed by buttons that
 * copy or share the whole invitation. The template runs through `fields` and leaves out those
 * whose value is empty. Focusing a field selects its text, so that it can also be copied by hand.
 * Copying and sharing are left to the room and the view actions.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatFormField, MatLabel, MatSuffix } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { Named } from "../../core/look/named.ts";
import { HereOnly } from "../../core/navigation/here-only.ts";
import { ViewActions } from "./view-actions.ts";

@Component({
  selector: "invitation-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [HereOnly, MatButton, MatFormField, MatIcon, MatIconButton, MatInput, MatLabel, MatSuffix, Named],
  styles: `
    :host {
      display: grid;
      gap: var(--vimo-space-3);
      width: min(340px, calc(100vw - 48px));
    }
  `,
  template: `
    @for (field of fields; track field.label) {
      @if (field.value()) {
        <mat-form-field class="vimo-well">
          <mat-label>{{ field.label }}</mat-label>
          <input
            matInput
            readonly
            [placeholder]="field.placeholder"
            [value]="field.value()"
            (focus)="$any($event.target).select()"
          />
          <button matIconButton matIconSuffix [named]="field.copyLabel" (click)="field.copy()">
            <mat-icon>content_copy</mat-icon>
          </button>
        </mat-form-field>
      }
      @if ($first) {
        <here-only />
      }
    }
    <button matButton="tonal" (click)="room.copyInvitation()"><mat-icon>content_copy</mat-icon>Copy invitation</button>
    @if (actions.canShareLink) {
      <button matButton="tonal" (click)="actions.shareEventLink()">
        <mat-icon>ios_share</mat-icon>Share invitation
      </button>
    }
  `,
})
export class InvitationMenu {
  readonly actions = inject(ViewActions);
  readonly room = this.actions.roomClient;
  /**
   * The order matters: the `here-only` element follows the first entry, even if that entry has no
   * value and isn't drawn. The labels must differ, as the loop tracks the entries by them.
   */
  readonly fields = [
    {
      label: "Event Link",
      placeholder: "Link",
      copyLabel: "Copy link",
      // A function, so the value is read at each check and a link that is set later still appears.
      value: () => this.room.ME_inviteLink,
      copy: () => this.room.ME_copyLink(),
    },
    {
      label: "Event ID",
      placeholder: "ID",
      copyLabel: "Copy event ID",
      value: () => this.room._roomId,
      copy: () => this.room.ME_copyRoomId(),
    },
    {
      label: "Passcode",
      placeholder: "Passcode",
      copyLabel: "Copy passcode",
      // Without a passcode the whole field is left out, together with its copy button.
      value: () => this.room.ME_passcode,
      copy: () => this.room.ME_copyRoomPass(),
    },
  ];
}
