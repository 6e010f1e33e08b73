/*
 * Gathers the controls of many features into one bar and decides which of them move into the More
 * menu and whether captions fit under the buttons. Items carry functions instead of values, so
 * what is shown follows the room at each check. Answers wrapped in `steady` stay as they were
 * during a reconnect. The echo panel is opened by a subject of the room, by a flag that was set
 * before the bar existed, or from the More menu. After each check the bar compares its captions
 * with those last measured, and a resize clears that memory.
 */
import {
  afterNextRender,
  type AfterViewChecked,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  type OnInit,
  Output,
  ViewChild,
} from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { MatTooltip } from "@angular/material/tooltip";
import { EventKind } from "../../../protocol/enumerations.ts";
import { hasSoundSwitch } from "../../../protocol/event-kinds.ts";
import { captionItems } from "../../captions/caption-bar-items.ts";
import { ChatService } from "../../chat/chat-service.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { cricketItems } from "../../cricket/cricket-bar-items.ts";
import { gamingItems } from "../../gaming/gaming-bar-items.ts";
import { pollItems } from "../../polls/poll-bar-items.ts";
import { recordingItems } from "../../recording/record-button.ts";
import { partyItems } from "../../watchparty/party-bar-items.ts";
import { boardItems } from "../../whiteboard/board-bar-items.ts";
import { RoomExit } from "../page/room-exit.ts";
import { isAdmitted, isInStudio } from "../page/room-screen.ts";
import { audioModeText } from "./audio-mode-text.ts";
import { BarButton } from "./bar-button.ts";
import { type BarItem, peopleItems, steady, steadyItems, viewItems } from "./bar-items.ts";
import { BarPopup } from "./bar-popup.ts";
import { EchoMenu } from "./echo-menu.ts";
import { InvitationMenu } from "./invitation-menu.ts";
import { ItemButtons } from "./item-buttons.ts";
import { MediaActions } from "./media-actions.ts";
import { MediaButtons } from "./media-buttons.ts";
import { moreSections } from "./more-sections.ts";
import { ReactionsButton } from "./reactions-button.ts";
import { ViewActions } from "./view-actions.ts";

/**
 * With `as const` the channel keeps its literal type instead of becoming any string.
 */
const everyone = { channel: "EveryOne" } as const;

/** The bar under every room but the webinar's. */
@Component({
  selector: "controlbar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    BarButton,
    BarPopup,
    EchoMenu,
    InvitationMenu,
    ItemButtons,
    MatDivider,
    MatIcon,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    MatTooltip,
    MediaButtons,
    ReactionsButton,
  ],
  templateUrl: "./control-bar.html",
  styleUrls: ["./control-bar.css", "./bar-slot.css"],
  host: { "(window:resize)": "measuredFor = ''" },
})
export class ControlBar implements AfterViewChecked, OnInit {
  readonly media = inject(MediaActions);
  readonly view = inject(ViewActions);
  readonly chatService = inject(ChatService);
  /**
   * Must stand after `media` and before the lists and `steady` calls below, since fields are
   * initialised from top to bottom.
   */
  readonly roomClient = this.media.roomClient;
  readonly #exit = inject(RoomExit);
  readonly #host: HTMLElement = inject(ElementRef).nativeElement;
  @Output() readonly leaveRoom = new EventEmitter<void>();

  /**
   * Only the view and poll items are wrapped in `steady` here; the other lists are used as their
   * functions return them. The same objects also go into the folded list, so each keeps one
   * identity in both places.
   */
  readonly viewItems = [
    ...steadyItems(this.roomClient, viewItems(this.view)),
    ...gamingItems(),
    ...steadyItems(this.roomClient, pollItems()),
    ...boardItems(),
    ...partyItems(),
    ...cricketItems(),
  ];
  readonly peopleItems = steadyItems(this.roomClient, peopleItems(this.view));
  readonly #moreSections = moreSections(this.view);
  /**
   * `matches` is read anew at each use, so no listener is needed. At 1023px the controls are
   * folded, at 1024px they are not.
   */
  readonly #isFolded = matchMedia("(max-width: 1023px)");
  readonly #isSmall = matchMedia("(max-width: 599px)");
  /** Controls that move into the More menu in a narrow window. */
  readonly #folded: BarItem[] = [
    ...this.viewItems,
    {
      icon: "hearing",
      caption: "Echo Detection",
      // `hasEchoMenu` is a field further down and not yet set when this list is built, so it may
      // only be called from inside the function.
      isShown: () => this.hasEchoMenu(),
      count: () => this.roomClient.numberOfPeersInEchoCancellationList,
      press: () => (this.echo.isOpen = true),
    },
    ...captionItems(),
    ...recordingItems(),
    ...this.peopleItems,
  ];
  /**
   * Offered in the More menu at any width, after the folded controls. Each item therefore checks
   * the window itself where its width matters.
   */
  readonly #foldedLast: BarItem[] = [
    {
      icon: "present_to_all",
      caption: "Share Screen",
      isShown: () => this.#isSmall.matches && this.media.canShareScreen,
      isOn: () => this.roomClient.ME_shareState,
      press: () => this.media.toggleShare(),
    },
    {
      icon: "lock",
      caption: "Private Screen Share",
      isShown: () => this.#isSmall.matches && this.media.canShareScreen,
      press: () => this.mediaButtons.openShareMenu(),
    },
    {
      icon: "movie",
      caption: "Share a video",
      isShown: () =>
        (this.#isSmall.matches || !this.media.canShareScreen) &&
        isAdmitted(this.roomClient) &&
        this.roomClient.playlistVideos.length > 0,
      press: () => this.mediaButtons.openShareMenu(),
    },
    {
      icon: "campaign",
      caption: "Announcement",
      isShown: () => this.#isSmall.matches && this.mayAnnounce(),
      isOn: () => this.roomClient.ME_me?.isBroadcastMode ?? false,
      press: () => this.view.toggleBrodcast(),
    },
  ];

  /**
   * Static, so it is already set in ngOnInit, before the first check of the view. For that it must
   * stay outside any conditional block of the template.
   */
  @ViewChild("echo", { static: true }) echo!: BarPopup;
  /**
   * Not static, so it is set only once the view has been created. The items above read it when
   * pressed, not when the lists are built.
   */
  @ViewChild(MediaButtons) mediaButtons!: MediaButtons;

  constructor() {
    // Focuses the bar after joining, as the button for that is gone. Not after a reload, where there was none.
    afterNextRender(() => {
      // Stays true from the first press after the page was loaded, and starts as false again with
      // a reload.
      const hasPressed = navigator.userActivation.hasBeenActive;
      if (hasPressed && document.activeElement === document.body) this.#host.querySelector("nav")?.focus(); // a button would show its name
    });
    // Any word but "open" asks for closing, which a panel in use ignores. Without an argument,
    // `takeUntilDestroyed` works only where injection is possible, as in this constructor.
    this.roomClient._echoMenuSubject.pipe(takeUntilDestroyed()).subscribe((word) => {
      if (word === "open") this.echo.isOpen = true;
      else this.echo.closeUnlessUsed();
      // Once the word has been handled the flag is cleared, or ngOnInit of a later bar would open
      // the panel again.
      this.roomClient.isEchoDetectorPopupVisible = false;
    });
  }

  ngOnInit() {
    if (this.roomClient.isEchoDetectorPopupVisible) queueMicrotask(() => (this.echo.isOpen = true)); // once the bar is drawn
  }

  async leave() {
    // Leaving may be refused, so the parent hears of it only after the answer has come.
    if (await this.#exit.mayLeave()) this.leaveRoom.emit();
  }

  get mayEnd() {
    return this.roomClient.isHostOrCoHost || this.roomClient.leadsTournament;
  }

  get isConference() {
    return this.roomClient.Event_mode === EventKind.Conference;
  }

  /**
   * Hidden from those not admitted, and in a trivia event in campus mode. Like the other `steady`
   * fields it answers false until it is first asked outside a reconnect.
   */
  readonly hasEchoMenu = steady(this.roomClient, () => {
    const { TS_isCampusTriviaMode, Event_mode } = this.roomClient;
    return isAdmitted(this.roomClient) && !(TS_isCampusTriviaMode && Event_mode === EventKind.Trivia);
  });

  readonly mayAnnounce = steady(this.roomClient, () => {
    // A running trivia game holds announcements back, even for a host, unless it is in campus
    // mode.
    const isHeld = this.roomClient.isTriviaRunning && !this.roomClient.TS_isCampusTriviaMode;
    const isPossible = hasSoundSwitch(this.roomClient.Event_mode, "announcement") && !isInStudio(this.roomClient);
    return this.roomClient.isHostOrCoHost && isPossible && !isHeld;
  });

  readonly mayChat = steady(
    this.roomClient,
    () => !isMobileWebBrowser && isAdmitted(this.roomClient) && !this.chatService.isQuiet,
  );

  get isChatOpen() {
    // Compares with false on purpose: if there is no such chat yet, the result is undefined and
    // counts as closed.
    return this.chatService.chatOf(everyone)?.collapse === false;
  }

  openEveryOneChat() {
    if (this.isChatOpen) this.chatService.close(everyone);
    else this.chatService.openEveryOnePanel();
  }

  /** Shows the words under the buttons where they fit. It measures again once a button or the window has changed. */
  ngAfterViewChecked() {
    const bar = this.#host;
    const words = [...bar.querySelectorAll("li:not([hidden]) .caption")].map((caption) => caption.textContent);
    // For example "true Chat,Lobby". A changed caption, a button that comes or goes, or a change
    // of `mayHaveWords` gives another text and so a new measurement.
    const state = `${String(this.mayHaveWords)} ${words.join()}`;
    // This hook runs after every check, and reading widths makes the browser lay out the page, so
    // nothing is measured while the text is the same.
    if (state === this.measuredFor) return;
    this.measuredFor = state;
    // Takes the class away before measuring, as the list must be measured with its words. If words
    // aren't allowed at all, the class is set here and measuring is skipped.
    bar.classList.toggle("bare", !this.mayHaveWords);
    const list = this.mayHaveWords && bar.querySelector("ul");
    // A list with 900px of content in 800px of room overflows, so the words go again.
    if (list && list.scrollWidth > list.clientWidth) bar.classList.add("bare");
  }
  /** The words of the buttons for which it was last measured. */
  measuredFor = "";

  /**
   * Conferences and trivia events go without words at any width; elsewhere they need a window of
   * at least 1360px.
   */
  get mayHaveWords() {
    return !this.isConference && this.roomClient.Event_mode !== EventKind.Trivia && !this.#isNarrow.matches;
  }
  readonly #isNarrow = matchMedia("(max-width: 1359px)");

  get moreSections() {
    // At 1200px only the last group is considered, at 1000px the folded controls come before it.
    const folded = [...(this.#isFolded.matches ? this.#folded : []), ...this.#foldedLast];
    // Sections without a single visible item are dropped, so no heading stands over nothing.
    return [{ heading: "", items: folded }, ...this.#moreSections].filter(({ items }) =>
      items.some((item) => item.isShown()),
    );
  }

  get audioMode() {
    if (!isAdmitted(this.roomClient)) return "";
    return audioModeText(this.roomClient, this.view.trivia.TS_everyoneheareveryoneTimeFlagStatus);
  }
}
