/*
 * Joins the parts of a running event's page and works out which of them have their place now. The
 * getters hold nothing of their own: they derive their answers from the room client and the
 * feature services at each read, so there is no copy to keep in step. Several build on `screen`,
 * others on what fills the large place. Beside that, the page measures the stage for the side
 * panel, offers a reload after an update and notices when the browser ends full screen.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type DoCheck,
  ElementRef,
  inject,
  NgZone,
  ViewChild,
} from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatIcon } from "@angular/material/icon";
import { EventKind } from "../../../protocol/enumerations.ts";
import { leads } from "../../../protocol/room/rules.ts";
import { CaptionSettingsService } from "../../captions/caption-settings-service.ts";
import { CloseCaptionFontSettingsDialog } from "../../captions/close-caption-font-settings-dialog.ts";
import { LiveCaptionBarComponent } from "../../captions/live-caption-bar.ts";
import { TranscriptStudio } from "../../captions/studio/cc-studio.ts";
import { ChatBot } from "../../chat/chat-bot.ts";
import { ChatService } from "../../chat/chat-service.ts";
import { AppClosing } from "../../core/app-closing.ts";
import { wasUpdated } from "../../core/navigation/was-updated.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { CricketScoreCard } from "../../cricket/scorecard/score-card.ts";
import { TournamentScreen } from "../../gaming/tournament/tournament-screen.ts";
import { PollBoard } from "../../polls/board/poll-board.ts";
import { PollService } from "../../polls/poll-service.ts";
import { LiveState } from "../../studio/golive/live-state.ts";
import { StreamStatusPanelComponent } from "../../studio/golive/status-panel.ts";
import { StudioStageComponent } from "../../studio/screen/studio-screen.ts";
import { TriviaContainer } from "../../trivia/panel/trivia-container.ts";
import { TriviaStandings } from "../../trivia/results/trivia-standings.ts";
import { TriviaService } from "../../trivia/trivia-service.ts";
import { KaraokeList } from "../../watchparty/highlights/karaoke-list.ts";
import { WebinarBottomBarComponent } from "../../webinar/bar/webinar-bottom-bar.ts";
import { WebinarOverlays } from "../../webinar/overlays/webinar-overlays.ts";
import { QuestionsPanel } from "../../webinar/questions/questions-panel.ts";
import { WebinarTopBar } from "../../webinar/top/webinar-top-bar.ts";
import { WebinarService } from "../../webinar/webinar-service.ts";
import { Webinar } from "../../webinar/webinar.ts";
import { BoardPanel } from "../../whiteboard/screen/board-panel.ts";
import { MediaConnection, noWay } from "../client/media-connection.ts";
import { SidePanel } from "../client/side-panel.ts";
import { ControlBar } from "../control-bar/control-bar.ts";
import { GroupsScreen } from "../groups/app-groups.ts";
import { TopBar } from "../header/top-bar.ts";
import { Lobby } from "../lobby/lobby.ts";
import { RoomClient } from "../room-client.ts";
import { FullScreen } from "../tiles/full-screen.ts";
import { TileRow } from "../tiles/tile-row.ts";
import { VideoPlayer } from "../tiles/video-player.ts";
import { AloneNotice } from "./alone-notice.ts";
import { BehindFullScreen } from "./behind-full-screen.ts";
import { Floating } from "./floating.ts";
import { leaveWhenForgotten } from "./forgotten-page.ts";
import { FullScreenView } from "./full-screen-view.ts";
import { hideWhenIdle } from "./hide-when-idle.ts";
import { largePlaceOf } from "./large-place.ts";
import { RoomExit } from "./room-exit.ts";
import { RoomNotice } from "./room-notice.ts";
import { directsStudio, screenOf } from "./room-screen.ts";
import { RoomVoices } from "./room-voices.ts";
import { isNoticeBelow } from "./shared-surface.ts";
import { SoundButton } from "./sound-gate.ts";
import { WelcomePopup } from "./welcome-popup.ts";

/** A running event's room: header, stage, one panel beside it, and controls. Everything in it has its place here. */
@Component({
  selector: "room-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AloneNotice,
    BoardPanel,
    ChatBot,
    CloseCaptionFontSettingsDialog,
    ControlBar,
    CricketScoreCard,
    Floating,
    FullScreenView,
    GroupsScreen,
    KaraokeList,
    LiveCaptionBarComponent,
    Lobby,
    MatIcon,
    PollBoard,
    QuestionsPanel,
    RoomNotice,
    RoomVoices,
    SoundButton,
    StreamStatusPanelComponent,
    StudioStageComponent,
    TileRow,
    TopBar,
    TournamentScreen,
    TranscriptStudio,
    TriviaContainer,
    TriviaStandings,
    VideoPlayer,
    Webinar,
    WebinarBottomBarComponent,
    WebinarOverlays,
    WebinarTopBar,
    WelcomePopup,
  ],
  templateUrl: "./room-page.html",
  styleUrl: "./room-page.css",
  host: {
    "(document:fullscreenchange)": "fullScreenChanged()",
    "[class.webinar]": "isWebinar",
    "[class.noticeBelow]": "isNoticeBelow(roomClient)",
  },
})
export class RoomPageComponent implements DoCheck {
  /**
   * Members without a # are open to the template. Those with one can only be used in this class,
   * as templates can't reach private names.
   */
  readonly roomClient = inject(RoomClient);
  readonly media = inject(MediaConnection);
  /**
   * An imported value has to be a member before the template can name it. The same goes for
   * `isNoticeBelow` further down, which a host binding calls.
   */
  readonly noWay = noWay;
  readonly chatService = inject(ChatService);
  readonly pollService = inject(PollService);
  readonly webinarService = inject(WebinarService);
  readonly captions = inject(CaptionSettingsService);
  readonly panel = inject(SidePanel);
  readonly live = inject(LiveState);
  readonly exit = inject(RoomExit);
  readonly #fullScreen = inject(FullScreen);
  readonly #behindFullScreen = inject(BehindFullScreen);
  readonly #trivia = inject(TriviaService);
  readonly #toast = inject(ToastService);
  readonly #closing = inject(AppClosing);
  readonly #zone = inject(NgZone);
  /**
   * Only one element is observed at a time, so the first entry is enough.
   */
  readonly #observer = new ResizeObserver(([main]) => {
    // Angular's zone doesn't follow a ResizeObserver by itself. Without `run`, the panel would get
    // its new width, but the page might not be drawn anew until something else happens.
    this.#zone.run(() => (this.panel.roomWidth = main?.contentRect.width ?? 0));
  });

  readonly isNoticeBelow = isNoticeBelow;
  /** The upper edge of a webinar's slides. */
  slidesTop = 0;

  /** The stage and its side panel. */
  @ViewChild("main") set main(main: ElementRef<HTMLElement> | undefined) {
    // Angular calls this setter again when the element comes or goes. Disconnecting first makes
    // sure that an old element is no longer observed. When the stage goes, the panel keeps the
    // last width.
    this.#observer.disconnect();
    if (main) this.#observer.observe(main.nativeElement);
  }

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    hideWhenIdle(host, host); // only does something in low windows
    leaveWhenForgotten();
    // `takeUntilDestroyed` without an argument needs an injection context, so this has to stay in
    // the constructor.
    this.roomClient.entered.pipe(takeUntilDestroyed()).subscribe(() => void this.#offerUpdate());
    inject(DestroyRef).onDestroy(() => {
      // The setter isn't called with undefined when the whole page goes, so the observer has to be
      // stopped here as well.
      this.#observer.disconnect();
    });
  }

  ngDoCheck() {
    // Angular calls this at every check that reaches the page, which is how the service follows
    // changes without a subscription. It runs often, so nothing slow belongs here.
    this.#behindFullScreen.follow();
  }

  get screen() {
    return screenOf(this.roomClient);
  }

  get isStageVisible() {
    // Gives way while one person is shown in full screen, although `screen` is still "room" then.
    return this.screen === "room" && this.roomClient.ME_fullScreenPeer === null;
  }

  /** Whether captions have their band below the people. Not if the user has moved them. */
  get hasCaptionBand() {
    const { ME_me, ME_isViewCCFull } = this.roomClient;
    // The full view of the captions also takes the band away. Before `ME_me` is there, this is
    // false.
    return !!ME_me?.isCCDisplaying && !ME_isViewCCFull && !this.captions.hasCustomPosition;
  }

  get isBroadcaster() {
    // True only in a studio event. In a match, the same broadcaster's flag isn't enough for this.
    return directsStudio(this.roomClient);
  }

  /** Whether the programme itself tells its viewers that the studio will be back. */
  get isToldByProgramme() {
    return !this.isBroadcaster && largePlaceOf(this.roomClient) === "film";
  }

  /** Whether this is the broadcaster's screen, on which only a board takes the studio's place. */
  get isDirecting() {
    return this.isBroadcaster && largePlaceOf(this.roomClient) !== "board";
  }

  get hasTrivia() {
    // Reconnecting counts as inside, so that the game doesn't vanish while the connection comes
    // back. Waiting in front of a locked lobby doesn't count.
    const isInside = this.screen === "room" || this.screen === "reconnecting";
    return isInside && this.roomClient.Event_mode === EventKind.Trivia;
  }

  /** Whether a trivia game's standings are at the side, while nothing else is. */
  get hasStandings() {
    const { TS_isTriviaStatus, TS_leaderboardDataStatus, TS_showpanel } = this.#trivia;
    // The standings give way to an open side panel, and also to trivia's own leaderboard panel.
    const isFree = this.panel.shown === null && TS_showpanel !== "leaderboard";
    return this.hasTrivia && isFree && TS_isTriviaStatus && TS_leaderboardDataStatus.length > 0;
  }

  /** Whether there is nobody to look at, and nothing else. */
  get isAlone() {
    // Anything in the large place counts as company, so a person alone with a film or a board
    // doesn't get the notice.
    const isEmpty = !this.roomClient.PS_peers.length && !largePlaceOf(this.roomClient);
    // As `screen` must be "room", a lost connection isn't taken for an empty room.
    return this.screen === "room" && isEmpty && !this.isWebinar;
  }

  get waitingText() {
    const { ME_me, ME_event, PS_peers } = this.roomClient;
    const welcome = `${ME_me?.displayName ?? ""}, welcome to ${ME_event?.eventName ?? "this event"}.`;
    // Looks at the other people only. Omar, waiting for "Quiz night" without a host, reads: "Omar,
    // welcome to Quiz night. No host is here right now. This page updates by itself."
    const absence = PS_peers.some(leads) ? "" : " No host is here right now.";
    return `${welcome}${absence} This page updates by itself.`;
  }

  get isWebinar() {
    return this.roomClient.Event_mode === EventKind.Webinar;
  }

  /** Offers to load the page again after a restart, as it may not understand an updated platform. */
  async #offerUpdate() {
    // Asked at each entry into the room, and usually ends here without a message.
    if (!(await wasUpdated())) return;
    const text = "Vimo was updated. <b>Reload the page</b> to continue with the new version.";
    const reload = () => void this.#closing.reload();
    this.#toast.toast(text, ToastKind.Info, 15_000, reload);
    // The same offer goes into the history, so that whoever misses the toast can still reload from
    // there.
    this.#toast.pushToHistory(text, "green", "general", reload);
  }

  /** Notices when full screen has ended, as Escape does that by itself. */
  fullScreenChanged() {
    // The event comes both when full screen starts and when it ends. Only at the end is there no
    // full screen element, so a start doesn't make the service forget.
    if (!document.fullscreenElement) this.#fullScreen.forget();
  }
}
