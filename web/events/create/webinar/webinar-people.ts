/*
 * Keeps the two address lists of a webinar, presenters and participants, with what is being typed,
 * the messages beside each field and the audience's switches. Typed text goes through add, which
 * sorts the addresses, stores the new list and notes in a shared set whether something was
 * refused; isSettled reads that set when the host continues. A file of addresses takes its own
 * path into the participant list. With an event record, fill reads the stored lists and fields
 * writes them back, and both leave other kinds of event alone.
 */
import { inject, Injectable } from "@angular/core";
import { EventKind, isOn } from "../../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../../protocol/event-record.ts";
import { addressesIn } from "../../../../protocol/email-address.ts";
import { mostPresenters } from "../../../../protocol/room/audience.ts";
import { AppState } from "../../../core/app-state.ts";
import { download } from "../../../core/export/download.ts";
import { rowsOf, textOf } from "../../../core/text-file.ts";
import { escapeMarkup } from "../../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../../core/toasts/toast-service.ts";
import { type DraftSection, EventDraft } from "../event-draft.ts";
import { EventForm } from "../event-form.ts";
import { addressesOfRows, sortAddresses } from "./address-lists.ts";

/**
 * Holds for typed and imported participants alike, as sides and importParticipantFile both hand it
 * to sortAddresses.
 */
const mostParticipants = 100;

/** Presenters and participants: their fields in the draft, and their words. */
export const sides = {
  presenters: {
    list: "presenterList",
    input: "presenterInput",
    error: "presenterInputError",
    limit: "presenterLimitError",
    other: "participantList",
    most: mostPresenters,
    isFull: `The stage has places for ${String(mostPresenters)} presenters.`,
    isKnown: "They are presenters already.",
    isOwn: "You are the host: you are on the stage anyway.",
    isElsewhere: "Cannot add as presenter. Already in the Attendee list: ",
  },
  participants: {
    list: "participantList",
    input: "participantInput",
    error: "participantEmailError",
    limit: "participantMaxError",
    other: "presenterList",
    most: mostParticipants,
    isFull: `You can invite at most ${String(mostParticipants)} people.`,
    isKnown: "Email(s) already added.",
    isOwn: "You are the host: you need no invitation.",
    isElsewhere: "Already invited as presenters: ",
  },
} as const;
export type Side = (typeof sides)[keyof typeof sides];

const templates = { csv: "email\nann@example.com\nbob@example.com\n", txt: "ann@example.com\nbob@example.com\n" };

/** Who presents in a webinar, who is invited to watch, and what these may do. */
@Injectable()
export class WebinarPeople implements DraftSection {
  readonly #draft = inject(EventDraft);
  readonly #form = inject(EventForm);
  readonly #appState = inject(AppState);
  readonly #toast = inject(ToastService);

  participantList: string[] = [];
  participantInput = "";
  participantEmailError = "";
  participantMaxError = "";

  presenterList: string[] = [];
  presenterInput = "";
  presenterInputError = "";
  presenterLimitError = "";

  enableQuestionandAnswer = false;
  enablePublicChat = true;

  get isAnyoneInvited() {
    return this.participantList.length + this.presenterList.length > 0;
  }

  /** Lists in which something typed was refused, until it is mended or the host goes on. */
  readonly #refused = new Set<Side>();

  addParticipantChip = () => this.add(sides.participants);
  addPresenterChip = () => this.add(sides.presenters);

  /** Adds what is still typed. False the first time that something is refused, so that the host can read why. */
  isSettled() {
    // Both lists are added before the set is read, so that one press shows what is wrong in either
    // field.
    this.add(sides.presenters);
    this.add(sides.participants);
    const isSettled = this.#refused.size === 0;
    // Emptied so that an old refusal doesn't hold the host up twice. Text that is wrong throughout
    // stays in its field, though, and the next call judges it again.
    this.#refused.clear();
    return isSettled;
  }

  /** Adds what was typed. */
  add(side: Side) {
    // A blank field changes nothing: an earlier refusal stays marked and its message stays on
    // show.
    if (!this[side.input].trim()) return;
    const before = this[side.list];
    const own = this.#appState.CurrentUser?.email?.trim().toLowerCase() ?? "";
    const rules = { most: side.most, own, elsewhere: this[side.other] };
    const sorted = sortAddresses(addressesIn(this[side.input]), before, rules);
    this[side.list] = sorted.list;
    const isAnyNew = sorted.list.length > before.length;
    // When abc is the only entry and counts as invalid, nothing is added and the text stays to be
    // mended. With abc and one new address, the field is emptied and the message alone names abc.
    const isAllWrong = sorted.invalid.length > 0 && !isAnyNew && !sorted.hasOwn && !sorted.elsewhere.length;
    if (!isAllWrong) this[side.input] = "";
    if (sorted.left.length) this[side.limit] = side.isFull;
    // Invalid text comes before known addresses, and these are only mentioned when nothing new
    // came in. With neither, the empty text removes the previous message.
    this[side.error] = notAddresses(sorted.invalid) || (sorted.twice.length && !isAnyNew ? side.isKnown : "");
    // The host's own address and those from the other list only cause a toast. They don't mark the
    // side as refused, so they don't stop isSettled.
    if (sorted.hasOwn) this.#toast.toast(side.isOwn, ToastKind.Info, 6000);
    if (sorted.elsewhere.length)
      this.#toast.toast(side.isElsewhere + escapeMarkup(sorted.elsewhere.join(", ")), ToastKind.Warning, 15_000);
    this.#form.markAsDirty();
    if (sorted.left.length || this[side.error]) this.#refused.add(side);
    else this.#refused.delete(side);
  }

  remove(side: Side, position: number) {
    this[side.list] = this[side.list].filter((_, index) => index !== position);
    this[side.error] = this[side.limit] = "";
    this.#refused.delete(side);
    this.#form.markAsDirty();
  }

  clear(side: Side) {
    this[side.list] = [];
    this[side.error] = this[side.limit] = "";
    this.#refused.delete(side);
    this.#form.markAsDirty();
  }

  async importParticipantFile(file: File) {
    // Takes list.csv and LIST.TXT but not list.csv.zip, as the ending must close the name.
    if (!/(^|\.)(csv|txt)$/i.test(file.name)) {
      this.participantEmailError = "Only .csv or .txt files are supported.";
      return;
    }
    // A failed read becomes null, not an empty text, so that a file with nothing in it isn't
    // reported as unreadable.
    const text = await textOf(file).catch(() => null);
    if (text === null) {
      this.participantEmailError = "This file can't be read. Choose it again, or another one.";
      return;
    }
    const found = addressesOfRows(rowsOf(text));
    const sorted = sortAddresses(found, this.participantList, { most: mostParticipants });
    this.participantList = sorted.list;
    if (sorted.left.length)
      this.participantMaxError = `You can invite at most ${String(mostParticipants)} participants. Remaining emails were skipped.`;
    this.participantEmailError = notAddresses(sorted.invalid);
    this.#form.markAsDirty();
  }

  downloadParticipantTemplate(kind: keyof typeof templates) {
    const file = new Blob([templates[kind]], { type: kind === "csv" ? "text/csv" : "text/plain" });
    download(file, `vimo-participants.${kind}`);
  }

  fill(event: EventRecord) {
    if (this.#draft.kind !== EventKind.Webinar) return;
    this.participantList = storedAddresses(event.toInviteEmaillist);
    this.presenterList = storedAddresses(event.presenterInviteList);
    this.enableQuestionandAnswer = isOn(event.enableQuestionandAnswer);
    this.enablePublicChat = isOn(event.enablePublicChat);
  }

  fields(): Partial<EventRecord> {
    if (this.#draft.kind !== EventKind.Webinar) return {};
    const participants = storedList(this.participantList);
    const presenters = storedList(this.presenterList);
    return {
      toInviteEmaillist: participants,
      presenterInviteList: presenters,
      inviteEmaillist: participants + presenters,
      enableQuestionandAnswer: this.enableQuestionandAnswer,
      enablePublicChat: this.enablePublicChat,
      lockLobby: false, // a webinar's audience needs nobody to let it in
      visibleLobby: false,
    };
  }
}

const notAddresses = (texts: string[]) => (texts.length ? `Not an email address: ${texts.join(", ")}` : "");
/**
 * A comma follows every address, the last one too: a and b become "a,b,". That lets fields join
 * both lists by mere concatenation, and an empty list adds nothing.
 */
const storedList = (list: readonly string[]) => list.map((address) => `${address},`).join("");
/**
 * The comma at the end of "a,b," leaves an empty piece, which flatMap drops by flattening an empty
 * array. Null or undefined gives an empty list.
 */
const storedAddresses = (list: string | null | undefined) =>
  (list ?? "").split(",").flatMap((address) => address.trim() || []);
