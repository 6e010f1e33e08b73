import { inject, Injectable } from "@angular/core";
import { GroupLayout, isOn } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { CopyService } from "../../core/copy-service.ts";
import { getAppBaseUrl } from "../../core/navigation/landing.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { publicLink } from "../cards/event-links.ts";
import { eventIdError, passcodeError } from "./event-access-rules.ts";
import { type DraftSection, EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";

const inUse = "This event id is already in use. Please try another.";

/** How people enter the event: by its ID, its passcode, and the link with both. */
@Injectable()
export class EventAccess implements DraftSection {
  readonly #draft = inject(EventDraft);
  readonly #eventRemote = inject(EventRemote);
  readonly #copying = inject(CopyService);
  readonly #controls = inject(EventForm).controls;

  /** Whether the event asks for its passcode. */
  passcodeValue = true;
  /** What the platform chose, or what is stored. It counts while the fields are empty. */
  linkDetails: Pick<EventRecord, "linkPasscode"> & { eventNumber: string; eventPass: string } = {
    eventNumber: "",
    eventPass: "",
  };
  eventLink = "";
  _customEventIdError = "";
  _customEventPassError = "";
  #generation: Promise<void> | null = null;

  get #id() {
    return this.#controls.customEventId.value ?? "";
  }
  get #passcode() {
    return this.#controls.customEventPsw.value ?? "";
  }

  async loadGeneratedEventDetails() {
    await this.#generate().catch(this.#eventRemote.handleException);
  }

  verifyCustomIdInput() {
    this._customEventIdError = eventIdError(this.#id);
  }

  verifyCustomPassInput() {
    this._customEventPassError = passcodeError(this.#passcode);
  }

  /** Asks the platform about a typed ID once that is complete. */
  async verifyCustomId() {
    if (this.#draft.mode === "new" && !this._customEventIdError) await this.#checkId(this.#id);
  }

  /** Updates the link when a field is left. */
  customIdEventFocusout() {
    this.#showLink({ eventNumber: this.#id, eventPass: this.#passcode });
  }

  toggleChange() {
    this.passcodeValue = !this.passcodeValue;
    if (!this.#id && !this.#passcode && this.passcodeValue) this.#showLink(this.linkDetails);
    else this.customIdEventFocusout();
    this._customEventPassError = this.passcodeValue ? passcodeError(this.#passcode) : "";
    if (this.#id) this.verifyCustomIdInput();
  }

  copy(text: string) {
    return this.#copying.copy(text, "Copied");
  }

  /** Whether the event can be stored under its ID. If not, the reason shows under the field. */
  async isIdFree() {
    const isAnyMissing = !this.#id || (this.passcodeValue && !this.#passcode);
    if (isAnyMissing && !this.linkDetails.eventNumber) await this.#generate();
    const id = this.#id || this.linkDetails.eventNumber;
    if (this.passcodeValue && !this.#passcode && !this.linkDetails.eventPass) this.verifyCustomPassInput();
    if (this._customEventIdError || this._customEventPassError) return false;
    return (this.#draft.mode !== "new" && id === this.linkDetails.eventNumber) || this.#checkId(id);
  }

  async fill({ eventNumber = "", eventPass, linkPasscode, enablePassword }: EventRecord) {
    this.passcodeValue = isOn(enablePassword);
    if (this.#draft.mode === "reschedule") await this.loadGeneratedEventDetails();
    else this.#take({ eventNumber, eventPass: eventPass ?? "", linkPasscode });
  }

  fields() {
    return {
      enablePassword: this.passcodeValue,
      eventNumber: this.#id || this.linkDetails.eventNumber,
      eventPass: this.#passcode || this.linkDetails.eventPass,
    };
  }

  /** Gets an ID and a passcode from the platform, for empty fields. Calls at the same time share one request. */
  #generate() {
    return (this.#generation ??= this.#eventRemote
      .generateEventDetails()
      .then((details) => {
        this.#take(details);
      })
      .finally(() => (this.#generation = null)));
  }

  #take(details: typeof this.linkDetails) {
    this.linkDetails = details;
    if (!this.#id) this.#controls.customEventId.setValue(details.eventNumber);
    if (!this.#passcode) this.#controls.customEventPsw.setValue(details.eventPass);
    this.customIdEventFocusout();
  }

  #showLink(details: typeof this.linkDetails) {
    const { eventPass, linkPasscode } = this.linkDetails;
    const event = {
      ...details,
      linkPasscode: details.eventPass === eventPass ? linkPasscode : null, // links get another one with it
      enablePassword: this.passcodeValue,
      layout: GroupLayout.Square,
    };
    this.eventLink = publicLink(getAppBaseUrl(), event);
  }

  async #checkId(id: string) {
    const exists = await this.#draft.making.isTaken(id);
    if (exists && id === (this.#id || this.linkDetails.eventNumber)) this._customEventIdError = inUse;
    return !exists;
  }
}
