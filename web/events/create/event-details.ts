/*
 * Keeps the descriptive part of an event between loading and saving. Typed text, the layout and
 * the link type live in the shared `EventForm`, while the on/off settings are plain properties
 * here. `fill` spreads a stored record over both, and `fields` gathers them into a record again.
 * `areComplete` refreshes the messages for the name and the watch party link and says whether
 * saving may go on. The event's kind and its stored record come from `EventDraft`, whose `load`
 * sets the record before it calls `fill`.
 */
import { inject, Injectable } from "@angular/core";
import { EventKind, GroupLayout, isOn, WebinarKind } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { isStudioParty, type LinkType, linkTypeOf } from "../../../protocol/party-kinds.ts";
import { type DraftSection, EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";
import { asLines, asMarkup } from "./message-lines.ts";
import { linkError, typeFor } from "./watch-party-link.ts";

/** What the event is about, what a watch party shows, and how its room works. */
@Injectable()
export class EventDetails implements DraftSection {
  readonly #draft = inject(EventDraft);
  readonly #form = inject(EventForm);
  readonly #controls = this.#form.controls;

  eventNameError = "";
  partyLinkTypeError = "";
  partyLinkError = "";

  campusTriviaModeValue = false;
  isMakeitLive = false;
  isMakeitPrivate = false;
  enableLockLoby = true;
  lockLobyVisible = true;
  recordPermission = false;

  /** The kind that was chosen by hand or stored with the event, while the link belongs to another. */
  #chosenType: LinkType | "" = "";

  /**
   * Sets the message as well as removing it. A name of spaces only counts as missing, so "   "
   * gives "Please enter event name."
   */
  removeEventNameError() {
    this.eventNameError = this.#controls.eventname.value?.trim() ? "" : `Please enter ${this.#draft.what} name.`;
  }

  linkTypeChange() {
    // Only this handler and `fill` write the remembered kind. `watchPartyLink` changes the control
    // alone, so the choice is still known when the link is edited again.
    this.#chosenType = this.#controls.linkType.value || "";
    this.#clearLinkErrors();
  }

  #clearLinkErrors() {
    this.partyLinkTypeError = this.partyLinkError = "";
  }

  watchPartyLink() {
    const { linkType, partyLink } = this.#controls;
    this.partyLinkError = partyLink.value ? "" : "Please enter watch party link.";
    const shown = linkType.value || "";
    // `typeFor` gets the trimmed link, the remembered kind and the one on show, and its answer
    // replaces the one on show.
    const type = typeFor(partyLink.value?.trim() ?? "", this.#chosenType, shown);
    if (type === shown) return;
    linkType.setValue(type);
    // Also drops the message set a few lines above, so "Please enter watch party link." stays only
    // while the type is unchanged.
    this.#clearLinkErrors();
  }

  toggleCampusTriviaMode() {
    this.campusTriviaModeValue = !this.campusTriviaModeValue;
    // The flag is no form control, so the form must be told that something changed.
    this.#form.markAsDirty();
  }

  setLayout(layout: GroupLayout) {
    this.#controls.layout.setValue(layout);
    // `setValue` from code leaves a control pristine, hence the explicit mark.
    this.#form.markAsDirty();
  }

  get isStudioParty() {
    const isWatchPartyMode = this.#draft.kind === EventKind.WatchParty;
    return isStudioParty({ isWatchPartyMode, linkType: this.#controls.linkType.value });
  }

  /** Whether the broadcaster's address is right, where one is needed. */
  broadcasterEmailId() {
    const isNeeded = this.#draft.kind === EventKind.Studio || this.isStudioParty;
    // The control is always required, so an empty address makes it invalid for every kind of
    // event. Its validity therefore counts only for studio events and studio parties.
    return !isNeeded || this.#controls.broadcasterEmailId.valid;
  }

  /** Whether these fields can be stored. What is wrong shows under each. */
  areComplete() {
    // Both checks run before the result is formed, so a missing name and a wrong link are reported
    // together.
    this.removeEventNameError();
    if (this.#draft.kind === EventKind.WatchParty) this.#verifyLinks();
    return !this.eventNameError && !this.partyLinkTypeError && !this.partyLinkError && this.broadcasterEmailId();
  }

  fill(event: EventRecord) {
    this.#controls.eventname.setValue(event.eventName ?? "");
    this.#controls.invitation_message.setValue(asLines(event.invitationMessage));
    this.#controls.webinarDetails.setValue(asLines(event.webinarDetails));
    this.#controls.layout.setValue(event.layout);
    // The remembered kind is set along with the control, so that later edits of the link start
    // from the stored kind. A record without a link type leaves both empty.
    this.#chosenType = event.linkType ? linkTypeOf(event) : "";
    this.#controls.linkType.setValue(this.#chosenType);
    this.#controls.partyLink.setValue(event.partyLink ?? "");
    this.#controls.broadcasterEmailId.setValue(event.broadcasterEmailId ?? "");
    this.#controls.devicelimit.setValue(event.maxNoOfDevice ?? null);
    this.campusTriviaModeValue = isOn(event.isCampusTriviaMode);
    this.isMakeitLive = isOn(event.isMakeitLive);
    this.isMakeitPrivate = isOn(event.isMakeitPrivate);
    this.enableLockLoby = isOn(event.lockLobby);
    this.lockLobyVisible = isOn(event.visibleLobby);
    this.recordPermission = isOn(event.isRecordPermission);
    // Runs after the name is set, because it reads the control.
    this.removeEventNameError();
  }

  fields(): Partial<EventRecord> {
    // The raw value includes disabled controls, which `value` would leave out.
    const form = this.#form.getRawValue();
    return {
      eventName: form.eventname?.trim() ?? "",
      invitationMessage: asMarkup(form.invitation_message),
      webinarDetails: form.webinarDetails,
      layout: form.layout,
      linkType: form.linkType ?? "",
      partyLink: form.partyLink,
      vodLink: form.partyLink,
      broadcasterEmailId: form.broadcasterEmailId,
      maxNoOfDevice: form.devicelimit,
      isCampusTriviaMode: this.campusTriviaModeValue,
      isMakeitLive: this.isMakeitLive,
      isMakeitPrivate: this.isMakeitPrivate,
      lockLobby: this.enableLockLoby,
      visibleLobby: this.lockLobyVisible,
      isRecordPermission: this.recordPermission,
      ...this.#withoutControl(),
    };
  }

  /** Fields without a control in this dialog. A stored event keeps them. */
  #withoutControl(): Partial<EventRecord> {
    // Null for a new event, which then gets the defaults below: public chat and presenter video
    // start on. A rescheduled event has a record too, so it takes these settings along.
    const stored = this.#draft.myEditEventData;
    return {
      hostMessage: stored?.hostMessage ?? null,
      wishlist: stored?.wishlist ?? null,
      eventType: stored?.eventType ?? { eventTypeId: 1 },
      lockStage: isOn(stored?.lockStage),
      oneToOneChat: isOn(stored?.oneToOneChat),
      muteAll: isOn(stored?.muteAll),
      disableAllVideo: isOn(stored?.disableAllVideo),
      webinarType: stored?.webinarType ?? WebinarKind.FreeWebinar,
      presenterInviteList: null,
      enableQuestionandAnswer: isOn(stored?.enableQuestionandAnswer),
      enablePublicChat: stored ? isOn(stored.enablePublicChat) : true,
      enableOneToOneChat: isOn(stored?.enableOneToOneChat),
      enableShowParticipants: isOn(stored?.enableShowParticipants),
      enableShowParticipantsVideo: isOn(stored?.enableShowParticipantsVideo),
      enableShowParticipantsAudio: isOn(stored?.enableShowParticipantsAudio),
      enableShowPresenterVideo: stored ? isOn(stored.enableShowPresenterVideo) : true,
    };
  }

  #verifyLinks() {
    const { linkType, partyLink } = this.#controls;
    this.partyLinkTypeError = linkType.value ? "" : "Choose a link type.";
    // A link can only be judged against a type. Without one, just the type is marked.
    this.partyLinkError = linkType.value ? linkError(linkType.value, partyLink.value?.trim() ?? "") : "";
  }
}
