/*
 * Prepares what a host reads about a webinar before going live, and lets them go on once it is
 * unlocked. The dialog opens with the record it was given and fetches two things side by side: the
 * full record, which then replaces the first, and the name of the banner. The getters work from
 * whichever record is current, so they all follow when it is replaced. The lock hangs on the clock
 * alone, so a regular tick makes the view look again.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatButton, MatIconButton } from "@angular/material/button";
import {
  MAT_DIALOG_DATA,
  MatDialogActions,
  MatDialogClose,
  MatDialogContent,
  MatDialogRef,
  MatDialogTitle,
} from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { MatTooltip } from "@angular/material/tooltip";
import { interval } from "rxjs";
import { isOn } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { eventImagePath, noBanner } from "../../../protocol/rest/event-calls.ts";
import { AppState } from "../../core/app-state.ts";
import { clock } from "../../core/dates/clock.ts";
import { formatInstant, formatPreferredTime } from "../../core/dates/format.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { endOf, startOf } from "./event-times.ts";

const minute = 60_000;
const fallbackBannerImage = `assets/image/${noBanner}`;

/**
 * Keyed by the event's ticketAvailability. It is partial, so a value that isn't listed gives
 * undefined and the view has to cope with that.
 */
const availabilities: Partial<Record<string, { name: string; look: string }>> = {
  open: { name: "Open", look: "ok" },
  closed: { name: "Closed", look: "closed" },
  sold_out: { name: "Sold Out", look: "warn" },
  cancelled: { name: "Cancelled", look: "" },
};

/** Where the dialog leads: into the room, or back to the wizard. */
export type PreviewResult = "live" | "manage";

/** What a host sees before a premium webinar goes live, which they can half an hour before its start. */
@Component({
  selector: "app-preview-event-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    MatButton,
    MatDialogActions,
    MatDialogClose,
    MatDialogContent,
    MatDialogTitle,
    MatIcon,
    MatIconButton,
    MatProgressSpinner,
    MatTooltip,
  ],
  templateUrl: "./preview-event-dialog.html",
  styleUrl: "./preview-event-dialog.css",
})
export class PreviewEventDialog {
  readonly #appState = inject(AppState);
  readonly #dialog = inject<MatDialogRef<unknown, PreviewResult>>(MatDialogRef);
  readonly #eventRemote = inject(EventRemote);

  /** The event from the list, until the platform's own record has come. */
  event = inject<EventRecord>(MAT_DIALOG_DATA);
  loading = true;
  /**
   * Empty until the name of the banner is known, so that the fallback doesn't flash up before a
   * stored image.
   */
  bannerImage = "";

  /**
   * Neither call is awaited, and both handle a failed request themselves. The banner's call reads
   * the event id before the new record can arrive, so it uses the id from the list.
   * takeUntilDestroyed without an argument works only in an injection context such as this
   * constructor.
   */
  constructor() {
    void this.loadPreviewEvent();
    void this.loadPreviewBanner();
    interval(10_000).pipe(takeUntilDestroyed()).subscribe(); // redraws, as it may be unlocked by now
  }

  async loadPreviewEvent() {
    try {
      this.event = await this.#eventRemote.getEventByEventNumber(this.event.eventNumber ?? "");
    } catch (error) {
      // The event from the list stays in place, so the dialog still has something to show.
      this.#eventRemote.handleException(error);
    }
    // Reached after a failure too, or the dialog would go on loading for good.
    this.loading = false;
  }

  async loadPreviewBanner() {
    const { eventId = 0 } = this.event;
    // A failed lookup is treated like an event without a banner.
    const name = await this.#eventRemote.getImagePathByEventId(eventId).catch(() => noBanner);
    const stored = `${this.#appState.RestUrl}${eventImagePath}${String(eventId)}/${name}`;
    this.bannerImage = name === noBanner ? fallbackBannerImage : stored;
  }

  onBannerImageError() {
    this.bannerImage = fallbackBannerImage;
  }

  get day() {
    return formatInstant(startOf(this.event), "EEEE, MMMM d, y");
  }
  get hours() {
    const show = (instant: number) => formatPreferredTime(instant, this.#appState.UserPreference);
    return `${show(startOf(this.event))} - ${show(endOf(this.event))}`;
  }
  /**
   * From 14:05 to 15:00 gives 55. Without an end, endOf returns the start and the result is 0.
   */
  get minutes() {
    return Math.round((endOf(this.event) - startOf(this.event)) / minute);
  }
  /**
   * A missing value counts as open.
   */
  get availability() {
    return availabilities[this.event.ticketAvailability ?? "open"];
  }
  get ticketQuantity() {
    return Number(this.event.ticketQuantity);
  }
  /** The number of tickets, paid or free. */
  get registrationsCount() {
    return Number(this.event.ticketsSold ?? 0);
  }
  /**
   * Never below zero: with 50 tickets and 53 sold, 0 are left.
   */
  get ticketsLeft() {
    return Math.max(0, this.ticketQuantity - this.registrationsCount);
  }
  /**
   * A missing flag counts as a registration form, so this is true only when the form is switched
   * off.
   */
  get isAttendeesMode() {
    return !isOn(this.event.enableRegistrationForm ?? true);
  }
  get hostName() {
    // With || and not ??, a name of nothing but spaces also becomes "Organizer".
    return this.event.hostName?.trim() || "Organizer";
  }
  get speakersList() {
    // Empty entries vanish, as flatMap adds nothing for an empty array: "ann, , bob" gives "ann"
    // and "bob".
    return (this.event.presenterInviteList ?? "").split(",").flatMap((address) => address.trim() || []);
  }
  get features() {
    const { enablePublicChat, enableQuestionandAnswer, isRecordPermission } = this.event;
    return [
      { label: "Public Chat", icon: "forum", enabled: isOn(enablePublicChat) },
      { label: "Questions", icon: "contact_support", enabled: isOn(enableQuestionandAnswer) },
      { label: "Recording", icon: "radio_button_checked", enabled: isOn(isRecordPermission) },
    ];
  }
  get closing() {
    const { registrationCloseTime } = this.event;
    const time = formatPreferredTime(registrationCloseTime, this.#appState.UserPreference);
    // False when there is no registration form, so the view can test it and print it in one go.
    return !this.isAttendeesMode && `${formatInstant(registrationCloseTime, "MMM d, y")}, ${time}`;
  }
  get isProtected() {
    return isOn(this.event.enablePassword);
  }

  /** When the webinar can first go live. */
  get #unlocked() {
    // A start at 14:05 unlocks at 13:35. Without a start this lies before the instant 0, so such
    // an event isn't locked.
    return startOf(this.event) - 30 * minute;
  }
  get isLocked() {
    return clock.now() < this.#unlocked;
  }
  get lockTooltip() {
    if (!this.isLocked) return "Your webinar is ready";
    // The days are compared as formatted text, so "today" means the same as in the dates shown. On
    // the same day the tooltip names just the time, otherwise the weekday and date come first.
    const [day, today] = [this.#unlocked, clock.now()].map((instant) => formatInstant(instant, "EEE, MMM d, "));
    const time = formatPreferredTime(this.#unlocked, this.#appState.UserPreference);
    return `You can go live from ${day === today ? "" : (day ?? "")}${time} on`;
  }

  confirmGoLive() {
    // Asks the clock at the press itself, as the view may be some seconds old. While it is locked,
    // the dialog stays open.
    if (!this.isLocked) this.#dialog.close("live");
  }
}
