import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { RoomClient } from "../room-client.ts";
import { type BackgroundChoice, VbService } from "./virtual-background.ts";

const steps: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

/** The choice of backgrounds: none, a blur, a picture, or the user's own picture. */
@Component({
  selector: "background-tiles",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  templateUrl: "./background-tiles.html",
  styleUrl: "./background-tiles.css",
  host: { "(keydown)": "move($event)" },
})
export class BackgroundTiles {
  readonly roomClient = inject(RoomClient);
  readonly vbService = inject(VbService);

  /** Whether the Tab key leads to this background: only to the chosen one. */
  isStop(image: BackgroundChoice) {
    const all = this.vbService.listOfAllVBImgs;
    return image === (all.find(({ id }) => id === this.roomClient.selectedImageId) ?? all[0]);
  }

  /** Goes from one to the next with the arrow keys. */
  move(event: KeyboardEvent) {
    const step = steps[event.key];
    if (!step) return;
    event.preventDefault();
    const all = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>(".choice")];
    const index = all.indexOf(event.target as HTMLElement);
    all[(index + step + all.length) % all.length]?.focus();
  }
}
