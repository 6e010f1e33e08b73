/*
 * Shows a group's menu button and runs the line that is pressed. The lines are worked out from the
 * group and the room whenever the template reads them, so they follow changes of either without
 * being stored. A press comes back as the line's `run`, which goes either to the room directly or
 * through `GroupMoves`, where moves have further conditions.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import { OnePress } from "../../core/look/one-press.ts";
import { RoomClient } from "../room-client.ts";
import { CalmLines } from "../tiles/calm-lines.ts";
import { namesOf } from "../tiles/peer-menu-lines.ts";
import { type GroupAction, groupMenuLines } from "./group-menu-lines.ts";
import { GroupMoves } from "./group-moves.ts";

/** A group's menu. Without anything to do there is no button. */
@Component({
  selector: "group-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CalmLines, MatIcon, MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger, OnePress],
  template: `
    @if (lines.length) {
      <button class="chip-button" [matMenuTriggerFor]="menu" [attr.aria-label]="'Actions for ' + group.name">
        <mat-icon>more_vert</mat-icon>
      </button>
    }
    <mat-menu #menu>
      <ng-template matMenuContent>
        @let shown = lines | calmLines;
        <div [onePress]="namesOf(shown)">
          @for (line of shown; track line.run) {
            <button mat-menu-item (click)="run(line.run)">
              <mat-icon>{{ line.icon }}</mat-icon>
              {{ line.label }}
            </button>
          }
        </div>
      </ng-template>
    </mat-menu>
  `,
  styleUrl: "./chip-button.css",
})
export class GroupMenu {
  readonly #room = inject(RoomClient);
  readonly #moves = inject(GroupMoves);
  /**
   * A template reaches only members of its class, so the imported function needs a field.
   */
  readonly namesOf = namesOf;
  @Input({ required: true }) group!: GroupRecord;

  /**
   * Builds a new array at each read, so the template tracks lines by `run`, which must stay unique
   * within a menu. It is empty while groups aren't in use, which removes the button.
   */
  get lines() {
    return this.#room.areGroupsInUse ? groupMenuLines(this.group, this.#room) : [];
  }

  run(action: GroupAction): Promise<void> {
    const { group } = this;
    // Has no default: under strict null checks, a new `GroupAction` without a case fails to
    // compile. Both toggles send the opposite of the group's state at the time of the press.
    switch (action) {
      case "toggleLock":
        return this.#room.setGroupLockStatus(group.id, !group.lockStatus);
      case "startGroup":
        return this.#moves.startGroup();
      // `moveTo` looks at the lock again, so a group that was locked since the menu opened leads
      // to the question instead of a join.
      case "join":
        return this.#moves.moveTo(group);
      // Goes to the room without the dialog of `GroupMoves`, as the pressed line already said what
      // it does.
      case "ask":
        return this.#room.cancelThenJoinGroup(group.id);
      case "withdraw":
        return this.#room.cancelJoinGroup(group.id);
      case "toggleAnonymous":
        return this.#room.setGroupAnonymousStatus(group.id, !group.isAnonymous);
    }
  }
}
