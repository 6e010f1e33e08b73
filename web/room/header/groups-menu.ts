/*
 * Lists the groups that can be joined as expandable rows, with a Join button on each except my
 * own. The rows come from the room on every check, cut to the first `drawn`, and the list end is
 * bound to that number in both directions so that it can let more rows in. Members are looked up
 * when a panel's content is rendered. An anonymous group that is not mine shows just its number of
 * peers, and so never gets to membersOf.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import {
  MatAccordion,
  MatExpansionPanel,
  MatExpansionPanelContent,
  MatExpansionPanelHeader,
  MatExpansionPanelTitle,
} from "@angular/material/expansion";
import { MatIcon } from "@angular/material/icon";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import { atOnce, ListEnd } from "../../core/list-end.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { GroupMoves } from "../groups/group-moves.ts";
import { groupsToJoin } from "../groups/room-places.ts";
import { RoomClient } from "../room-client.ts";

/** The groups with their members, and buttons to join one. */
@Component({
  selector: "groups-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    Avatar,
    MatAccordion,
    MatButton,
    ListEnd,
    MatExpansionPanel,
    MatExpansionPanelContent,
    MatExpansionPanelHeader,
    MatExpansionPanelTitle,
    MatIcon,
  ],
  template: `
    <mat-accordion displayMode="flat">
      @for (group of groups.slice(0, drawn); track group.id) {
        <div class="group">
          <mat-expansion-panel>
            <mat-expansion-panel-header>
              <mat-panel-title>
                @if (group.lockStatus) {
                  <mat-icon role="img" aria-hidden="false" aria-label="Locked">lock</mat-icon>
                }
                <span class="cut" [title]="group.name">{{ group.name }}</span>
              </mat-panel-title>
            </mat-expansion-panel-header>
            <ng-template matExpansionPanelContent>
              @if (group.isAnonymous && group.id !== room.GS_myGroupId) {
                <p class="muted">{{ group.peers.length }} {{ group.peers.length === 1 ? "person" : "people" }}</p>
              } @else {
                <ul>
                  @for (person of membersOf(group); track person.id) {
                    <li>
                      <app-avatar class="s28" [name]="person.displayName" />
                      <span class="cut">{{ person.displayName }}</span>
                    </li>
                  }
                </ul>
              }
            </ng-template>
          </mat-expansion-panel>
          @if (group.id !== room.GS_myGroupId) {
            <button
              matButton="tonal"
              class="vimo-small"
              [attr.aria-label]="'Join ' + group.name"
              (click)="moves.moveTo(group)"
            >
              Join
            </button>
          }
        </div>
      } @empty {
        <p class="muted">No groups yet</p>
      }
    </mat-accordion>
    <list-end [length]="groups.length" [(shown)]="drawn" />
  `,
  styles: `
    :host {
      display: block;
      width: min(320px, calc(100vw - 48px));
      --mat-expansion-container-elevation-shadow: none;
      --mat-expansion-container-background-color: transparent;
    }
    .group {
      display: grid;
      grid-template-columns: minmax(0, 1fr) 60px;
      align-items: start;
      gap: var(--vimo-space-2);
    }
    .group > button {
      margin-top: var(--vimo-space-2);
    }
    .group + .group {
      border-top: 1px solid var(--mat-sys-outline-variant);
    }
    mat-panel-title {
      flex: 1;
      gap: var(--vimo-space-1);
      min-width: 0;
      max-width: 200px;
      --vimo-icon: 16px;
    }
    li {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-2);
      height: 36px;
    }
  `,
})
export class GroupsMenu {
  readonly room = inject(RoomClient);
  /**
   * The Join button hands the whole group record to this service; the menu itself changes nothing
   * in the room.
   */
  readonly moves = inject(GroupMoves);
  /**
   * How many rows are drawn at present. It may exceed the number of groups, as slice then simply
   * returns all of them.
   */
  drawn = atOnce;

  /**
   * Read more than once in each check, for the rows and for the list end's length, so it must stay
   * cheap and free of side effects. The result is a new array each time; tracking by group id lets
   * the existing rows survive that.
   */
  get groups() {
    return groupsToJoin(this.room);
  }

  /**
   * Resolves the ids of a group to people. With peers "a" and "b" of whom only "a" is known to the
   * room, another group yields [a] and my own yields [me, a].
   */
  membersOf({ id, peers }: GroupRecord) {
    const { ME_me: me, GS_myGroupId } = this.room;
    // An id without a known peer becomes an empty array, which flatMap removes, so the template
    // never meets a missing person when it reads `person.id`.
    const others = peers.flatMap((peerId) => this.room.peerOf(peerId) ?? []);
    return me && id === GS_myGroupId ? [me, ...others] : others;
  }
}
