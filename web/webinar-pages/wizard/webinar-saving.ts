import { HttpErrorResponse } from "@angular/common/http";
import { inject } from "@angular/core";
import * as v from "valibot";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { addressLists, eventDesigns } from "../../../protocol/rest/event-design-calls.ts";
import { defaultFeedbackForm } from "../../../protocol/webinar/feedback-form.ts";
import { defaultMails } from "../../../protocol/webinar/mail-template.ts";
import { changedFields } from "../../core/changed-fields.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { codeOf, isPassing, reasonOf, refusalOf, unreachable } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import type { RefusedFile } from "../files/pending-files.ts";
import { defaultPage, inStep, noEventPicture } from "../page-blocks/event-blocks.ts";
import { draftOf, invitationsOf } from "./webinar-draft.ts";
import { storedAs, type WizardState } from "./wizard-state.ts";

const changedElsewhere = "CHANGED_ELSEWHERE";

/** Stores the webinar with all that belongs to it. If something fails the wizard stays as it is. */
export class WebinarSaving {
  readonly #state: WizardState;
  readonly #eventRemote = inject(EventRemote);
  readonly #webinarRemote = inject(WebinarRemote);

  constructor(state: WizardState) {
    this.#state = state;
  }

  /** Resolves with the files that could not be stored, which the next save tries again. */
  async save() {
    const state = this.#state;
    state.idError = "";
    this.#completeDocuments();
    state.webinar.eventId ??= await this.#create(state.record);
    const { eventId } = state.webinar;
    const refused: RefusedFile[] = [];
    const banner = await this.#storeBanner(eventId, refused);
    const record: EventRecord = { ...state.record, ...(await this.#documentsOf(eventId, banner, refused)) };
    const before = state.stored?.fields ?? {};
    const changes = this.#changesTo(record);
    const isBannerRemoved = state.banner.editImgFlag && !state.banner.imgurl;
    const event = await this.#expectNumber(
      this.#webinarRemote.updateWebinarEventById(
        { ...changes, eventId },
        isBannerRemoved,
        null,
        listsIn(before),
        state.savedBy,
      ),
    ).catch(async (error: unknown) => {
      if (!isPassing(error)) this.#know(before);
      const { code, savedBy } = refusalOf(error);
      if (code === changedElsewhere && (await this.#followOthers(eventId, changes)))
        state.savedBy.former = String(savedBy); // the host has read it, and may save again
      throw error;
    });
    state.stored = storedAs(event, { ...record, ...listsIn(event) });
    if (eventDesigns.some((name) => name in changes)) state.savedBy = { ...state.savedBy, former: null };
    Object.assign(state.webinar, invitationsOf(event)); // another window may have added people
    state.markPageAsTold();
    state.webinar.ticketCount = Number(event.ticketQuantity) || null; // an empty field has become a number
    if (!state.banner.Image1File) state.banner.editImgFlag = false;
    if (!refused.length) state.markAsKnown();
    this.#eventRemote.dialogClosed();
    return refused;
  }

  /** Adds page, mails and form if the host has only opened the first tab. */
  #completeDocuments() {
    const state = this.#state;
    const page = state.registrationData ?? defaultPage(state.shownEvent);
    state.registrationData = inStep(page, state.shownEvent);
    state.emailData ??= defaultMails();
    if (!state.isEditMode) state.feedbackData ??= defaultFeedbackForm();
  }

  async #create(record: EventRecord) {
    const { making } = this.#state;
    const { eventId } = (await making.made()) ?? (await this.#expectNumber(making.store(record)));
    if (!eventId) throw new Error("The webinar has no id");
    return eventId;
  }

  /** Shows at its field that another event has the number. */
  async #expectNumber<T>(call: Promise<T>) {
    try {
      return await call;
    } catch (error) {
      const isNumber = codeOf(error) !== changedElsewhere;
      if (isNumber && error instanceof HttpErrorResponse && error.status === 409)
        this.#state.idError = reasonOf(error, "");
      throw error;
    }
  }

  /** Takes over what another window has saved and this one hasn't changed, such as the hour on the page. */
  async #followOthers(eventId: number, changes: Partial<EventRecord>) {
    const state = this.#state;
    const event = await this.#eventRemote.getMyEventsById(eventId).catch(() => null);
    if (!event) return false;
    const { name, description, startTime, endTime, ...others } = draftOf(event, state.appState.CurrentUser);
    const { registrationOpenTime, registrationCloseTime, isCloseChosen } = others;
    const isLeft = (...fields: (keyof EventRecord)[]) => fields.every((field) => !(field in changes));
    Object.assign(
      state.webinar,
      isLeft("eventName") && { name },
      isLeft("hostMessage") && { description },
      isLeft("startTime", "endTime") && { startTime, endTime },
      isLeft("registrationOpenTime", "registrationCloseTime") && {
        registrationOpenTime,
        registrationCloseTime,
        isCloseChosen,
      },
    );
    const known = Object.entries(state.record).filter(([field]) => !(field in changes));
    this.#know({ ...state.stored?.fields, ...Object.fromEntries(known) });
    return true;
  }

  /** What differs from the platform's record. It counts as unknown until the platform has answered. */
  #changesTo(record: EventRecord) {
    const changes = changedFields(record, this.#state.stored?.fields ?? {});
    this.#know(Object.fromEntries(Object.entries(record).filter(([name]) => !(name in changes))));
    return changes;
  }

  #know(fields: Partial<EventRecord>) {
    const { stored } = this.#state;
    if (stored) stored.fields = fields;
  }

  /** Resolves with the banner's address in documents, that of the former one if the new one was refused. */
  async #storeBanner(eventId: number, refused: RefusedFile[]) {
    const { banner } = this.#state;
    try {
      await banner.store(eventId);
    } catch (error) {
      if (isPassing(error)) throw error;
      refused.push({ name: banner.Image1File?.name ?? "Banner", reason: reasonOf(error, "It could not be stored") });
    }
    return banner.storedAddress(eventId);
  }

  /** The documents as JSON texts in which every file has its lasting address. */
  async #documentsOf(eventId: number, banner: string | null, refused: RefusedFile[]) {
    const { files, registrationData, emailData, feedbackData, shownEvent } = this.#state;
    const textOf = async (document: object | null, upload: (file: File, address: string) => Promise<string>) => {
      const stored = await files.stored(JSON.stringify(document), upload);
      refused.push(...stored.refused);
      return stored.text;
    };
    const page = registrationData && inStep(registrationData, { ...shownEvent, banner: banner ?? noEventPicture });
    return {
      registrationPageConfig: await textOf(page, async (file, address) => {
        const block = page?.blocks.find((candidate) => JSON.stringify(candidate).includes(address));
        const form = formOf(file, {
          eventId: String(eventId),
          blockId: block?.id ?? "page_background",
          fileType: file.type.startsWith("video/") ? "video" : "image",
        });
        return (await this.#webinarRemote.uploadRegistrationMedia(form)).fileUrl;
      }),
      emailSectionConfig: await textOf(emailData, async (file) => {
        const form = formOf(file, { eventId: String(eventId), templateKey: emailData?.templateKey ?? "default" });
        return (await this.#webinarRemote.uploadEmailMedia(form)).fileUrl;
      }),
      emailSettings: JSON.stringify(emailData?.settings ?? {}),
      ...(feedbackData && { feedbackFormConfig: JSON.stringify(feedbackData) }),
    };
  }
}

/** The lists of invited people, as far as they are known. */
const listsIn = (event: Partial<EventRecord>) => v.parse(addressLists, event);

/** A form with the file last, as the platform needs the other fields to read it. */
function formOf(file: File, texts: Record<string, string>) {
  const form = new FormData();
  for (const [name, text] of Object.entries(texts)) form.append(name, text);
  form.append("file", file);
  return form;
}

/** What to tell if a webinar could not be saved. */
export const savingFailure = (error: unknown) => `The webinar could not be saved. ${reasonOf(error, unreachable)}`;
