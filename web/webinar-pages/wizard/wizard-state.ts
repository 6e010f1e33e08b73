import { inject, Injectable } from "@angular/core";
import { GroupLayout } from "../../../protocol/enumerations.ts";
import type { FeedbackFormConfig } from "../../../protocol/webinar/feedback-form.ts";
import type { EmailTemplate, EmailTemplateConfig, MailKey } from "../../../protocol/webinar/mail-template.ts";
import {
  formFieldsOf,
  type RegistrationBlock,
  type RegistrationPageConfig,
} from "../../../protocol/webinar/registration-page.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { AppState } from "../../core/app-state.ts";
import { History } from "../../core/history.ts";
import { getAppBaseUrl } from "../../core/navigation/landing.ts";
import { EventMaking } from "../../core/rest/event-making.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { publicLink } from "../../events/cards/event-links.ts";
import { PendingFiles } from "../files/pending-files.ts";
import { noEventPicture, type ShownEvent } from "../page-blocks/event-blocks.ts";
import { eventTextsOf } from "./event-texts.ts";
import { recordOf, newDraft, withPresenter } from "./webinar-draft.ts";
import { WebinarBanner } from "./webinar-banner.ts";
import type { TabId } from "./wizard-tab.ts";

/** The steps for undo, kept while another tab is open. Each mail has its own. */
export class EditorSteps {
  readonly page = new History<RegistrationPageConfig>();
  readonly feedback = new History<FeedbackFormConfig>();
  readonly #mails = new Map<MailKey, History<EmailTemplate>>();

  ofMail(key: MailKey) {
    const steps = this.#mails.get(key) ?? new History<EmailTemplate>();
    this.#mails.set(key, steps);
    return steps;
  }
}

/** A webinar as the platform has it. */
interface StoredWebinar {
  /** The webinar's number, which people may know. */
  id: string;
  startTime: number;
  /** All fields that this window knows. Only what differs is saved, as another window may have changed the rest. */
  fields: Partial<EventRecord>;
}
export const storedAs = ({ eventNumber, startTime }: EventRecord, fields: Partial<EventRecord>): StoredWebinar => ({
  id: eventNumber ?? "",
  startTime: startTime ?? 0,
  fields,
});

/** The webinar that is being made, with its documents. They are values: a change puts a new one here. */
@Injectable()
export class WizardState {
  readonly appState = inject(AppState);
  readonly banner = inject(WebinarBanner);
  readonly files = new PendingFiles();
  making = new EventMaking(inject(EventRemote));

  webinar = newDraft(this.appState.CurrentUser);
  registrationData: RegistrationPageConfig | null = null;
  emailData: EmailTemplateConfig | null = null;
  feedbackData: FeedbackFormConfig | null = null;
  steps = new EditorSteps();

  /** Whether the webinar is being saved or its people changed. */
  loading = false;
  /** The stored webinar, or null for a new one. */
  stored: StoredWebinar | null = null;
  /** This window, and the one whose documents it shows. A save is refused if a third has saved others since. */
  savedBy = { window: crypto.randomUUID(), former: null as string | null };
  /** How many people the tabs about them list, once that is known. */
  counts: Partial<Record<TabId, number>> = {};
  /** The start for which the host has looked at the page, and that of blocks whose own day they have written since. */
  told: { start: number | null; blocks: Record<string, number> } = { start: null, blocks: {} };
  /** The id of a block that a save wants looked at. */
  blockToSee: string | null = null;
  /** What the platform says is wrong with the webinar's number. */
  idError = "";
  /** What was loaded or saved last, to tell whether anything has changed. */
  #known = this.#content;

  /** Whether the webinar is stored, so that saving changes it. */
  get isEditMode() {
    return this.stored !== null;
  }

  /** The picture at the top, also if the webinar has none of its own. */
  get bannerPreview() {
    return this.banner.imgurl ?? noEventPicture;
  }

  /** The link to the registration page. */
  get generatedLink() {
    const { id, passcode } = this.webinar;
    const address = { eventNumber: id, eventPass: passcode, enablePassword: passcode !== "", isPaid: true };
    return publicLink(getAppBaseUrl(), { layout: GroupLayout.Square, ...address });
  }

  get record() {
    return recordOf(this.webinar, this.appState.UserPreference.timeZone, this.generatedLink);
  }

  /** The record with its documents as JSON texts. */
  get content(): EventRecord {
    const { record, registrationData, emailData, feedbackData } = this;
    return {
      ...record,
      registrationPageConfig: JSON.stringify(registrationData),
      emailSectionConfig: JSON.stringify(emailData),
      emailSettings: JSON.stringify(emailData?.settings ?? {}),
      feedbackFormConfig: JSON.stringify(feedbackData),
    };
  }

  /** What a page's blocks show that follow the event. */
  get shownEvent(): ShownEvent {
    return { ...eventTextsOf(this.webinar, this.appState.UserPreference), banner: this.bannerPreview };
  }

  /** What the registration form asks. */
  get formSchema() {
    return this.registrationData ? formFieldsOf(this.registrationData) : [];
  }

  /** The end of a sentence about mails, such as " once you have verified…", or "" if they leave at once. */
  get heldUntil() {
    const isHeld = this.appState.CurrentUser?.isEmailVerify === false;
    return isHeld ? " once you have verified your own address in your profile" : "";
  }

  /** Notes that the host's own words on the page fit the start as it is. */
  markPageAsTold() {
    this.told = { start: this.webinar.startTime, blocks: {} };
  }

  /** Whether a block was written for another start. */
  isOutdated({ id }: RegistrationBlock) {
    const { start, blocks } = this.told;
    const { startTime } = this.webinar;
    return (blocks[id] ?? start ?? startTime) !== startTime;
  }

  /** Makes a change that isn't the host's and needn't be saved. */
  follow(change: () => void) {
    const wasChanged = this.isChanged;
    change();
    if (!wasChanged) this.markAsKnown();
  }

  /** Follows somebody's change of role on the platform. Presenters that are typed and not saved stay. */
  followPresenter(address: string, isPresenter: boolean) {
    const { stored, webinar } = this;
    const list = stored?.fields.presenterInviteList;
    if (stored && typeof list === "string")
      stored.fields.presenterInviteList = withPresenter(list, address, isPresenter);
    this.follow(() => (webinar.speakers = withPresenter(webinar.speakers, address, isPresenter)));
  }

  get isChanged() {
    return this.#known !== this.#content;
  }

  markAsKnown() {
    this.#known = this.#content;
  }

  get #content() {
    const { webinar, registrationData, emailData, feedbackData, banner } = this;
    return JSON.stringify([webinar, registrationData, emailData, feedbackData, banner.editImgFlag]);
  }
}
