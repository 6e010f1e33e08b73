import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  EventEmitter,
  inject,
  NgZone,
  Output,
} from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { isPanelist } from "../../../protocol/room/audience.ts";
import { openCaptionSettings, startCaptions } from "../../captions/open-caption-settings.ts";
import { ChatService } from "../../chat/chat-service.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { type NamedConfirmData, NamedConfirmDialogComponent } from "../../core/dialogs/named-confirm-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { BarButton } from "../../room/control-bar/bar-button.ts";
import { leads } from "../../room/control-bar/bar-items.ts";
import { CornerMenu } from "../../room/control-bar/corner-menu.ts";
import { MediaButtons } from "../../room/control-bar/media-buttons.ts";
import { RoomClient } from "../../room/room-client.ts";
import { WebinarService } from "../webinar-service.ts";
import { PanelButtons } from "./panel-buttons.ts";

const patience = 5000;

/** The bar under a webinar. It hides when nothing moves, and comes back with the pointer or a key. */
@Component({
  selector: "webinar-bottom-bar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    BarButton,
    CornerMenu,
    MatButton,
    MatDivider,
    MatIcon,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    MediaButtons,
    PanelButtons,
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
  readonly chatService = inject(ChatService);
  readonly webinarService = inject(WebinarService);
  readonly roomClient = inject(RoomClient);
  readonly #dialog = inject(MatDialog);
  readonly #host: HTMLElement = inject(ElementRef).nativeElement;
  @Output() readonly leaveRoom = new EventEmitter<void>();
  readonly isPhone = isMobileWebBrowser;

  constructor() {
    let timer: ReturnType<typeof setTimeout>;
    const show = () => {
      clearTimeout(timer);
      this.#host.classList.remove("away");
      timer = setTimeout(() => this.#host.classList.add("away"), patience);
    };
    const ends = new AbortController();
    inject(NgZone).runOutsideAngular(() => {
      show();
      for (const sign of ["pointermove", "pointerdown", "keydown"])
        document.addEventListener(sign, show, { signal: ends.signal, passive: true });
    });
    inject(DestroyRef).onDestroy(() => {
      ends.abort();
      clearTimeout(timer);
    });
  }

  get leads() {
    return leads(this.roomClient);
  }

  get isPanelist() {
    const { ME_me: me } = this.roomClient;
    return me !== null && isPanelist(me);
  }

  get mayChat() {
    return !isMobileWebBrowser && (this.webinarService.enablePublicChat || this.isPanelist);
  }

  get unread() {
    return this.chatService.tabs.reduce((sum, tab) => sum + this.chatService.unreadOf(tab), 0);
  }

  get openChat() {
    return this.chatService.tabs.find((tab) => this.chatService.chatOf(tab)?.collapse === false);
  }

  openEveryOneChat() {
    const { tabs } = this.chatService;
    const wanted = tabs.find((tab) => this.chatService.unreadOf(tab)) ?? tabs[0];
    if (this.openChat) this.chatService.close(this.openChat);
    else if (wanted) this.chatService.openTab(wanted.channel);
  }

  async toggleClosedCaption() {
    if (this.roomClient.ME_me?.isCCDisplaying) await this.roomClient.disableClosedCaption();
    else await startCaptions(this.roomClient, this.#dialog);
  }

  onCCSettings() {
    return openCaptionSettings(this.#dialog);
  }

  /** The webinar ends with who leads it. */
  async leaveRoomClicked(name: NamedConfirmData["name"]) {
    const isAlone = !this.roomClient.PS_peers.length;
    if (!isAlone && !(await saysYes(this.#dialog, NamedConfirmDialogComponent, { name }))) return;
    await this.roomClient.endWebinarEvent();
    this.leaveRoom.emit();
  }
}
