/*
 * Keeps the invited addresses of an event dialog in step between its rows, a stored event and the
 * record to save. The address lists live in the validation service, while this class holds which
 * rows are open and the error for each list. `fill` loads the lists from a stored event,
 * `areAddressesWellFormed` sets the errors, and `fields` turns the lists back into text. Actors
 * count only while the draft's kind is Studio.
 */
import { inject, Injectable, type OnDestroy } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { type EmailChip, listText, storedChips } from "./email-chips.ts";
import { EmailInvValidationService } from "./email-inv-validation-service.ts";
import { type DraftSection, EventDraft } from "./event-draft.ts";

const malformed = "Please make sure that all addresses are properly formed.";
/**
 * One chip with a false `bool` is enough for the message. An empty list has none, so it passes.
 */
const reasonAgainst = (chips: EmailChip[]) => (chips.some((chip) => !chip.bool) ? malformed : "");

/** Who is invited: the page's address lists, and which of them this dialog shows. */
@Injectable()
export class EventInvitations implements DraftSection, OnDestroy {
  readonly #draft = inject(EventDraft);
  readonly emailInvValidation = inject(EmailInvValidationService);

  showCc = false;
  showBcc = false;
  toEmailError = "";
  ccEmailError = "";
  bccEmailError = "";
  actorEmailError = "";

  ngOnDestroy() {
    // The lists belong to the service, so they are emptied here rather than left for whatever uses
    // it next.
    this.emailInvValidation.clearEmailValues();
  }

  /** Shows or hides the row. Hiding it removes its addresses. */
  addCc() {
    this.showCc = !this.showCc;
    if (!this.showCc) this.emailInvValidation.ccEmailArray = [];
  }

  addBcc() {
    this.showBcc = !this.showBcc;
    if (!this.showBcc) this.emailInvValidation.bccEmailArray = [];
  }

  /** Whether all addresses are well-formed. Lists with others say so. */
  areAddressesWellFormed() {
    const { toEmailArray, ccEmailArray, bccEmailArray, actorEmailArray } = this.emailInvValidation;
    // All four errors are set before any is judged, so each bad list shows its message and a
    // corrected one loses it.
    this.toEmailError = reasonAgainst(toEmailArray);
    this.ccEmailError = reasonAgainst(ccEmailArray);
    this.bccEmailError = reasonAgainst(bccEmailArray);
    this.actorEmailError = this.#isStudio ? reasonAgainst(actorEmailArray) : "";
    return !(this.toEmailError || this.ccEmailError || this.bccEmailError || this.actorEmailError);
  }

  fill(event: EventRecord) {
    const lists = this.emailInvValidation;
    lists.toEmailArray = storedChips(event.toInviteEmaillist);
    lists.ccEmailArray = storedChips(event.ccInviteEmaillist);
    lists.bccEmailArray = storedChips(event.bccInviteEmaillist);
    if (this.#isStudio) lists.actorEmailArray = storedChips(event.actorEmaillist);
    // A row opens when the stored event has addresses for it, so that none are kept out of sight.
    this.showCc = lists.ccEmailArray.length > 0;
    this.showBcc = lists.bccEmailArray.length > 0;
  }

  fields(): Partial<EventRecord> {
    const { toEmailArray, ccEmailArray, bccEmailArray, actorEmailArray } = this.emailInvValidation;
    const to = listText(toEmailArray);
    const cc = listText(ccEmailArray);
    const bcc = listText(bccEmailArray);
    const actors = this.#isStudio ? listText(actorEmailArray) : "";
    // Spreading an empty text adds no key, so `actorEmaillist` appears only when there are actors.
    // The four texts are joined with nothing between them, so any separator has to come from
    // `listText`.
    return {
      inviteEmaillist: to + cc + bcc + actors,
      toInviteEmaillist: to,
      ccInviteEmaillist: cc,
      bccInviteEmaillist: bcc,
      ...(actors && { actorEmaillist: actors }),
    };
  }

  get #isStudio() {
    return this.#draft.kind === EventKind.Studio;
  }
}
