/*
 * Drives the webinar's header: which panel is open, which element it hangs from, and which buttons
 * a person gets. Clicks go through open, while a request from elsewhere arrives as a flag in the
 * webinar service that ngDoCheck picks up. The getters are read anew at each drawing, so the role,
 * the countdown and the count of notices need no subscription here.
 */
import { ChangeDetectionStrategy, Component, type DoCheck, ElementRef, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { isMobileWebBrowser } from "../../core/device.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { RecordingPillComponent } from "../../recording/indicators.ts";
import { RecordButton } from "../../recording/record-button.ts";
import { BarPopup } from "../../room/control-bar/bar-popup.ts";
import { InvitationMenu } from "../../room/control-bar/invitation-menu.ts";
import { NotificationsList } from "../../room/header/notifications-list.ts";
import { ReactionMenus } from "../../room/header/reaction-menus.ts";
import { TitleSlot } from "../../room/header/title-slot.ts";
import { RoomClient } from "../../room/room-client.ts";
import { Named } from "../../core/look/named.ts";
import { DocumentsMenu } from "../documents/documents-menu.ts";
import { WebinarService } from "../webinar-service.ts";
import { ControlsMenu } from "./controls-menu.ts";
import { countdownTo } from "./countdown.ts";

type Panel = "Documents" | "Controls" | "Information" | "Notifications";

/** A webinar's header, of which one panel is open at a time. */
@Component({
  selector: "webinar-top-bar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    BarPopup,
    ControlsMenu,
    DocumentsMenu,
    InvitationMenu,
    MatButton,
    MatIcon,
    MatIconButton,
    MatTooltip,
    Named,
    NotificationsList,
    ReactionMenus,
    RecordButton,
    RecordingPillComponent,
    TitleSlot,
  ],
  templateUrl: "./webinar-top-bar.html",
  styleUrls: ["../../room/header/header-row.css", "./webinar-top-bar.css"],
  host: { role: "banner" },
})
export class WebinarTopBar implements DoCheck {
  readonly roomClient = inject(RoomClient);
  readonly notifications = inject(ToastService);
  readonly #webinar = inject(WebinarService);
  readonly #host: HTMLElement = inject(ElementRef).nativeElement;
  readonly mayRecord = !isMobileWebBrowser;
  /**
   * A live query: its matches follows the window's width, so it is kept and not read just once.
   */
  readonly #small = matchMedia("(max-width: 819px)");
  readonly infoText = isMobileWebBrowser ? "Event details" : "Event information";
  panel: Panel | null = null;
  /**
   * The element from which the panel opens: the clicked button, or the whole header if no button
   * was clicked.
   */
  origin = this.#host;

  /** Opens the documents after a click on the notice of a new one. */
  ngDoCheck() {
    if (!this.#webinar.isFilesMenuRequested) return;
    // Cleared at once, or every later check would open the documents again and nobody could close
    // them.
    this.#webinar.isFilesMenuRequested = false;
    this.panel = "Documents";
    this.origin = this.#host;
  }

  /** Whether the buttons have no words. */
  get isNarrow() {
    return isMobileWebBrowser || this.#small.matches;
  }

  /** Whether I can share documents, which needs a computer's files. */
  get sharesDocuments() {
    return this.isOnStage && !isMobileWebBrowser;
  }

  get isOnStage() {
    return this.#webinar.answersAudience;
  }

  get documents() {
    return this.#webinar._webinarDocData;
  }

  get seesReactions() {
    return this.isOnStage || !this.roomClient.ME_me?.isWebinarAttendeesHide;
  }

  /** The time until the planned end. A paid webinar may go on after it. */
  get countdown() {
    const countdown = countdownTo(this.roomClient.ME_event?.endTime, this.roomClient.now());
    // At 0 seconds there is no countdown at all, rather than a "00:00" that stands still while the
    // webinar goes on.
    return countdown?.timerState === "ended" ? null : countdown;
  }

  get bellText() {
    const { nPendingNotifications: count } = this.notifications;
    return count ? `Notifications, ${String(count)} new` : "Notifications";
  }

  open(panel: Panel, { currentTarget }: Event) {
    // Also runs on the click that closes the list, so notices that came while it was open count as
    // seen.
    if (panel === "Notifications") this.notifications.markAsSeen();
    // A second click on the same button closes its panel, and a click on another one switches to
    // that panel.
    this.panel = this.panel === panel ? null : panel;
    // The button that has the listener, not the icon inside it that may have been hit. The browser
    // clears currentTarget after the event, so it has to be read now.
    this.origin = currentTarget as HTMLElement;
  }
}
