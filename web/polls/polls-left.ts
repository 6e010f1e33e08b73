/*
 * Shows a button while `room.pollsLeft` holds something, and writes those polls' votes on a click.
 * The same value feeds a warning about leaving the page, which falls silent once a write has
 * succeeded.
 */
import { ChangeDetectionStrategy, Component, inject, Injector } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { addLoss } from "../core/losses.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { RoomClient } from "../room/room-client.ts";

/** Offers the votes of an event's polls to whoever led them, on the closing screen. */
@Component({
  selector: "polls-left",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  template: `
    @if (room.pollsLeft) {
      <button matButton="tonal" [disabled]="isBusy" [attr.aria-busy]="isBusy" (click)="save()">
        <mat-icon>bar_chart</mat-icon>Save poll results
      </button>
    }
  `,
})
export class PollsLeft {
  readonly room = inject(RoomClient);
  readonly #injector = inject(Injector);
  readonly #toast = inject(ToastService);
  isBusy = false;
  #isSaved = false;

  constructor() {
    const isMissed = () => !this.#isSaved && this.room.pollsLeft;
    addLoss({ text: () => (isMissed() ? "Your poll results aren't saved yet." : null), asks: ["page"] });
  }

  async save() {
    // Held in a local, so that name and polls belong together even if `room.pollsLeft` changes
    // while the module loads.
    const left = this.room.pollsLeft;
    if (!left) return;
    this.isBusy = true;
    try {
      // Loaded on demand. A failed import ends in the same catch as a failed write.
      const { PollExport } = await import("./poll-export.ts");
      await this.#injector.get(PollExport).writeAll(left.eventName, left.polls);
      // Reached only after the write resolved, so a failure keeps the warning and allows another
      // try.
      this.#isSaved = true;
    } catch (error) {
      console.error("poll results:", error);
      this.#toast.toast("The results could not be downloaded. Try again", ToastKind.Danger, 5000);
    }
    this.isBusy = false;
  }
}
