/*
 * Puts a button in the bar that opens ReactionsMenu in a popup. The menu is in an ng-template that
 * the popup receives, and its chosen event closes the popup again. The menu decides when to send
 * that event.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { RoomClient } from "../room-client.ts";
import { BarButton } from "./bar-button.ts";
import { steady } from "./bar-items.ts";
import { BarPopup } from "./bar-popup.ts";
import { ReactionsMenu } from "./reactions-menu.ts";

/** The button for reactions, for everybody in a group. */
@Component({
  selector: "reactions-button",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BarButton, BarPopup, ReactionsMenu],
  styleUrl: "./bar-slot.css",
  styles: ":host { display: contents; }",
  host: { role: "presentation" },
  template: `
    @if (isShown()) {
      <li>
        <button barButton icon="mood" look="live" [popup]="reactions">Reactions</button>
        <bar-popup #reactions label="Reactions">
          <ng-template><reactions-menu (chosen)="reactions.close()" /></ng-template>
        </bar-popup>
      </li>
    }
  `,
})
export class ReactionsButton {
  readonly #room = inject(RoomClient);
  /**
   * Both are needed: somebody who is in the room but has no group yet gets no button.
   */
  readonly isShown = steady(this.#room, () => this.#room.ME_me !== null && this.#room.GS_myGroupId !== null);
}
