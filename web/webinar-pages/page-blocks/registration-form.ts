/*
 * Turns the fields of a form block into questions with answers, checks them on submission and
 * hands them to the PageVisit. That object outlives the form: it supplies earlier answers and the
 * visitor's details when the block is set, so these must be there before, and it gets the answers
 * back when the form is destroyed or the page hidden. Its isLive and submitting decide whether the
 * form reacts at all.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, ElementRef, HostListener, inject, Input } from "@angular/core";
import { FormsModule, type NgForm } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { amountOf, formatCurrency } from "../../../protocol/money.ts";
import type { RegistrationAnswers } from "../../../protocol/rest/registration-calls.ts";
import type { BlockOf, RegistrationFormField } from "../../../protocol/webinar/registration-page.ts";
import { answerNamesOf, fieldKeyOf } from "../../../protocol/webinar/registration-rules.ts";
import { clock } from "../../core/dates/clock.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { AddressRule } from "../../core/look/address-rule.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { PageVisit } from "./page-visit.ts";
import { PhoneAnswer } from "./phone-answer.ts";

/** A question as it is asked, and the answer so far. */
interface AskedField {
  field: RegistrationFormField;
  type: string;
  /** The name under which the answer is sent. */
  name: string;
  /**
   * Text, or for checkboxes a list of the chosen options.
   */
  answer: RegistrationAnswers[string];
}

/** What browsers call these fields when they fill them in. */
const knownToBrowsers: Partial<Record<string, string>> = {
  email: "email",
  name: "name",
  full_name: "name",
  first_name: "given-name",
  last_name: "family-name",
  company: "organization",
};

/** What browsers call the field. A second address isn't the person's own, so it has no name. */
function knownAs(field: RegistrationFormField, name: string) {
  const key = fieldKeyOf(field);
  return key === "email" && name !== key ? undefined : knownToBrowsers[key];
}

const incomplete = "Please fill all required fields correctly.";

/** The form of a registration page. Its host and the preview see it, but can't send it. */
@Component({
  selector: "registration-form",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AddressRule, FormsModule, MatButton, MatFormFieldModule, MatIcon, MatInput, PhoneAnswer],
  host: { "[inert]": "!visit.isLive || visit.submitting" },
  templateUrl: "./registration-form.html",
  styleUrl: "./registration-form.css",
})
export class RegistrationForm {
  readonly visit = inject(PageVisit);
  readonly #toast = inject(ToastService);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly longestText = 1000;
  readonly todayDate = formatInstant(clock.now(), "yyyy-MM-dd");
  ctaText = "";
  asked: AskedField[] = [];
  #data: BlockOf<"form">["data"] | null = null;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.keep());
  }

  /**
   * Leaving the page destroys no component, so pagehide is needed beside onDestroy. The visit's
   * answers are replaced as a whole, so those to questions no longer asked are dropped.
   */
  @HostListener("window:pagehide") keep() {
    this.visit.answers = this.#answers;
    this.visit.keep(this.#answers);
  }

  @Input({ required: true }) set block({ data }: BlockOf<"form">) {
    if (data === this.#data) return; // it has another place
    this.#data = data;
    this.ctaText = data.ctaText || "Register Now";
    const fields = data.fields ?? [];
    const names = answerNamesOf(fields);
    this.asked = fields.map((field, index) => {
      const name = names[index] ?? "";
      const isPhone = field.type === "number" && /phone|mobile/.test(fieldKeyOf(field));
      // this.asked is still the previous list here, so what was typed survives an edit of the
      // block. An empty text counts as known, so a name that the visitor has cleared isn't filled
      // in again.
      const known = this.asked.find((one) => one.name === name)?.answer ?? this.visit.answers[name];
      const own = this.visit.person[knownAs(field, name) ?? ""];
      const answer = known ?? (field.type === "checkbox" ? [] : (own ?? ""));
      // A field named "email" is asked as an address whatever its type, and a "number" field whose
      // key contains "phone" or "mobile" becomes "tel".
      return { field, type: name === "email" ? "email" : isPhone ? "tel" : field.type, name, answer };
    });
  }

  get price() {
    const { ticketPrice, currency } = this.visit.event;
    return Number(ticketPrice) > 0 ? formatCurrency(amountOf(ticketPrice), currency || "USD") : "";
  }

  autocompleteOf = ({ field, name }: AskedField) => knownAs(field, name) ?? "on";
  lengthOf = ({ answer }: AskedField) => String(answer ?? "").length;
  /**
   * The array check matters, as includes on a text would find "Yes" in "Yes, please".
   */
  isChosen = ({ answer }: AskedField, option: string) => Array.isArray(answer) && answer.includes(option);

  onCheckboxChange(one: AskedField, option: string, isChecked: boolean) {
    // Taking the option out first keeps it from being listed twice, and a text kept from before
    // counts as no choice. Ticking C after A and B gives A, B, C.
    const others = (Array.isArray(one.answer) ? one.answer : []).filter((choice) => choice !== option);
    one.answer = isChecked ? [...others, option] : others;
  }

  onSubmit(form: NgForm) {
    if (this.visit.submitting) return;
    // An empty list is truthy, so its text is measured too: String([]) is "", which makes a
    // required checkbox question without a choice count as missing.
    const isMissing = ({ field, answer }: AskedField) => field.required && (!answer || !String(answer).length);
    if (form.invalid || this.asked.some(isMissing)) {
      form.control.markAllAsTouched();
      this.#toast.toast(incomplete, ToastKind.Danger, 15_000);
      const wrong = ".ng-invalid:is(input, select, textarea), fieldset:has(.refused) input";
      // Waits until Angular has drawn the marks that this selector looks for. The first match in
      // the page's order gets the focus.
      setTimeout(() => this.#element.querySelector<HTMLElement>(wrong)?.focus());
      return;
    }
    this.#toast.takeAway(incomplete);
    this.visit.submit(this.#answers);
  }

  get #answers(): RegistrationAnswers {
    return Object.fromEntries(this.asked.map(({ name, answer }) => [name, answer ?? ""]));
  }
}
