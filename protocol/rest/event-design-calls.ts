import * as v from "valibot";
import { eventRecord } from "../event-record.ts";
import { longestDocument } from "../webinar/kept-fields.ts";
import { anyId, eventNumber, shortText } from "../texts.ts";
import { anyone, signedIn } from "./call.ts";
import { changedEvent } from "./event-calls.ts";

/** The documents of a webinar, as JSON texts. Only the host gets them, and only one by one. */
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
/** The people whom a webinar invites. */
export const addressLists = v.object({
  presenterInviteList: addresses,
  toInviteEmaillist: addresses,
  ccInviteEmaillist: addresses,
  bccInviteEmaillist: addresses,
  inviteEmaillist: addresses,
});
export interface AddressLists extends v.InferOutput<typeof addressLists> {}

/** What anybody may know of a webinar: all that they see when they register. */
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
  /** Saves a webinar with its documents. Those that are left out stay as they are. */
  updateWebinarEventById: signedIn(
    "POST /event/updateWebinarEventById",
    {
      event: changedEvent,
      editImg: v.nullish(v.boolean()),
      imgFile: v.nullish(shortText(1000)),
      /** The lists before they were changed here, so that another window's changes since then hold, too. */
      listsBefore: v.optional(addressLists, {}),
      /**
       * This window, and the one whose documents it has read. Refused as "CHANGED_ELSEWHERE" if another has saved
       * since.
       */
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
  /** The file's address on the platform, as documents hold it. */
  fileUrl: v.string(),
  /** The file's name. */
  filePath: v.string(),
});

export const mediaLimits = { fileMegabytes: 10, webinarMegabytes: 200 };

/** Where the files of webinars are, each under its name. */
export const webinarMediaPath = "/webinar/media/";
/** The same for old pages that kept only a file's name. */
export const webinarBannerPath = "/webinar/getPaidContentBanner/";
