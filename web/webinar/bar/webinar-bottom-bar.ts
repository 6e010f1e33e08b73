import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, inject, Output } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { isMobileWebBrowser } from "../../core/device.ts";
import { type NamedConfirmData, NamedConfirmDialogComponent } from "../../core/dialogs/named-confirm-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { BarButton } from "../../room/control-bar/bar-button.ts";
import { steadyItems } from "../../room/control-bar/bar-items.ts";
import { ItemButtons } from "../../room/control-bar/item-buttons.ts";
import { MediaButtons } from "../../room/control-bar/media-buttons.ts";
import { ReactionsButton } from "../../room/control-bar/reactions-button.ts";
import { whatGoes } from "../../room/control-bar/what-goes.ts";
import { hideWhenIdle } from "../../room/page/hide-when-idle.ts";
import { RoomClient } from "../../room/room-client.ts";
import { LiveState } from "../../studio/golive/live-state.ts";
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
  readonly #dialog = inject(MatDialog);
  readonly #live = inject(LiveState);
  readonly #goesWithIt = whatGoes();
  readonly #host: HTMLElement = inject(ElementRef).nativeElement;
  @Output() readonly leaveRoom = new EventEmitter<void>();
  readonly isPhone = isMobileWebBrowser;
  readonly stageItems = stageItems();
  readonly messageItems = steadyItems(this.roomClient, messageItems());
  readonly panelItems = steadyItems(this.roomClient, panelItems());

  constructor() {
    hideWhenIdle(this.#host, document);
  }

  get leads() {
    return this.roomClient.isHostOrCoHost;
  }

  /** The webinar ends with who leads it, and a stream with who sends it. */
  async leaveRoomClicked(name: NamedConfirmData["name"]) {
    const { isStreaming } = this.#live;
    const isMissed = isStreaming || this.roomClient.PS_peers.length > 0;
    if (isMissed && !(await this.#isMeant(isStreaming ? "endLiveWebinar" : name))) return;
    await this.roomClient.endWebinarEvent();
    this.leaveRoom.emit();
  }

  async leave() {
    if (!this.#live.isStreaming || (await this.#isMeant("leaveLive"))) this.leaveRoom.emit();
  }

  #isMeant(name: NamedConfirmData["name"]) {
    const also = name === "leaveLive" ? undefined : this.#goesWithIt();
    return saysYes(this.#dialog, NamedConfirmDialogComponent, { name, also });
  }
}
