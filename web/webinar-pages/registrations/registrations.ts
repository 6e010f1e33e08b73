/*
 * Loads a webinar's registrations, keeps them as `rows`, and derives from them the counts and the
 * searched and sorted `shown` list. Approving, rejecting, importing and changing a role don't
 * patch a row in place: they change the server's data and then call `loadAttendees`, which passes
 * through `#keep` and `show`. Webinar settings, the tab's count and the presenters live in the
 * wizard, which this tab shares as `parent`. Dialogs are imported when first needed, and most
 * server failures pass through `#try` and end as a toast.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggleModule } from "@angular/material/button-toggle";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatMenuModule } from "@angular/material/menu";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { firstValueFrom } from "rxjs";
import { mostPresenters } from "../../../protocol/room/audience.ts";
import { isTooEarly, isTooLate } from "../../../protocol/webinar/reminder-rules.ts";
import { clock } from "../../core/dates/clock.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { asks } from "../../core/dialogs/asks.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { csvFile } from "../../core/export/csv.ts";
import { download } from "../../core/export/download.ts";
import { LongList } from "../../core/long-list.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { Named } from "../../core/look/named.ts";
import { OnePress } from "../../core/look/one-press.ts";
import { SearchField } from "../../core/look/search-field.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { presentersOf } from "../wizard/webinar-draft.ts";
import { WebinarWizard } from "../wizard/webinar-wizard.ts";
import type { Rejected } from "./reject-dialog.ts";
import {
  found,
  isIn,
  isOut,
  priceOf,
  recordOf,
  type RegistrationRecord,
  type SortColumn,
} from "./registration-record.ts";

const [minute, hour] = [60_000, 3_600_000];

/** The tab on which a host sees who comes, and decides about them. */
@Component({
  selector: "app-registrations",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    Avatar,
    LongList,
    MatButton,
    MatButtonToggleModule,
    MatIcon,
    MatIconButton,
    MatMenuModule,
    MatProgressSpinner,
    Named,
    OnePress,
    SearchField,
  ],
  templateUrl: "./registrations.html",
  styleUrl: "./registrations.css",
})
export class Registrations {
  /**
   * The getters below read its webinar afresh each time, so a changed price or ticket count shows
   * here without loading the list again.
   */
  readonly parent = inject(WebinarWizard);
  readonly #remote = inject(WebinarRemote);
  readonly #toast = inject(ToastService);
  readonly #dialog = inject(MatDialog);
  readonly isIn = isIn;
  readonly priceOf = priceOf;
  readonly #columns: { key: SortColumn; name: string }[] = [
    { key: "name", name: "Name" },
    { key: "email", name: "Email" },
    { key: "price", name: "Price" },
    { key: "date", name: "Date" },
    { key: "status", name: "Status" },
  ];
  /**
   * `key` goes to the server, `time` is the lead in milliseconds that is compared with the time
   * left, and the other texts are for the host. `as const` keeps the keys as literal types.
   */
  readonly reminders = [
    { key: "24h", name: "24 hrs", label: "24 hour", says: "24 hours", time: 24 * hour },
    { key: "1h", name: "1 hr", label: "1 hour", says: "1 hour", time: hour },
    { key: "10m", name: "10 min", label: "10 minutes", says: "10 minutes", time: 10 * minute },
  ] as const;

  loading = false;
  problem = "";
  /**
   * `rows` is everybody as loaded, and the base for counts, import and export. `shown` is the part
   * that the search leaves, in the chosen order.
   */
  rows: readonly RegistrationRecord[] = [];
  shown: readonly RegistrationRecord[] = [];
  searched = "";
  sort: { column: SortColumn; isDescending: boolean } = { column: "date", isDescending: true };
  activeAttendeeCount = 0;
  rejectedCount = 0;
  comingCount = 0;
  isAnyPaid = false;
  /** How many people's payments could not be looked up. */
  unclearCount = 0;
  /**
   * Holds one of the objects in `reminders` itself, not a copy, since `selectReminder` compares by
   * identity.
   */
  selectedReminder: (typeof this.reminders)[number] | null = null;
  isSendingReminder = false;
  /** The person whose role is being changed. */
  selectedAttendeeId: number | null = null;

  /**
   * Nothing waits for this promise. That works because `loadAttendees` turns a failed request into
   * `problem` instead of rejecting.
   */
  constructor() {
    void this.loadAttendees();
  }

  /**
   * 0 stands for a webinar without an id yet, and `loadAttendees` then asks the server for
   * nothing.
   */
  get eventId() {
    return this.parent.webinar.eventId ?? 0;
  }
  /** Whether there is no registration page, so that people are invited and pay nothing. */
  get isAttendeesMode() {
    return !this.parent.webinar.enableRegistrationForm;
  }
  get pageTitle() {
    return this.isAttendeesMode ? "Attendees" : "Registrations";
  }
  get ticketCount() {
    return this.parent.webinar.ticketCount;
  }
  get hasPrices() {
    // A price that somebody already has keeps the column in view even if the webinar's ticket
    // price is taken away. Without a registration page there is no price column at all.
    return !this.isAttendeesMode && (!!this.parent.webinar.ticketPrice || this.isAnyPaid);
  }
  get columns() {
    return this.hasPrices ? this.#columns : this.#columns.filter(({ key }) => key !== "price");
  }
  get remainingSlots() {
    // Null means that there is no limit, which differs from 0, when no slot is left. With 50
    // tickets and 53 active people this gives 0 rather than -3, and `isTicketLimitExceeded` tells
    // of the excess.
    return this.ticketCount === null ? null : Math.max(0, this.ticketCount - this.activeAttendeeCount);
  }
  get isTicketLimitExceeded() {
    return this.ticketCount !== null && this.activeAttendeeCount > this.ticketCount;
  }

  /**
   * If the request fails, `#keep` isn't reached, so the earlier rows and counts stay beside the
   * message in `problem`. The failure isn't thrown on, so callers can't tell it from success.
   */
  async loadAttendees() {
    if (!this.eventId) return;
    this.loading = true;
    this.problem = "";
    try {
      const entries = await this.#remote.getAttendees(this.eventId);
      this.#keep(entries.map((entry) => recordOf(entry, this.parent.webinar.currency)));
    } catch (error) {
      this.problem = reasonOf(error, "The list could not be loaded. Check your connection, then try again");
    }
    this.loading = false;
  }

  /**
   * The one place where `rows` is replaced, so that the counts can't drift from the list. Of 10
   * rows with 2 out, 8 are active. `comingCount` is counted by `isIn` on its own, as someone may
   * be neither in nor out. `show` comes last because it reads the new `rows`.
   */
  #keep(rows: readonly RegistrationRecord[]) {
    this.rows = rows;
    this.parent.counts["registrations"] = rows.length;
    this.rejectedCount = rows.filter(isOut).length;
    this.activeAttendeeCount = rows.length - this.rejectedCount;
    this.comingCount = rows.filter(isIn).length;
    this.unclearCount = rows.filter(({ isUnclear }) => isUnclear).length;
    this.isAnyPaid = rows.some(({ price }) => price > 0);
    this.show();
  }

  /**
   * The list is loaded again afterwards, so that prices and `unclearCount` come from rows fetched
   * after the connection step.
   */
  async connectPayments() {
    await this.parent.connectPayments();
    await this.loadAttendees();
  }

  /**
   * Has to run after each change of `rows`, `searched` or `sort`, because `shown` is stored and
   * doesn't follow them by itself.
   */
  show() {
    this.shown = found(this.rows, this.searched, this.sort);
  }

  /**
   * A newly chosen column starts ascending, and choosing the same one again turns it round. From
   * the initial descending date, pressing Date gives ascending, pressing it again descending, and
   * pressing Name then gives ascending names.
   */
  sortBy(column: SortColumn) {
    this.sort = { column, isDescending: this.sort.column === column && !this.sort.isDescending };
    this.show();
  }
  /**
   * Null marks a column that the list isn't sorted by. An arrow function keeps `this` when it is
   * passed on as a value.
   */
  directionOf = (column: SortColumn) =>
    this.sort.column !== column ? null : this.sort.isDescending ? "descending" : "ascending";

  dateOf = ({ date }: RegistrationRecord) => formatInstant(date, "dd MMM yyyy");

  async viewDetails(row: RegistrationRecord) {
    const { RegistrationDetails } = await import("./registration-details.ts");
    const id = "registration-details";
    // The check has to follow the import: two quick presses both wait for the code, and the later
    // one then finds the dialog of the first.
    if (this.#dialog.getDialogById(id)) return; // pressed again while its code came
    const dialog = openDialog<unknown, object, "approve" | "reject">(this.#dialog, RegistrationDetails, {
      id,
      width: "520px",
      data: { row, isAttendeesMode: this.isAttendeesMode },
    });
    // The details dialog decides nothing itself. It closes with a wish, and the matching step
    // starts after that, with its own question to the host. Any other way of closing does nothing.
    const wish = await firstValueFrom(dialog.afterClosed());
    if (wish === "approve") await this.approve(row);
    else if (wish === "reject") await this.openRejectPopup(row);
  }

  /**
   * The host is asked first, and told if the person hasn't paid, since approval lets them in for
   * free.
   */
  async approve({ registration_id, name, isUnpaid }: RegistrationRecord) {
    const isMeant = await asks(this.#dialog, {
      headerMessage: `Approve ${name}?`,
      descriptionMessage: [
        isUnpaid ? "They haven't paid, and will come in free of charge." : "",
        `They get their access code by email${this.parent.heldUntil}.`,
      ].join(" "),
      noOptionMessage: "Cancel",
      yesOptionMessage: "Approve",
    });
    if (!isMeant) return;
    await this.#try("Approval Failed", async () => {
      await this.#remote.approveAttendee(registration_id);
      this.#toast.toast("Approved Successfully", ToastKind.Success, 3000);
      // A failure to load the list shows up in `problem`, not as "Approval Failed", because
      // `loadAttendees` catches its own errors.
      await this.loadAttendees();
    });
  }

  /** Asks for the reason. The dialog stays open until the rejection has worked. */
  async openRejectPopup(row: RegistrationRecord) {
    const { RejectDialog } = await import("./reject-dialog.ts");
    const id = "registration-rejection";
    if (this.#dialog.getDialogById(id)) return;
    const dialog = openDialog<unknown, unknown, Rejected>(this.#dialog, RejectDialog, {
      id,
      width: "28rem",
      data: { row, heldUntil: this.parent.heldUntil },
    });
    const rejected = await firstValueFrom(dialog.afterClosed());
    // Closing without a rejection gives no object. An object with an empty `message` still counts
    // as a rejection that worked, so the test is for the object and not for its text.
    if (!rejected) return;
    // The server has already rejected the person, so the wizard's presenters are brought in line
    // before the list is loaded. A message from the server stays for 10 seconds, the plain
    // confirmation for 3.
    this.parent.followPresenter(row.email, false);
    const { message } = rejected;
    this.#toast.toast(message || "The registration is rejected", ToastKind.Warning, message ? 10_000 : 3000);
    await this.loadAttendees();
  }

  /** Makes somebody a presenter, and neither saves nor loses other changes in the wizard. */
  async promoteAttendeeToPresenter(row: RegistrationRecord) {
    // Being a presenter already is tested before the limit, so a host with a full set of
    // presenters gets the fitting answer for one of them. Neither case reaches the server.
    const presenters = presentersOf(this.parent.webinar);
    if (presenters.includes(row.email)) this.#toast.toast("They are a presenter already", ToastKind.Info, 2000);
    else if (presenters.length >= mostPresenters)
      this.#toast.toast(`A webinar has up to ${String(mostPresenters)} presenters`, ToastKind.Warning, 3000);
    else
      await this.#changeRole(
        row,
        `is now a presenter, and gets a new code by email${this.parent.heldUntil}`,
        "Failed to promote attendee",
        true,
      );
  }

  demotePresenterToAttendee(row: RegistrationRecord) {
    return this.#changeRole(row, "is now a regular attendee", "Failed to demote presenter", false);
  }

  /**
   * Shared by both directions. The wizard follows only once the server has agreed, so a refused
   * change leaves its presenters alone. `#try` swallows the failure, and so the two marks set at
   * the start are cleared either way.
   */
  async #changeRole(row: RegistrationRecord, words: string, failure: string, isPresenter: boolean) {
    this.selectedAttendeeId = row.registration_id;
    this.parent.loading = true;
    await this.#try(failure, async () => {
      const change = isPresenter ? this.#remote.promoteAttendee : this.#remote.downgradeAttendee;
      await change(row.registration_id, this.eventId);
      this.parent.followPresenter(row.email, isPresenter);
      this.#toast.toast(`${escapeMarkup(row.email)} ${words}`, ToastKind.Success, 3000);
      await this.loadAttendees();
    });
    this.parent.loading = false;
    this.selectedAttendeeId = null;
  }

  /** Chooses a reminder, or none if it is chosen already. */
  selectReminder(reminder: (typeof this.reminders)[number]) {
    this.selectedReminder = this.selectedReminder === reminder ? null : reminder;
  }

  /** A warning if the chosen reminder would come far too early or too late. */
  get wrongTimeText() {
    // Milliseconds until the start, negative once it has passed. Without a chosen reminder `says`
    // falls back to empty, and there is no warning.
    const left = this.parent.webinar.startTime - clock.now();
    const { time = 0, says = "" } = this.selectedReminder ?? {};
    if (!says || !(isTooEarly(time, left) || isTooLate(time, left))) return "";
    // Minutes are rounded up, so that 30 seconds left read "1 min" and not "0 min". 90 minutes
    // stay "90 min", 30 hours give "30 hours", and 60 hours are 2.5 days and give "3 days". Once
    // the webinar has started, this text isn't used.
    const start =
      left < 2 * hour
        ? `${String(Math.ceil(left / minute))} min`
        : left < 48 * hour
          ? `${String(Math.round(left / hour))} hours`
          : `${String(Math.round(left / hour / 24))} days`;
    const truth = left > 0 ? `starts in ${start}` : "has started already";
    return `This goes out now and says "in ${says}". Your webinar ${truth}.`;
  }

  async sendReminder() {
    // Kept in a constant, as the host may choose another reminder while this one is being sent.
    // The key and the toast then still belong together.
    const reminder = this.selectedReminder;
    if (!reminder || this.isSendingReminder) return;
    this.isSendingReminder = true;
    await this.#try("The reminder could not be sent", async () => {
      const { sent } = await this.#remote.sendReminderEmail(this.eventId, reminder.key);
      const people = `${String(sent)} registrant${sent === 1 ? "" : "s"}`;
      this.#toast.toast(`${reminder.label} Reminder email sent to ${people}!`, ToastKind.Success, 5000);
      // Cleared on success alone: after a failure the reminder stays chosen for another try.
      this.selectedReminder = null;
    });
    this.isSendingReminder = false;
  }

  async openImportModal() {
    const { ImportDialog } = await import("./import-dialog.ts");
    const { pageTitle, ticketCount, remainingSlots, eventId } = this;
    // People who are out are left out of `known`, so the import dialog isn't told of their
    // addresses as taken.
    const known = new Set(this.rows.filter((row) => !isOut(row)).map(({ email }) => email));
    const dialog = openOnce(this.#dialog, ImportDialog, {
      id: "registration-import",
      width: "760px",
      disableClose: true, // a click beside it would lose a list that was mended
      data: { pageTitle, ticketCount, remainingSlots, eventId, known },
    });
    // A truthy result means that the list has to be loaded again. Closing the dialog without one
    // leaves it as it is.
    if (await firstValueFrom(dialog.afterClosed())) await this.loadAttendees();
  }

  /**
   * Hands over the current `rows`, whatever the search hides. As `#keep` puts a new array in place
   * of the old one, an open dialog goes on showing the earlier people.
   */
  async openVisualization() {
    const { RegistrationViz } = await import("./registration-viz.ts");
    openOnce(this.#dialog, RegistrationViz, {
      id: "registration-figures",
      width: "1040px",
      maxWidth: "96vw",
      data: { attendees: this.rows, webinar: this.parent.webinar, formSchema: this.parent.formSchema },
    });
  }

  /** Saves people in the order in which they registered, with a column for each question. */
  exportRegistrationsCSV() {
    // The questions of all people together, each once, in the order of first appearance. If Ann
    // answered "City" and Bob "City" and "Diet", both get two columns, and Ann's cell for "Diet"
    // is empty. Going through the same `questions` for each row keeps the answers below their
    // headings.
    const questions = [...new Set(this.rows.flatMap(({ customAnswers }) => customAnswers.map((one) => one.question)))];
    const rows = this.rows.map(({ name, email, date, status, accessCode, customAnswers }) => {
      // If one person has the same question twice, the later answer wins.
      const answers = new Map(customAnswers.map(({ question, answer }) => [question, answer]));
      const when = [formatInstant(date, "dd MMM yyyy"), formatInstant(date, "HH:mm")];
      return [name, email, ...when, status, accessCode, ...questions.map((question) => answers.get(question) ?? "")];
    });
    const head = ["Name", "Email", "Date", "Time", "Status", "Access Code", ...questions];
    download(csvFile([head, ...rows]), `attendees_${String(this.eventId)}.csv`);
  }

  /**
   * Runs the work and turns a failure into a toast, with `failure` as the text to fall back on. It
   * doesn't throw on, so code after it runs in both cases, and whatever depends on success belongs
   * inside `work`.
   */
  async #try(failure: string, work: () => Promise<void>) {
    try {
      await work();
    } catch (error) {
      this.#toast.toast(escapeMarkup(reasonOf(error, failure)), ToastKind.Danger, 5000);
    }
  }
}
