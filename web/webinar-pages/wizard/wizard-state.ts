import { inject, Injectable } from "@angular/core";
import { GroupLayout } from "../../../protocol/enumerations.ts";
import type { FeedbackFormConfig } from "../../../protocol/webinar/feedback-form.ts";
import type { EmailTemplate, EmailTemplateConfig, MailKey } from "../../../protocol/webinar/mail-template.ts";
import { formFieldsOf, type RegistrationPageConfig } from "../../../protocol/webinar/registration-page.ts";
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

/** Undo outlives a look at another tab. It never crosses from one mail to another. */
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
  /** What others know of it. */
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

/** The webinar that is being made, with its documents. They are values: who changes one puts a new one here. */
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

  /** A save is running, or a change of the people. */
  loading = false;
  /** The stored webinar; null for a new one. */
  stored: StoredWebinar | null = null;
  /** This window, and another one whose documents it shows: the platform tells when a third has saved others since. */
  savedBy = { window: crypto.randomUUID(), former: null as string | null };
  /** How many people stand on the tabs about them, once that is known. */
  counts: Partial<Record<TabId, number>> = {};
  /** The start for which a host's own words on the page were written, or have been looked at. */
  toldStart: number | null = null;
  /** A block of the page that a save wants looked at. */
  blockToSee: string | null = null;
  /** What is wrong with its number, from the platform's answer. */
  idError = "";
  /** What was loaded or saved last, to tell whether anything has changed. */
  #known = this.#content;

  /** Saving changes what is there. */
  get isEditMode() {
    return this.stored !== null;
  }

  /** The picture at its top, also while it has none of its own. */
  get bannerPreview() {
    return this.banner.imgurl ?? noEventPicture;
  }

  /** Where people register. */
  get generatedLink() {
    const { id, passcode } = this.webinar;
    const address = { eventNumber: id, eventPass: passcode, enablePassword: passcode !== "", isPaid: true };
    return publicLink(getAppBaseUrl(), { layout: GroupLayout.Square, ...address });
  }

  get record() {
    return recordOf(this.webinar, this.appState.UserPreference.timeZone, this.generatedLink);
  }

  /** With its documents, as JSON texts. */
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

  /** Ends a sentence about mails that leave; empty when they leave at once. */
  get heldUntil() {
    const isHeld = this.appState.CurrentUser?.isEmailVerify === false;
    return isHeld ? " once you have verified your own address in your profile" : "";
  }

  /** Changes what the host hasn't changed, and needn't save. */
  follow(change: () => void) {
    const wasChanged = this.isChanged;
    change();
    if (!wasChanged) this.markAsKnown();
  }

  /** The platform has somebody on the stage now, or no more. Whom the host has typed and not saved stays typed. */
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
