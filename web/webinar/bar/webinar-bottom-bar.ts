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
import { MatDialog } from "@angular/material/dialog";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { isPanelist } from "../../../protocol/room/audience.ts";
import { ChatService } from "../../chat/chat-service.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { NamedConfirmDialogComponent } from "../../core/dialogs/named-confirm-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { BarButton } from "../../room/control-bar/bar-button.ts";
import { leads } from "../../room/control-bar/bar-items.ts";
import { MediaButtons } from "../../room/control-bar/media-buttons.ts";
import { ViewActions } from "../../room/control-bar/view-actions.ts";
import { WebinarService } from "../webinar-service.ts";

const patience = 5000;

/** The bar under a webinar. It hides when nothing moves, and comes back with the pointer or a key. */
@Component({
  selector: "webinar-bottom-bar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BarButton, MatDivider, MatIcon, MatMenu, MatMenuItem, MatMenuTrigger, MediaButtons],
  templateUrl: "./webinar-bottom-bar.html",
  styleUrls: [
    "../../room/control-bar/control-bar.css",
    "../../room/control-bar/bar-slot.css",
    "./webinar-bottom-bar.css",
  ],
  host: { class: "bare" },
})
export class WebinarBottomBarComponent {
  readonly view = inject(ViewActions);
  readonly chatService = inject(ChatService);
  readonly webinarService = inject(WebinarService);
  readonly roomClient = this.view.roomClient;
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

  get audienceCount() {
    const { GS_nonPanelGroupPeers, GS_myGroupId, GS_isMeInPanelGroup } = this.roomClient;
    return GS_nonPanelGroupPeers.length + (GS_myGroupId && !GS_isMeInPanelGroup ? 1 : 0);
  }

  /** For those who answer them. */
  get waitingQuestions() {
    const { unanswredQuestionAndAnswerList, privateQuestionAndAnswerList } = this.webinarService;
    return unanswredQuestionAndAnswerList.length + privateQuestionAndAnswerList.length;
  }

  get mayChat() {
    return !isMobileWebBrowser && (this.webinarService.enablePublicChat || this.isPanelist);
  }

  /** While the public chat is off, the people on the stage have their own. */
  get #conversation() {
    return { channel: this.webinarService.enablePublicChat ? "EveryOne" : "GroupOne" } as const;
  }

  get unread() {
    return this.chatService.unreadOf(this.#conversation);
  }

  get isChatOpen() {
    return this.chatService.chatOf(this.#conversation)?.collapse === false;
  }

  openEveryOneChat() {
    if (this.isChatOpen) this.chatService.close(this.#conversation);
    else if (this.webinarService.enablePublicChat) this.chatService.openEveryOnePanel();
    else this.chatService.openGroupOnePanel();
  }

  /** The webinar ends with who leads it. */
  async leaveRoomClicked() {
    const isAlone = !this.roomClient.PS_peers.length;
    if (!isAlone && !(await saysYes(this.#dialog, NamedConfirmDialogComponent, { name: "leaveWebinar" }))) return;
    await this.roomClient.endWebinarEvent();
    this.leaveRoom.emit();
  }
}
