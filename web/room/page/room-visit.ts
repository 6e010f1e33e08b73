import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type DoCheck,
  inject,
  Input,
  type OnInit,
} from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { Router } from "@angular/router";
import { firstValueFrom } from "rxjs";
import { AppClosing } from "../../core/app-closing.ts";
import { AppState } from "../../core/app-state.ts";
import { clock } from "../../core/dates/clock.ts";
import { timePattern } from "../../core/dates/format.ts";
import { openConfirm } from "../../core/dialogs/asks.ts";
import type { ConfirmData } from "../../core/dialogs/confirm.ts";
import { AppWindows } from "../../core/navigation/app-windows.ts";
import { goToLanding } from "../../core/navigation/landing.ts";
import { isWayBack } from "../../core/navigation/way-back.ts";
import { isRoomWindow } from "../../core/navigation/window-role.ts";
import { codeOf, isPassing, reasonOf } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { nameAndStart } from "../../events/cards/event-times.ts";
import { Navbar } from "../../public/navbar.ts";
import { TranscriptsLeft } from "../../captions/transcripts-left.ts";
import { PollsLeft } from "../../polls/polls-left.ts";
import { NotesLeft } from "../../webinar/notes/notes-left.ts";
import { ScreenRecorder } from "../../recording/screen-recorder.ts";
import { FilmAlone } from "../../watchparty/pages/film-alone.ts";
import { SidePanel } from "../client/side-panel.ts";
import { WelcomeScreenComponent } from "../devices/welcome-screen.ts";
import { Receiving } from "../client/receiving.ts";
import { RoomClient } from "../room-client.ts";
import { EventOver } from "./event-over.ts";
import { RoomEntrance } from "./room-entrance.ts";
import { RoomExit } from "./room-exit.ts";
import { RoomNotice } from "./room-notice.ts";
import { RoomPageComponent } from "./room-page.ts";
import { isInside, screenOf } from "./room-screen.ts";
import { ScreenAwake } from "./screen-awake.ts";

const halfAnHour = 30 * 60_000;

/** Everything from an event's address to the goodbye. The room itself loads while people check their devices. */
@Component({
  selector: "room-visit",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    EventOver,
    FilmAlone,
    MatButton,
    Navbar,
    NotesLeft,
    PollsLeft,
    RoomNotice,
    RoomPageComponent,
    TranscriptsLeft,
    WelcomeScreenComponent,
  ],
  templateUrl: "./room-visit.html",
  styleUrl: "./room-visit.css",
  host: { "(document:click)": "awake.hold()", "(document:visibilitychange)": "awake.hold()" },
})
export class RoomVisit implements DoCheck, OnInit {
  readonly roomClient = inject(RoomClient);
  readonly exit = inject(RoomExit);
  readonly appState = inject(AppState);
  readonly awake = inject(ScreenAwake);
  readonly #entrance = inject(RoomEntrance);
  readonly #dialog = inject(MatDialog);
  readonly #toasts = inject(ToastService);
  readonly #closing = inject(AppClosing);
  readonly #windows = inject(AppWindows);
  readonly #receiving = inject(Receiving);
  readonly #recorder = inject(ScreenRecorder);
  readonly #panel = inject(SidePanel);
  readonly #router = inject(Router);
  readonly #life = inject(DestroyRef);

  @Input({ required: true }) roomId = "";
  /** The event's passcode. */
  @Input() pwd?: string;
  @Input() accessCode?: string;
  /** The team of a tournament. */
  @Input() tid?: string;
  @Input() isViewOnlyMode = false;

  /** Whether nobody has answered on the way in, so that the page stays at this address. */
  isUnreachable = false;
  /** Counts the attempts to enter. After two presses on a slow line, only the last one counts. */
  #ways = 0;

  constructor() {
    document.documentElement.classList.add("vimo-dark");
    this.roomClient.ended.pipe(takeUntilDestroyed()).subscribe(() => {
      // Notes and transcripts come first. Their screen then leads to the feedback form.
      if (this.roomClient.postWebinarFeedback && !this.roomClient.isAnythingLeft) void this.exit.leave();
    });
    this.#closing.leaveEvent = () => this.#closes();
    this.#windows.visit = this;
    this.#life.onDestroy(() => {
      this.#closing.leaveEvent = this.#windows.visit = null;
      this.awake.look(false);
      document.documentElement.classList.remove("vimo-dark");
      if (this.roomClient.status !== "closed") this.roomClient.close();
    });
  }

  ngDoCheck() {
    this.#receiving.look(this.#recorder.recording);
    this.awake.look(this.#isAttended);
  }

  ngOnInit() {
    return this.enter();
  }

  async enter() {
    const address = {
      roomId: this.roomId,
      passcode: this.pwd,
      accessCode: this.accessCode,
      isViewOnlyMode: this.isViewOnlyMode,
      teamId: this.tid,
    };
    this.isUnreachable = false;
    const way = ++this.#ways;
    const isGivenUp = () => this.#life.destroyed || way !== this.#ways;
    try {
      await this.#entrance.enter(address, isGivenUp);
    } catch (error) {
      if (isGivenUp()) return;
      this.roomClient.handleError(error);
      this.isUnreachable = isPassing(error);
      if (this.isUnreachable) return;
      if (codeOf(error) === "ENDED" && !isRoomWindow()) {
        await this.#entrance.toInvitation();
        return;
      }
      const reason = reasonOf(error, "This event can't be opened. Try again in a moment");
      // In a dialog, as the desktop app closes this window, and a toast with it.
      if (isRoomWindow()) await this.#tell(reason);
      else this.#toasts.toast(reason, ToastKind.Danger, 5000);
      goToLanding();
    }
  }

  /** Takes the place back from the window that has it. */
  joinHere() {
    this.roomClient.keepOwnPlace();
    return this.enter();
  }

  /** Goes back: closes a panel that covers the stage, or leaves like "Leave", but always with a question. */
  async mayLeave() {
    if (!this.isInside) return true;
    if (!isWayBack(this.#router)) return this.exit.mayLeave();
    if (this.#panel.shown && this.#panel.covers) this.#panel.makeWay();
    else void this.#leave({ isAsked: true }); // later, as the browser's own step back must have ended
    return false;
  }

  async #leave(how?: { isAsked: boolean }) {
    if (await this.exit.mayLeave(how)) await this.exit.leave();
  }

  /** Leaves like "Leave" when the app's window is closed. With something to save, only the next press closes it. */
  async #closes() {
    if (!this.isInside) return true;
    await this.#leave();
    return false;
  }

  #tell(reason: string) {
    const data: ConfirmData = {
      headerMessage: "You could not join the event",
      descriptionMessage: reason,
      okayOptionMessage: "Close",
    };
    return firstValueFrom(openConfirm(this.#dialog, data).afterClosed());
  }

  get screen() {
    return this.isUnreachable || this.isBlocked ? "unreachable" : screenOf(this.roomClient);
  }

  /** Whether only the event can't be reached. */
  get isBlocked() {
    return this.roomClient.isLineMissing && this.roomClient.status === "connecting";
  }

  /** Whether nothing goes on by itself here. */
  get isOver() {
    return ["unreachable", "closed", "left"].includes(this.screen);
  }

  /** Whether somebody is inside, or waits for what may come soon. */
  get #isAttended() {
    if (this.roomClient._joinOrStartEventInProgress) return true;
    return !this.isOver && this.screen !== "deviceCheck" && (this.screen !== "notLive" || this.#isDue);
  }

  /** Whether the event may begin, or go on, while its link is open: people try theirs on the evening before, too. */
  get #isDue() {
    const { mayGoOn, ME_event: event } = this.roomClient;
    const now = clock.now();
    return mayGoOn && now > (event?.startTime ?? 0) - halfAnHour && now < (event?.endTime ?? Infinity);
  }

  get isInside() {
    return isInside(this.roomClient);
  }

  /** The event for which a guest waits, and that they needn't do anything. */
  get eventLine() {
    const event = this.roomClient.ME_event;
    const line = event ? nameAndStart(event, timePattern(this.appState.UserPreference)) : "";
    const signIn = this.isOwnEvent ? "\nYou were signed out. Sign in first if this is your event." : "";
    return `${line}\nThis page continues by itself when they do.${signIn}`;
  }

  /** Whether a guest may be the host, as their session has ended. */
  get isOwnEvent() {
    return this.appState.wasSignedOut(this.roomClient.ME_event?.userId);
  }

  /** Lets the host sign in, and come back to start the event. */
  signIn() {
    this.appState.pathAfterSignIn = this.#router.url;
    return this.#router.navigateByUrl("/login");
  }

  reload() {
    location.reload();
  }
}
