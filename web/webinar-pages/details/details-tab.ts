/*
 * Edits the wizard's webinar in place: the getters read from it, and the handlers write each
 * change straight back. Changes of start, end and duration pass through the schedule functions,
 * whose result #plan copies into the webinar. Text that can't be understood yet stays in the typed
 * fields or is flagged, and isComplete looks at all those flags. The wizard holds isComplete as
 * one of its checks while this tab exists, and onNext calls it before moving on.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  viewChild,
  viewChildren,
} from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatCheckbox } from "@angular/material/checkbox";
import { DateAdapter, MAT_DATE_FORMATS } from "@angular/material/core";
import { MatDialog } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatSlideToggle } from "@angular/material/slide-toggle";
import { MatTimepicker, type MatTimepickerOption } from "@angular/material/timepicker";
import { MatTooltip } from "@angular/material/tooltip";
import { AppState } from "../../core/app-state.ts";
import { CopyService } from "../../core/copy-service.ts";
import { clock } from "../../core/dates/clock.ts";
import { preferredDateFormats, PreferredDateAdapter } from "../../core/dates/preferred-date-adapter.ts";
import { AlertPopupComponent } from "../../core/dialogs/alert-popup.ts";
import { openQuestion } from "../../core/dialogs/open-dialog.ts";
import { insist } from "../../core/insist.ts";
import { Named } from "../../core/look/named.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { PaymentKeyRemote } from "../../core/rest/payment-key-remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { typedAmount } from "../../core/typed-digits.ts";
import { untilDestroyed } from "../../core/until-destroyed.ts";
import { BannerField } from "../../events/create/banner-field.ts";
import { errorWhile } from "../../events/create/error-while.ts";
import { eventIdError, idLength, passcodeError, passcodeLength } from "../../events/create/event-access-rules.ts";
import { hour, minute, secondIfBefore } from "../../events/create/event-times.ts";
import { PickTime } from "../../events/create/pick-time.ts";
import { dateAt, getTimeString } from "../../events/create/time-text.ts";
import {
  durationOf,
  durationText,
  endingAt,
  lasting,
  registrationTimes,
  type Schedule,
  startingAt,
  wholeMinute,
} from "../wizard/schedule.ts";
import { defaultName, newPasscode, type TicketAvailability } from "../wizard/webinar-draft.ts";
import { WebinarWizard } from "../wizard/webinar-wizard.ts";
import { MomentFields } from "./moment-fields.ts";
import { PeopleFields } from "./people-fields.ts";

/**
 * Offered in the list as hours and minutes. Other durations can still be typed.
 */
const durations = ["00:15", "00:30", "00:45", "01:00", "01:30", "02:00", "03:00", "04:00", "08:00"];

/**
 * The Record type demands a name for each availability, and the order here is the order of the
 * options.
 */
const availabilityNames: Record<TicketAvailability, string> = {
  open: "Open",
  closed: "Closed",
  sold_out: "Sold Out",
  cancelled: "Cancelled",
};

/** The lowest price that the payment provider takes, in dollars. */
const leastPrice = 0.5;

/** Name, times, tickets and people of a webinar. Whatever is typed goes into the wizard's webinar at once. */
@Component({
  selector: "app-details",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    BannerField,
    FormsModule,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatCheckbox,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatSlideToggle,
    MatTimepicker,
    MatTooltip,
    MomentFields,
    Named,
    PeopleFields,
    PickTime,
  ],
  providers: [
    { provide: DateAdapter, useClass: PreferredDateAdapter },
    { provide: MAT_DATE_FORMATS, useValue: preferredDateFormats },
  ],
  templateUrl: "./details-tab.html",
  styleUrl: "./details-tab.css",
})
export class DetailsTab {
  readonly parent = inject(WebinarWizard);
  readonly #appState = inject(AppState);
  readonly #copying = inject(CopyService);
  readonly #dialog = inject(MatDialog);
  readonly #eventRemote = inject(EventRemote);
  readonly #paymentKeys = inject(PaymentKeyRemote);
  readonly #destroyed = untilDestroyed();
  readonly #toast = inject(ToastService);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  readonly moments = viewChildren(MomentFields);
  readonly people = viewChild.required(PeopleFields);

  readonly idLength = idLength;
  readonly passcodeLength = passcodeLength;
  readonly availabilities = Object.entries(availabilityNames);
  /**
   * The timepicker wants dates as values, so each label becomes a time of day. onDurationPicked
   * turns the picked one back into text.
   */
  readonly durationOptions: MatTimepickerOption<Date>[] = durations.map((label) => ({ label, value: dateAt(label) }));
  /** What was typed as the duration while it isn't one. */
  typedDuration: string | null = null;
  /** What is being typed as the price, or was while it isn't one. */
  typedPrice: string | null = null;
  /** Whether an account that gets the money is connected, or null until that is known. */
  canSell: boolean | null = null;
  #isNoDuration = false;
  #isPasscodeTyped = false;

  /**
   * These take functions because the flags and getters are plain members, which have to be read
   * anew at each check.
   */
  readonly durationErrors = errorWhile(() => this.#isNoDuration);
  readonly idErrors = errorWhile(() => this.parent.idError !== "");
  readonly priceErrors = errorWhile(() => this.priceError !== "");
  readonly passcodeErrors = errorWhile(() => this.passcodeError !== "");

  constructor() {
    // Kept in a constant because removing it from the checks needs the same function that was
    // added. If it stayed after the tab is gone, the wizard would go on asking fields that no
    // longer exist.
    const check = () => this.isComplete();
    this.parent.checks.add(check);
    inject(DestroyRef).onDestroy(() => this.parent.checks.delete(check));
    // Not awaited, so the form is usable meanwhile and canSell stays null until the answer.
    void this.#askWhetherToSell();
  }

  get model() {
    return this.parent.webinar;
  }
  get now() {
    return clock.now();
  }
  get thisMinute() {
    return wholeMinute(this.now);
  }
  get duration() {
    return durationText(this.model);
  }
  /** Why the start can't be changed, from shortly before it, as people know of it. */
  get startLock() {
    const start = this.parent.stored?.startTime;
    // Only a stored webinar can be locked. With a start at 10:00, the lock holds from 09:55 on,
    // and its text changes at 10:00.
    if (!start || this.now < start - 5 * minute) return "";
    return this.now < start ? "Locked — the event starts in a moment" : "Locked — event has already started";
  }
  get registration() {
    return registrationTimes(this.model);
  }
  get closeError() {
    // Equal times are an error too, as nobody could register. Without a registration form the
    // times don't matter.
    const { registrationOpenTime, registrationCloseTime } = this.registration;
    return !this.model.enableRegistrationForm || registrationCloseTime > registrationOpenTime
      ? ""
      : "Registration has to close after it opens";
  }
  /** Whether the price is shown. A stored one can be removed even if nothing can be sold. */
  get hasPrice() {
    // typedPrice counts so that the field doesn't vanish when its text is deleted, which sets the
    // stored price to null.
    const isShown = this.canSell === true || this.typedPrice !== null || this.model.ticketPrice !== null;
    return this.model.enableRegistrationForm && isShown;
  }
  /** The price as "49.90" or "50". */
  get writtenPrice() {
    const { ticketPrice } = this.model;
    // 49.9 becomes "49.90", while 50 stays 50 and no price stays null.
    return ticketPrice === null || Number.isInteger(ticketPrice) ? ticketPrice : ticketPrice.toFixed(2);
  }
  get priceError() {
    const { ticketPrice, currency } = this.model;
    if (!this.hasPrice) return "";
    // Text that gives no amount is an error, but spaces alone count as empty.
    if (this.typedPrice?.trim() && ticketPrice === null) return "Enter a price, or leave it empty";
    // No price and a price of 0 both pass, and the lowest amount is checked for dollars only.
    if (!ticketPrice) return "";
    return currency === "USD" && ticketPrice < leastPrice ? "The lowest amount that a card can pay is $0.50" : "";
  }
  get passcodeError() {
    return this.model.passcode && passcodeError(this.model.passcode);
  }
  get isPasscodeEnabled() {
    // Being typed counts as enabled, or the field would close as soon as its last character is
    // deleted.
    return this.#isPasscodeTyped || this.model.passcode !== "";
  }

  async #askWhetherToSell() {
    const status = await insist(() => this.#paymentKeys.readPaymentKeyStatus(), this.#destroyed);
    // An account that is connected but refused can't sell either.
    this.canSell = status.isConnected && !status.isRefused;
  }

  async connectPayments() {
    await this.parent.connectPayments();
    // The answer from when the tab opened may be out of date now.
    await this.#askWhetherToSell();
  }

  /** Takes what was typed last. Returns false if something needs a look, which is marked or was told. */
  isComplete() {
    // Only what can't be taken over counts here. A start that has passed and addresses not yet
    // confirmed are dealt with further down.
    const isMarked =
      this.#isNoDuration ||
      this.parent.idError !== "" ||
      this.passcodeError !== "" ||
      this.priceError !== "" ||
      this.closeError !== "" ||
      this.moments().some((moment) => moment.isWrong);
    if (isMarked) this.#toast.toast("Correct the marked fields first", ToastKind.Warning);
    // A stored webinar may have started already, so only a new one is tested. The start is moved,
    // yet the result is still false, so that the host sees the new time before going on.
    const isPast = !this.parent.stored && this.model.startTime < this.thisMinute;
    if (isPast) this.onStartChange(this.model.startTime); // it has passed while the form stood open
    // The flush has to stand first: behind "!isMarked" it would be skipped when something else is
    // wrong, and the typed addresses would stay unconfirmed.
    if (this.people().flushPendingInputs() && !isMarked && !isPast) return true;
    this.parent.activeTab = "details";
    const showFirstError = () => this.#element.querySelector("mat-error")?.scrollIntoView({ block: "center" });
    // The tab may have just been switched to, so the errors can be found only after it is drawn.
    // The injector is passed because this runs outside the constructor.
    afterNextRender({ read: showFirstError }, { injector: this.#injector });
    return false;
  }

  onStartChange(startTime: number) {
    const { timeZone } = this.#appState.UserPreference;
    const start = secondIfBefore(startTime, this.now, timeZone);
    // Whole minutes are compared, so at 10:00:40 a start at 10:00 is still accepted. One at 09:59
    // is moved to 10:05.
    if (start < wholeMinute(this.now)) {
      this.#toast.toast("The start can't be in the past. It was moved to 5 minutes from now", ToastKind.Danger, 5000);
      return this.#plan(startingAt(this.model, wholeMinute(this.now) + 5 * minute, timeZone));
    }
    this.#plan(startingAt(this.model, start, timeZone));
  }

  onEndChange(endTime: number) {
    // The limit is one millisecond after the start, so an end equal to the start counts as too
    // early.
    const end = secondIfBefore(endTime, this.model.startTime + 1, this.#appState.UserPreference.timeZone);
    if (end <= this.model.startTime) {
      const text = "End date/time must be after start time. Auto-adjusting to a valid end time.";
      this.#toast.toast(text, ToastKind.Warning);
    }
    // The warning doesn't stop the change: endingAt gets an early end as well.
    this.#plan(endingAt(this.model, end));
  }

  onDurationPicked(picked: Date) {
    // A picked duration takes the same way as a typed one, so both follow the same rules.
    this.typedDuration = getTimeString(picked);
    this.onDurationChange();
  }

  onDurationChange() {
    // Null means that nothing was typed since the last duration was taken.
    if (this.typedDuration === null) return;
    const duration = durationOf(this.typedDuration);
    // Text that isn't a duration stays in the field and makes isComplete fail until it is
    // corrected.
    this.#isNoDuration = duration === null;
    if (duration === null) return;
    this.typedDuration = null;
    if (!duration) this.#toast.toast("Webinar duration can not be 00:00", ToastKind.Warning);
    // "00:00" is understood as 0, which differs from null, and becomes one hour.
    this.#plan(lasting(this.model, duration || hour));
  }

  onOpenChange(registrationOpenTime: number) {
    this.#plan({ registrationOpenTime });
  }

  onCloseChange(registrationCloseTime: number) {
    // The flag tells a close that the host chose from one that wasn't.
    this.#plan({ registrationCloseTime, isCloseChosen: true });
  }

  typePrice(text: string) {
    this.typedPrice = text;
    // The price is stored with each key press, and typedPrice keeps the text as it was typed, so
    // that "49." isn't rewritten under the cursor.
    this.model.ticketPrice = typedAmount(text);
  }

  onPriceLeft() {
    // Once the text is dropped, the field can show the stored price, such as "49.90" for "49.9".
    // Wrong text stays to be corrected.
    if (!this.priceError) this.typedPrice = null;
  }

  /** Asks whether the number is free while it is typed. */
  async verifyCustomId() {
    const { id } = this.model;
    // Set before asking, so that an error about the previous number doesn't stay while the answer
    // is on its way.
    this.parent.idError = id ? eventIdError(id) : "Required";
    // The webinar's own stored number is in use by itself, so it isn't asked about.
    if (this.parent.idError || id === this.parent.stored?.id) return;
    try {
      const isTaken = await this.parent.making.isTaken(id);
      // The number may have changed while waiting. If "1234" stands there when the answer for
      // "123" comes, that answer is ignored.
      if (isTaken && id === this.model.id) this.parent.idError = "This webinar ID is in use. Choose another one";
    } catch (error) {
      this.#eventRemote.handleException(error); // the save asks again
    }
  }

  onPasscodeToggle(isOn: boolean) {
    this.#isPasscodeTyped = false;
    this.model.passcode = isOn ? newPasscode() : "";
  }

  typePasscode(passcode: string) {
    // Stays set until the field is left, even when the passcode is empty by then.
    this.#isPasscodeTyped = true;
    this.model.passcode = passcode;
  }

  onPasscodeLeft() {
    this.#isPasscodeTyped = false;
  }

  onRegistrationFormToggle(isOn: boolean) {
    this.model.enableRegistrationForm = isOn;
    if (!isOn) openQuestion(this.#dialog, AlertPopupComponent, { name: "registration-page-disabled" });
  }

  preventInvalidNumberInput(event: KeyboardEvent) {
    // Number fields accept these keys, as in "1e5" or "-3", though only digits are wanted. This
    // stops keys, not pasted text.
    if (["e", "E", "+", "-", ".", ","].includes(event.key)) event.preventDefault();
  }

  copy(text: string) {
    return this.#copying.copy(text, "Copied");
  }

  onNext() {
    this.model.name = this.model.name.trim() || defaultName(this.#appState.CurrentUser);
    // Has to come before isComplete, which reads this error.
    if (!this.model.id) this.parent.idError = "Enter a webinar ID";
    if (this.isComplete()) this.parent.setTab("registration");
  }

  #plan(schedule: Partial<Schedule>) {
    // Copies only the given values into the webinar, so times that aren't named stay as they are.
    Object.assign(this.model, schedule);
  }
}
