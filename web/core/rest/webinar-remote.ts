/*
 * Sends requests about webinars through the inherited `call` and `upload`, and hands back either
 * the whole answer or the one part of it that callers need. Answers to uploads are checked against
 * a schema here. The lists of attendees and of feedback go through `allRows`, which asks for one
 * part after another until there are no more. No method catches a rejected request, so the failure
 * reaches whoever asked.
 */
import { Service } from "@angular/core";
import * as v from "valibot";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { BodyOf } from "../../../protocol/rest/call.ts";
import {
  type AddressLists,
  eventDesignCalls,
  mediaUploads,
  uploadedMedia,
} from "../../../protocol/rest/event-design-calls.ts";
import { feedbackCalls } from "../../../protocol/rest/feedback-calls.ts";
import { attendeeCalls, registrationMailCalls, registerCalls } from "../../../protocol/rest/registration-calls.ts";
import { webinarCalls } from "../../../protocol/rest/webinar-calls.ts";
import { Remote } from "./remote.ts";

/** Calls about premium webinars: their documents, the people who register, and what these say afterwards. */
@Service()
export class WebinarRemote extends Remote {
  getRestUrl = () => `${this.appState.RestUrl}/webinar`;

  /** Logs failures that the user needn't know about. */
  handleException = (error: unknown) => console.error("Webinars:", error);

  /** Saves a webinar with its documents. What is left out stays, and so do people whom another window has added. */
  async updateWebinarEventById(
    event: Partial<EventRecord>,
    editImg = false,
    imgFile: string | null = null,
    listsBefore: AddressLists = {},
    savedBy?: { window: string; former: string | null },
  ) {
    const change = { event, editImg, imgFile, listsBefore, savedBy };
    return (await this.call(eventDesignCalls.updateWebinarEventById, change, 60_000)).event;
  }
  async getRegistrationPageData(eventNumber: string) {
    return (await this.call(eventDesignCalls.getRegistrationPageData, { eventNumber })).data;
  }
  /** Uploads a file for the page. The form has `eventId`, `blockId`, `fileType`, and then the `file`. */
  async uploadRegistrationMedia(form: FormData) {
    // The answer to an upload is checked here: one of another shape makes `parse` throw, so this
    // rejects rather than handing a malformed object to the page.
    return v.parse(uploadedMedia, await this.upload(mediaUploads.uploadRegistrationMedia, form));
  }
  /** Uploads a file for a mail. The form has `eventId`, `templateKey`, and then the `file`. */
  async uploadEmailMedia(form: FormData) {
    return v.parse(uploadedMedia, await this.upload(mediaUploads.uploadEmailMedia, form));
  }

  /**
   * What callers hold as `eventNumber` goes out under the name `eventId`, and stays a string.
   */
  verifyAccessCode = (eventNumber: string, accessCode: string) =>
    this.call(webinarCalls.verifyAccessCode, { eventId: eventNumber, accessCode });
  registerForWebinar(submission: BodyOf<typeof registerCalls.registerForWebinar>) {
    return this.call(registerCalls.registerForWebinar, submission);
  }
  getRegistrationConfirmation = (sessionId: string) =>
    this.call(registerCalls.getRegistrationConfirmation, { sessionId });

  getAttendees = (eventid: number) =>
    allRows(async (after) => {
      const { attendees, hasMore } = await this.call(attendeeCalls.getAttendees, { eventid, after });
      // `after` continues behind the last attendee of the part before. An empty part has no last
      // one, so `last` is undefined and `allRows` stops, whatever `hasMore` says.
      return { rows: attendees, last: attendees.at(-1)?.id, hasMore };
    });
  approveAttendee = (registrationId: number) => this.call(attendeeCalls.approveAttendee, { registrationId });
  /**
   * Without a reason an empty text is sent, so the field is there either way.
   */
  rejectAttendee = (registrationId: number, reason = "") =>
    this.call(attendeeCalls.rejectAttendee, { registrationId, reason });
  promoteAttendee = (registrationId: number, eventId: number) =>
    this.call(attendeeCalls.promoteAttendee, { registrationId, eventId });
  downgradeAttendee = (registrationId: number, eventId: number) =>
    this.call(attendeeCalls.downgradeAttendee, { registrationId, eventId });
  async importAttendees(eventId: number, attendees: { name: string; email: string }[]) {
    return (await this.call(attendeeCalls.importAttendees, { eventId, attendees }, 60_000)).results;
  }
  /**
   * Recipients go into `bccList` alone, as blind copies keep their addresses from one another. The
   * other two lists are sent empty.
   */
  resendInvitationForWebinar = (eventId: number, bccList: string[]) =>
    this.call(registrationMailCalls.resendInvitationForWebinar, { eventId, toList: [], ccList: [], bccList });
  sendReminderEmail = (eventId: number, type: BodyOf<typeof registrationMailCalls.sendReminderEmail>["type"]) =>
    this.call(registrationMailCalls.sendReminderEmail, { eventId, type });
  endReminders = (accessCode: string) => this.call(registrationMailCalls.endReminders, { accessCode });
  getMailState = (eventId: number) => this.call(registrationMailCalls.getMailState, { eventId });

  async getPublicEventConfig(eventId: number) {
    return (await this.call(feedbackCalls.getPublicEventConfig, { eventId })).event;
  }
  submitAttendeeFeedback(submission: BodyOf<typeof feedbackCalls.submitAttendeeFeedback>) {
    return this.call(feedbackCalls.submitAttendeeFeedback, submission);
  }
  getPeopleCounts = (eventId: number) => this.call(feedbackCalls.getPeopleCounts, { eventId });
  getFeedback = (eventId: number) =>
    allRows(async (after) => {
      // Here the place in the list is a `feedbackId`, where attendees have an `id`.
      const { data, hasMore } = await this.call(feedbackCalls.getFeedback, { eventId, after });
      return { rows: data, last: data.at(-1)?.feedbackId, hasMore };
    });
}

/** Loads a list with long texts, which comes in parts. */
async function allRows<Row>(
  load: (after: number) => Promise<{ rows: Row[]; last: number | undefined; hasMore: boolean }>,
) {
  const all: Row[] = [];
  // Starts at 0, before any id has been seen. If `load(0)` gives rows up to id 40 and `hasMore` is
  // true, `load(40)` comes next; once `hasMore` is false, `after` becomes undefined and the loop
  // ends.
  for (let after: number | undefined = 0; after !== undefined;) {
    // Parts can't be loaded side by side, as each request needs the last id of the one before. If
    // one rejects, the whole list does, and the rows gathered so far are lost.
    const { rows, last, hasMore } = await load(after);
    all.push(...rows);
    after = hasMore ? last : undefined;
  }
  return all;
}
