import * as v from "valibot";
import { eventRecord } from "../event-record.ts";
import { longestDocument } from "../webinar/kept-fields.ts";
import { anyId, eventNumber, shortText } from "../texts.ts";
import { anyone, signedIn } from "./call.ts";
import { changedEvent } from "./event-calls.ts";

/** The documents of a webinar, as JSON texts. They travel with its record only to the host, and only one by one. */
export const eventDesigns = [
  "registrationPageConfig",
  "registrationPageSettings",
  "emailSectionConfig",
  "emailSettings",
  "feedbackFormConfig",
] as const;
export type EventDesign = (typeof eventDesigns)[number];

const { entries } = eventRecord;

const addresses = v.nullish(shortText(100_000));
/** Whom a webinar invites. Its host may add people in several windows. */
export const addressLists = v.object({
  presenterInviteList: addresses,
  toInviteEmaillist: addresses,
  ccInviteEmaillist: addresses,
  bccInviteEmaillist: addresses,
  inviteEmaillist: addresses,
});
export interface AddressLists extends v.InferOutput<typeof addressLists> {}

/** What anybody may know of a webinar: that for which people register. */
const registrationPageData = v.object({
  eventId: v.number(),
  eventName: entries.eventName,
  hostName: entries.hostName,
  hostMessage: entries.hostMessage,
  eventDescription: entries.eventDescription,
  startTime: entries.startTime,
  endTime: entries.endTime,
  clientInfo: entries.clientInfo,
  ticketPrice: entries.ticketPrice,
  currency: entries.currency,
  ticketAvailability: entries.ticketAvailability,
  ticketQuantity: entries.ticketQuantity,
  ticketsSold: entries.ticketsSold,
  enableRegistrationForm: entries.enableRegistrationForm,
  registrationOpenTime: entries.registrationOpenTime,
  registrationCloseTime: entries.registrationCloseTime,
  registrationPageConfig: entries.registrationPageConfig,
});
export interface RegistrationPageData extends v.InferOutput<typeof registrationPageData> {}

export const eventDesignCalls = {
  /** Saves a webinar with its documents. Those that don't come along stay as they are. */
  updateWebinarEventById: signedIn(
    "POST /event/updateWebinarEventById",
    {
      event: changedEvent,
      editImg: v.nullish(v.boolean()),
      imgFile: v.nullish(shortText(1000)),
      /** How lists were that have changed here. What another window has changed of them since, holds too. */
      listsBefore: v.optional(addressLists, {}),
      /** This window, and the one whose documents it has read. Refused as "CHANGED_ELSEWHERE" after a save of a third. */
      savedBy: v.optional(v.object({ window: anyId, former: v.nullable(anyId) })),
    },
    { event: eventRecord },
    { mostBytes: 8 * longestDocument }, // three of them, with letters of several bytes
  ),
  getRegistrationPageData: anyone(
    "POST /event/getRegistrationPageData",
    { eventNumber },
    { data: registrationPageData },
    { forAll: true },
  ),
};

/** Forms with these texts, and after them the `file`: a picture, or an MP4 film for the page. */
export const mediaUploads = {
  /** `eventId`, `blockId` and `fileType`, "image" or "video". */
  uploadRegistrationMedia: "/event/uploadRegistrationMedia",
  /** `eventId` and `templateKey`. */
  uploadEmailMedia: "/event/uploadEmailMedia",
};
export const uploadedMedia = v.object({
  /** The file's address, without that of the platform: documents hold it. */
  fileUrl: v.string(),
  /** The file's name alone. */
  filePath: v.string(),
});
export interface UploadedMedia extends v.InferOutput<typeof uploadedMedia> {}

export const mediaLimits = { fileMegabytes: 10, webinarMegabytes: 200 };

/** GET, followed by a file's name. */
export const webinarMediaPath = "/webinar/media/";
/** The same, where somebody kept a file's name alone. */
export const webinarBannerPath = "/webinar/getPaidContentBanner/";
