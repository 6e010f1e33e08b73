/*
 * Holds the buttons under a webinar and two ways out of it: leaving alone, or ending it for
 * everybody. Both may be stopped by a check first, and both finish by emitting leaveRoom. Nothing
 * here closes the page itself, so the parent has to act on that event. The lists of items are
 * built once, along with the component.
 */
import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, inject, Injector, Output } from "@angular/core";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { isMobileWebBrowser } from "../../core/device.ts";
import { isMeant } from "../../core/dialogs/named-confirm-dialog.ts";
import { Losses } from "../../core/losses.ts";
import { ToastKind } from "../../core/toasts/toast-service.ts";
import { BarButton } from "../../room/control-bar/bar-button.ts";
import { steadyItems } from "../../room/control-bar/bar-items.ts";
import { ItemButtons } from "../../room/control-bar/item-buttons.ts";
import { MediaButtons } from "../../room/control-bar/media-buttons.ts";
import { ReactionsButton } from "../../room/control-bar/reactions-button.ts";
import { hideWhenIdle } from "../../room/page/hide-when-idle.ts";
import { RoomExit } from "../../room/page/room-exit.ts";
import { RoomClient } from "../../room/room-client.ts";
import { messageItems, panelItems, stageItems } from "./webinar-items.ts";

/** The bar under a webinar. It hides when nothing moves, and comes back with the pointer or a key. */
@Component({
  selector: "webinar-bottom-bar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    BarButton,
    ItemButtons,
    MatDivider,
    MatIcon,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    MediaButtons,
    ReactionsButton,
  ],
  templateUrl: "./webinar-bottom-bar.html",
  styleUrls: [
    "../../room/control-bar/control-bar.css",
    "../../room/control-bar/bar-slot.css",
    "./webinar-bottom-bar.css",
  ],
  host: { class: "bare" },
})
export class WebinarBottomBarComponent {
  readonly roomClient = inject(RoomClient);
  readonly #exit = inject(RoomExit);
  readonly #losses = inject(Losses);
  /**
   * Kept for the question in leaveRoomClicked, which runs after a click, when inject() can no
   * longer be called.
   */
  readonly #injector = inject(Injector);
  readonly #host: HTMLElement = inject(ElementRef).nativeElement;
  @Output() readonly leaveRoom = new EventEmitter<void>();
  readonly isPhone = isMobileWebBrowser;
  readonly stageItems = stageItems();
  /**
   * This and the next list read roomClient while the fields are being set, so they must stay below
   * it.
   */
  readonly messageItems = steadyItems(this.roomClient, messageItems());
  readonly panelItems = steadyItems(this.roomClient, panelItems());

  constructor() {
    hideWhenIdle(this.#host, document);
  }

  /**
   * A getter, so that a change of role during the webinar reaches the view.
   */
  get leads() {
    return this.roomClient.isHostOrCoHost;
  }

  /** Ends the webinar for everybody. Asks first if others are there or something would be lost. */
  async leaveRoomClicked(name: "leaveWebinar" | "endMeetingDialog") {
    const also = this.#losses.textOf("end");
    // Null means that nothing would be lost. Somebody alone with null ends at once, while a single
    // peer or a single loss brings the question.
    const isMissed = also !== null || this.roomClient.PS_peers.length > 0;
    // A refusal returns before anything is ended or emitted, so the person stays in the room.
    if (isMissed && !(await isMeant(this.#injector, name, also))) return;
    try {
      await this.roomClient.endWebinarEvent();
    } catch (error) {
      // With "endMeetingDialog" a failed end is passed on and leaveRoom isn't emitted. With
      // "leaveWebinar" the person is warned and still goes.
      if (name === "endMeetingDialog") throw error;
      // Leaving works even if the room doesn't answer. The desktop app closes the window, and toasts with it.
      const text = "You have left, but the webinar may still be running. Open it again to end it.";
      this.roomClient.activity.toast(text, ToastKind.Warning, 15_000);
      this.roomClient.activity.notifySystem("Vimo", text);
    }
    // Waits until the call to end the webinar has settled, whether it worked or its failure was
    // let through above.
    this.leaveRoom.emit();
  }

  /**
   * Goes alone: the webinar isn't ended, and a refusal by the exit check leaves everything as it
   * was.
   */
  async leave() {
    if (await this.#exit.mayLeave()) this.leaveRoom.emit();
  }
}
