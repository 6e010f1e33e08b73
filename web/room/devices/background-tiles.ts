import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { RoomClient } from "../room-client.ts";
import { VbService } from "./virtual-background.ts";

/** What can stand behind the person at the camera: nothing, a blur, a picture, a picture of their own. */
@Component({
  selector: "background-tiles",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  templateUrl: "./background-tiles.html",
  styleUrl: "./background-tiles.css",
})
export class BackgroundTiles {
  readonly roomClient = inject(RoomClient);
  readonly vbService = inject(VbService);
}
