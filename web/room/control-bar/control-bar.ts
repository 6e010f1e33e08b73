import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  type OnInit,
  Output,
} from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { MatTooltip } from "@angular/material/tooltip";
import { EventKind } from "../../../protocol/enumerations.ts";
import { ChatService } from "../../chat/chat-service.ts";
import { pollItems } from "../../polls/poll-bar-items.ts";
import { recordingItems } from "../../recording/record-button.ts";
import { boardItems } from "../../whiteboard/board-bar-items.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { isAdmitted } from "../page/room-screen.ts";
import { audioModeText } from "./audio-mode-text.ts";
import { BarButton } from "./bar-button.ts";
import { leads, peopleItems, viewItems } from "./bar-items.ts";
import { BarPopup } from "./bar-popup.ts";
import { CameraMenu } from "./camera-menu.ts";
import { EchoMenu } from "./echo-menu.ts";
import { InvitationMenu } from "./invitation-menu.ts";
import { MediaActions } from "./media-actions.ts";
import { MediaButtons } from "./media-buttons.ts";
import { MicrophoneMenu } from "./microphone-menu.ts";
import { moreSections, type MoreSection } from "./more-sections.ts";
import { ReactionsMenu } from "./reactions-menu.ts";
import { ShareMenu } from "./share-menu.ts";
import { ViewActions } from "./view-actions.ts";

const everyone = { channel: "EveryOne" } as const;

type Popup = "Invitation" | "Echo Detection" | "Microphone" | "Camera" | "Share" | "Reactions";

/** The bar under every room but the webinar's. */
@Component({
  selector: "controlbar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    BarButton,
    BarPopup,
    CameraMenu,
    EchoMenu,
    InvitationMenu,
    MatDivider,
    MatIcon,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    MatTooltip,
    MediaButtons,
    MicrophoneMenu,
    ReactionsMenu,
    ShareMenu,
  ],
  templateUrl: "./control-bar.html",
  styleUrls: ["./control-bar.css", "./bar-slot.css"],
  host: { "[class.bare]": "!hasCaptions" },
})
export class ControlBar implements OnInit {
  readonly media = inject(MediaActions);
  readonly view = inject(ViewActions);
  readonly chatService = inject(ChatService);
  readonly roomClient = this.media.roomClient;
  readonly #host: HTMLElement = inject(ElementRef).nativeElement;
  @Output() readonly leaveRoom = new EventEmitter<void>();

  readonly isAdmitted = isAdmitted;
  readonly viewItems = [...viewItems(this.view), ...pollItems(), ...boardItems()];
  readonly peopleItems = peopleItems(this.view);
  readonly #moreSections = moreSections(this.view);
  /** What a narrow window has no room for in the bar. */
  readonly #folded: MoreSection = {
    heading: "",
    items: [...this.viewItems, ...this.peopleItems, ...recordingItems()],
  };

  /** The one that is open, and the button that it stands above. */
  popup: Popup | null = null;
  origin: HTMLElement = this.#host;

  constructor() {
    // Who has just joined goes on from here: the button that brought them in is gone.
    afterNextRender(() => {
      if (document.activeElement === document.body) this.#host.querySelector("button")?.focus();
    });
    const { _echoMenuSubject, _privateVideoShareDialogSubject, _privateScreenShareDialogSubject } = this.roomClient;
    _echoMenuSubject.pipe(takeUntilDestroyed()).subscribe((word) => {
      this.#show("Echo Detection", word === "open");
      this.roomClient.isEchoDetectorPopupVisible = false;
    });
    _privateVideoShareDialogSubject.pipe(takeUntilDestroyed()).subscribe((open) => this.#show("Camera", open));
    _privateScreenShareDialogSubject.pipe(takeUntilDestroyed()).subscribe((open) => this.#show("Share", open));
  }

  ngOnInit() {
    if (this.roomClient.isEchoDetectorPopupVisible) queueMicrotask(() => this.#show("Echo Detection", true));
  }

  get leads() {
    return leads(this.roomClient);
  }

  get isConference() {
    return this.roomClient.Event_mode === EventKind.Conference;
  }

  get mayChat() {
    return !isMobileWebBrowser && isAdmitted(this.roomClient);
  }

  get isChatOpen() {
    return this.chatService.chatOf(everyone)?.collapse === false;
  }

  openEveryOneChat() {
    if (this.isChatOpen) this.chatService.close(everyone);
    else this.chatService.openEveryOnePanel();
  }

  get hasCaptions() {
    return !this.isConference && this.roomClient.Event_mode !== EventKind.Trivia && !this.#isNarrow.matches;
  }
  readonly #isNarrow = matchMedia("(max-width: 1199px)");

  get moreSections() {
    const sections = this.#isFolded.matches ? [this.#folded, ...this.#moreSections] : this.#moreSections;
    return sections.filter(({ items }) => items.some((item) => item.isShown()));
  }
  readonly #isFolded = matchMedia("(max-width: 1023px)");

  get audioMode() {
    return audioModeText(this.roomClient, this.view.trivia.TS_everyoneheareveryoneTimeFlagStatus);
  }

  toggle(popup: Popup) {
    this.#show(popup, this.popup !== popup);
  }

  toggleEcho() {
    this.toggle("Echo Detection");
    this.roomClient.toggleEchoDetectorPopup();
  }

  async openSettings() {
    this.popup = null;
    await this.view.onSettings();
  }

  #show(popup: Popup, open: boolean) {
    if (!open) {
      if (this.popup === popup) this.popup = null;
      return;
    }
    const own = this.#host.querySelector<HTMLElement>(`[data-popup="${popup}"]`);
    this.origin = own?.offsetParent ? own : this.#host;
    this.popup = popup;
  }
}
