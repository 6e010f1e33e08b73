/*
 * Draws the menu of a person's tile and runs the chosen action. The content sits in a lazy
 * template, so it is created when the menu opens. The lines are worked out anew whenever the
 * template is checked, go through calmLines, and each button then calls the member of PeerActions
 * that its line names, with the peer of this tile.
 */
import { ChangeDetectionStrategy, Component, inject, Input, ViewChild } from "@angular/core";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuContent, MatMenuItem } from "@angular/material/menu";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { OnePress } from "../../core/look/one-press.ts";
import { WebinarService } from "../../webinar/webinar-service.ts";
import { RoomClient } from "../room-client.ts";
import { CalmLines } from "./calm-lines.ts";
import { PeerActions } from "./peer-actions.ts";
import { namesOf, peerMenuLines } from "./peer-menu-lines.ts";

/** The menu of a person's tile. While it is open, it changes with the room. */
@Component({
  selector: "peer-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CalmLines, MatDivider, MatIcon, MatMenu, MatMenuContent, MatMenuItem, OnePress],
  template: `
    <mat-menu yPosition="above" class="peerMenu">
      <ng-template matMenuContent>
        <p class="whose cut" [title]="peer.displayName">{{ peer.displayName }}</p>
        @let shown = lines | calmLines;
        <div [onePress]="namesOf(shown)">
          @for (line of shown; track line.run) {
            @if (line.isDanger) {
              <mat-divider />
            }
            <button mat-menu-item [class.vimo-danger]="line.isDanger" (click)="actions[line.run](peer)">
              <mat-icon>{{ line.icon }}</mat-icon>
              {{ line.label }}
            </button>
          }
        </div>
      </ng-template>
    </mat-menu>
  `,
})
export class PeerMenu {
  readonly actions = inject(PeerActions);
  /**
   * A template sees members of its class and not imports, so the function is held here.
   */
  readonly namesOf = namesOf;
  readonly #room = inject(RoomClient);
  readonly #webinar = inject(WebinarService);
  /**
   * Static, as mat-menu stands outside any condition in the template. It is therefore set before
   * the first check, and a trigger can be given it from the start.
   */
  @ViewChild(MatMenu, { static: true }) menu!: MatMenu;
  @Input({ required: true }) peer!: PeerRecord;
  @Input() bInviteOptionVisible = false;
  @Input() isStagePeer = false;

  /**
   * Nothing is cached: each read asks the list again with the present state of the room, which is
   * how an open menu follows a mute or a changed role.
   */
  get lines() {
    return peerMenuLines({
      room: this.#room,
      peer: this.peer,
      bInviteOptionVisible: this.bInviteOptionVisible,
      isStagePeer: this.isStagePeer,
      enablePublicChat: this.#webinar.enablePublicChat,
    });
  }
}
