/*
 * Draws one group as a card whose people come from cellsOf, the same function that fills the large
 * grid. Header and people are built only once the card is needed, is mine or has been seen; until
 * then the host is an empty box whose minimum height holds its place in the list. A group that
 * hides its members yields a single hidden cell, which becomes an anonymous-group across both
 * columns.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import { WhenSeen } from "../../core/when-seen.ts";
import { RoomClient } from "../room-client.ts";
import { PersonTile } from "../tiles/person-tile.ts";
import { AnonymousGroup } from "./anonymous-group.ts";
import { GroupMoves } from "./group-moves.ts";
import { GroupHeaderComponent } from "./group-name-panel.ts";
import { cellsOf } from "./grid-plan.ts";

/**
 * The width told to each tile. The real width comes from the two equal columns in the styles.
 */
const tileWidth = 180;

/** A group on a narrow screen: its header, and below it its people, two in a row. In my own group I come first. */
@Component({
  selector: "app-group",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AnonymousGroup, GroupHeaderComponent, PersonTile],
  hostDirectives: [WhenSeen],
  host: {
    "[class.isMine]": "isMine",
    "[class.isHeard]": "!isMine && roomClient.Event_isHostOnlyListenAll",
  },
  template: `
    @if (isNeeded || isMine || isSeen) {
      <group-name-panel [group]="group" />
      <div class="people">
        @for (cell of cells; track cell.id) {
          @if (cell.kind === "hidden") {
            <anonymous-group [group]="group" (join)="moves.moveTo(group)" />
          } @else {
            <person-tile [peer]="cell.peer" [width]="tileWidth" [class.isFirst]="cell.kind === 'me'" />
          }
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vimo-space-2);
      min-height: 194px;
      padding: var(--vimo-space-2);
      border: 2px solid var(--mat-sys-outline-variant);
      border-radius: var(--mat-sys-corner-large);
    }
    :host(.isMine) {
      border-color: #f2709c;
    }
    :host(.isHeard) {
      border-color: var(--vimo-hand);
    }
    group-name-panel {
      justify-self: start;
      max-width: 100%;
    }
    .people {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      grid-auto-rows: 136px;
      gap: var(--vimo-space-2);
    }
    .isFirst {
      order: -1;
    }
    anonymous-group {
      grid-column: 1 / -1;
    }
  `,
})
export class AppGroup {
  readonly roomClient = inject(RoomClient);
  readonly moves = inject(GroupMoves);
  /**
   * Templates reach only members of the class, so the constant is repeated here.
   */
  readonly tileWidth = tileWidth;
  @Input({ required: true }) group!: GroupRecord;
  /** Whether it is drawn before anybody has scrolled to it. */
  @Input() isNeeded = true;
  /**
   * Nothing here sets it back to false, so a card stays drawn after it has scrolled out of sight.
   */
  isSeen = false;

  constructor() {
    inject(WhenSeen).whenSeen.subscribe(() => (this.isSeen = true));
  }

  /**
   * False for every group while GS_myGroupId is null.
   */
  get isMine() {
    return this.group.id === this.roomClient.GS_myGroupId;
  }

  get cells() {
    return cellsOf([this.group], this.roomClient);
  }
}
