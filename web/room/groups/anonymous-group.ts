/*
 * Stands in for the members of a group that hides them, with its name, a head count and a button
 * to join. The group comes in as an input and a click goes out through join, so moving there is
 * left to the parent: AppGroup answers with moves.moveTo. Hosts and co-hosts also get the group's
 * menu.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import { RoomClient } from "../room-client.ts";
import { GroupMenu } from "./group-menu.ts";

/** A group that shows outsiders only the number of its members. */
@Component({
  selector: "anonymous-group",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [GroupMenu, MatButton, MatIcon],
  template: `
    <h3>{{ group.name }}</h3>
    <p class="muted">({{ group.peers.length }} {{ group.peers.length === 1 ? "person" : "people" }})</p>
    <button matButton="tonal" class="vimo-small" (click)="join.emit()"><mat-icon>arrow_forward</mat-icon>Join</button>
    <div class="corner">
      @if (group.lockStatus) {
        <mat-icon role="img" aria-hidden="false" class="isLocked" aria-label="Locked Group">lock</mat-icon>
      }
      @if (roomClient.isHostOrCoHost) {
        <group-menu [group]="group" />
      }
    </div>
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      place-content: center;
      justify-items: center;
      gap: 2px;
      height: 100%;
      padding: var(--vimo-space-2);
      border-radius: var(--mat-sys-corner-medium);
      background: var(--vimo-tile);
      text-align: center;
    }
    h3 {
      overflow-wrap: anywhere;
      font: var(--mat-sys-title-medium);
    }
    button {
      margin-top: var(--vimo-space-2);
    }
    .corner {
      position: absolute;
      top: 8px;
      right: 8px;
      display: flex;
      align-items: center;
      gap: 4px;
      --vimo-icon: 16px;
    }
    .isLocked {
      color: var(--vimo-muted);
    }
  `,
})
export class AnonymousGroup {
  readonly roomClient = inject(RoomClient);
  /**
   * The count is the plain length of peers. It can be higher than the number of cells an open
   * group would get, because cellsOf drops ids that PS_peers doesn't know.
   */
  @Input({ required: true }) group!: GroupRecord;
  /**
   * Carries no value, as the parent already knows which group it passed in. It is emitted for a
   * locked group too.
   */
  @Output() readonly join = new EventEmitter<void>();
}
