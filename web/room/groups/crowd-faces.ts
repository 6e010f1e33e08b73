/*
 * Places a round-the-middle avatar for each person at the spot where the tile would have been.
 * Tiles are in the grid's own measure and are multiplied by scale here. With scale 0.5, a tile at
 * x 100 that is 50 wide and 30 high gives a size of 15 and a left of 62.5 - 7.5 = 55.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { Box } from "../../core/boxes.ts";
import { Avatar } from "../../core/look/avatar.ts";

export interface Face {
  peer: PeerRecord;
  tile: Box;
}

/** People who are too small for a tile. Redrawn only when one of them moves, as there may be thousands. */
@Component({
  selector: "crowd-faces",
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [Avatar],
  template: `
    @for (face of faces; track face.peer.id) {
      @let size = scale * least(face.tile.width, face.tile.height);
      <app-avatar
        [name]="face.peer.displayName"
        [title]="face.peer.displayName"
        [style.left.px]="scale * (face.tile.x + face.tile.width / 2) - size / 2"
        [style.top.px]="scale * (face.tile.y + face.tile.height / 2) - size / 2"
        [style.width.px]="size"
        [style.height.px]="size"
        [style.font-size.px]="size * 0.4"
      />
    }
  `,
  styles: `
    app-avatar {
      position: absolute;
    }
  `,
})
export class CrowdFaces {
  readonly least = Math.min;
  /**
   * Needs a new array for each change, since OnPush doesn't notice one altered in place. AllGroups
   * replaces it only when a person or tile differs.
   */
  @Input({ required: true }) faces: readonly Face[] = [];
  @Input() scale = 1;
}
