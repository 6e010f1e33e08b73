/*
 * Translates between the stored event record and the flat draft that the wizard edits. A new draft
 * supplies the defaults, and draftOf falls back on several of them where a record has gaps. On the
 * way back, recordOf adds the fixed settings of a paid webinar and limits the registration times.
 * What the host can edit has to pass through both directions, or it is lost when the webinar is
 * opened again. Address lists stay comma-joined texts, and are split only where single entries are
 * needed.
 */
import { GroupLayout, isOn, WebinarKind } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { UserRecord } from "../../../protocol/user-record.ts";
import { clock } from "../../core/dates/clock.ts";
import { dayOf } from "../../core/dates/days.ts";
import { clientInfoOf } from "../../events/create/event-times.ts";
import { asLines, asMarkup } from "../../events/create/message-lines.ts";
import { newSchedule, registrationTimes, type Schedule } from "./schedule.ts";

/**
 * One list serves as the type and as the check at run time: draftOf looks a stored state up here
 * and takes "open" for one it doesn't find.
 */
export const availabilities = ["open", "closed", "sold_out", "cancelled"] as const;
export type TicketAvailability = (typeof availabilities)[number];

/** The webinar that is being made. Lists of addresses are texts joined by commas. */
export interface WebinarDraft extends Schedule {
  /** Null until it is stored. */
  eventId: number | null;
  /** The webinar's number in links. */
  id: string;
  /** Empty if none is asked for. */
  passcode: string;
  name: string;
  /**
   * Stored twice, as hostMessage and as eventDescription, but read back from hostMessage alone.
   */
  description: string;
  hostName: string;
  hostEmail: string;
  /**
   * Null stands for an empty field. It is stored as 0, and a stored 0 comes back as null.
   */
  ticketPrice: number | null;
  ticketCount: number | null;
  /**
   * Comes from the record and is not written back by recordOf.
   */
  ticketSold: number;
  currency: string;
  ticketAvailability: TicketAvailability;
  /** Kept as stored, as no control changes it. */
  refund: Pick<EventRecord, "refundPolicy" | "refundDeadlineHours" | "refundPercentage">;
  /** Addresses of up to three presenters. */
  speakers: string;
  attendeeEmails: string;
  ccEmails: string;
  bccEmails: string;
  /**
   * Plain lines here. The record holds markup, so recordOf and draftOf convert it with asMarkup
   * and asLines.
   */
  invitationMessage: string;
  enableQuestionandAnswer: boolean;
  enablePublicChat: boolean;
  /** Whether people can register themselves. Otherwise only those who are invited come. */
  enableRegistrationForm: boolean;
  isOnlyInvitedAttendees: boolean;
}

const signs = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
/**
 * Each random number picks a sign by its remainder after division by the 36 signs: 37 leaves 1 and
 * gives "1", 46 leaves 10 and gives "A".
 */
const randomSigns = (count: number) =>
  Array.from(crypto.getRandomValues(new Uint32Array(count)), (number) => signs[number % signs.length]).join("");

export const newEventNumber = () => `PW${randomSigns(6)}`;
export const newPasscode = () => randomSigns(6);

/** "mAYA" → "Maya", while "McKenzie" and "von Hohenstein" stay as their owners write them. */
export const capitalizeFirstLetter = (text = "") =>
  /\p{Lu}\p{Ll}/u.test(text) ? text : text.charAt(0).toUpperCase() + text.slice(1).toLowerCase();

/**
 * Without a user or a first name the capitalized text is empty, and "My" takes its place.
 */
export const defaultName = (user: UserRecord | null) =>
  `${capitalizeFirstLetter(user?.firstName) || "My"} Paid Webinar`;

/**
 * The trim removes the space that a missing first or last name leaves. With neither, the result is
 * empty and newDraft uses "Host Name".
 */
const hostNameOf = (user: UserRecord | null) =>
  `${capitalizeFirstLetter(user?.firstName)} ${capitalizeFirstLetter(user?.lastName)}`.trim();

export const newDraft = (user: UserRecord | null, now = clock.now()): WebinarDraft => ({
  ...newSchedule(now),
  eventId: null,
  id: newEventNumber(),
  passcode: newPasscode(),
  name: defaultName(user),
  description: "",
  hostName: hostNameOf(user) || "Host Name",
  hostEmail: user?.email ?? "",
  ticketPrice: null,
  ticketCount: null,
  ticketSold: 0,
  currency: "USD",
  ticketAvailability: "open",
  refund: { refundPolicy: "no_refund" },
  speakers: "",
  attendeeEmails: "",
  ccEmails: "",
  bccEmails: "",
  invitationMessage: "",
  enableQuestionandAnswer: true,
  enablePublicChat: true,
  enableRegistrationForm: true,
  isOnlyInvitedAttendees: false,
});

/**
 * Number texts become numbers, so "25" gives 25. Null, an empty text, 0 and what is no number all
 * give null.
 */
const numberOf = (value: number | string | null | undefined) => (Number(value) ? Number(value) : null);

export const invitationsOf = (event: Partial<EventRecord>) => ({
  speakers: event.presenterInviteList ?? "",
  attendeeEmails: event.toInviteEmaillist ?? "",
  ccEmails: event.ccInviteEmaillist ?? "",
  bccEmails: event.bccInviteEmaillist ?? "",
});

/** A stored webinar, to be changed. */
export function draftOf(event: EventRecord, user: UserRecord | null): WebinarDraft {
  // Only a source of fallbacks. Its random number and passcode are not used: a record without them
  // gets empty texts, not invented ones.
  const usual = newDraft(user);
  const startTime = event.startTime ?? usual.startTime;
  // The record has no field for isCloseChosen, so it is derived: a close that differs from the
  // start was chosen, and one that is missing or equal follows the start.
  const registrationCloseTime = event.registrationCloseTime ?? startTime;
  return {
    eventId: event.eventId ?? null,
    id: event.eventNumber ?? "",
    passcode: event.eventPass ?? "",
    name: event.eventName ?? "",
    description: event.hostMessage ?? "",
    hostName: event.hostName || usual.hostName,
    hostEmail: event.hostEmail || usual.hostEmail,
    startTime,
    endTime: event.endTime ?? usual.endTime,
    registrationOpenTime: event.registrationOpenTime ?? usual.registrationOpenTime,
    registrationCloseTime,
    isCloseChosen: registrationCloseTime !== startTime,
    ticketPrice: numberOf(event.ticketPrice),
    ticketCount: numberOf(event.ticketQuantity),
    ticketSold: numberOf(event.ticketsSold) ?? 0,
    currency: event.currency || usual.currency,
    ticketAvailability: availabilities.find((state) => state === event.ticketAvailability) ?? "open",
    refund: {
      refundPolicy: event.refundPolicy || "no_refund",
      refundDeadlineHours: event.refundDeadlineHours,
      refundPercentage: event.refundPercentage,
    },
    ...invitationsOf(event),
    invitationMessage: asLines(event.invitationMessage),
    enableQuestionandAnswer: isOn(event.enableQuestionandAnswer ?? true),
    enablePublicChat: isOn(event.enablePublicChat ?? true),
    enableRegistrationForm: isOn(event.enableRegistrationForm ?? true),
    isOnlyInvitedAttendees: isOn(event.isOnlyInvitedAttendees),
  };
}

/** The webinar as it is stored, without its documents. */
export function recordOf(webinar: WebinarDraft, timeZone: string, ticketLink: string): EventRecord {
  const { startTime, endTime, attendeeEmails, ccEmails, speakers, bccEmails } = webinar;
  // A webinar that isn't stored yet gets no eventId key at all, since spreading false adds
  // nothing. The times of registration come from registrationTimes, so a close after the end is
  // stored as the end while the draft keeps the host's choice.
  return {
    ...(webinar.eventId !== null && { eventId: webinar.eventId }),
    layout: GroupLayout.Square,
    isWebinarMode: true,
    isPaid: true,
    webinarType: WebinarKind.PaidWebinar,
    eventType: { eventTypeId: 1 },
    eventName: webinar.name.trim(),
    hostName: webinar.hostName,
    hostMessage: webinar.description,
    eventDescription: webinar.description,
    invitationMessage: asMarkup(webinar.invitationMessage),
    startTime,
    endTime,
    eventDate: String(dayOf(startTime, timeZone)),
    clientInfo: { ...clientInfoOf({ startTime, endTime }, timeZone), timeZone },
    eventNumber: webinar.id,
    isCustomEventNumber: true,
    eventPass: webinar.passcode,
    enablePassword: webinar.passcode !== "",
    ticketPrice: webinar.ticketPrice ?? 0,
    currency: webinar.currency,
    ticketQuantity: webinar.ticketCount || 100, // an empty field doesn't mean 0 tickets
    ticketAvailability: webinar.ticketAvailability,
    ticketLink,
    ...webinar.refund,
    ...registrationTimes(webinar),
    presenterInviteList: speakers,
    toInviteEmaillist: attendeeEmails,
    ccInviteEmaillist: ccEmails,
    bccInviteEmaillist: bccEmails,
    inviteEmaillist: [attendeeEmails, ccEmails, speakers, bccEmails].filter((list) => list.trim()).join(","),
    enableRegistrationForm: webinar.enableRegistrationForm,
    isOnlyInvitedAttendees: webinar.isOnlyInvitedAttendees,
    enablePublicChat: webinar.enablePublicChat,
    enableQuestionandAnswer: webinar.enableQuestionandAnswer,
    enableShowPresenterVideo: true,
    lockLobby: false, // nobody admits an audience
    visibleLobby: false,
  };
}

/** Everybody who is invited to watch, each once, from all lists. */
export const invitedOf = ({ attendeeEmails, ccEmails, bccEmails }: WebinarDraft) => [
  ...new Set([attendeeEmails, ccEmails, bccEmails].flatMap(entriesOf)),
];
/**
 * Keeps the order of the text and, unlike invitedOf, also repeated entries.
 */
export const presentersOf = ({ speakers }: Pick<WebinarDraft, "speakers">) => entriesOf(speakers);

/** The list with this address, or without it. */
export const withPresenter = (list: string, address: string, isPresenter: boolean) =>
  [...entriesOf(list).filter((one) => one.toLowerCase() !== address), ...(isPresenter ? [address] : [])].join(",");

/**
 * Trims the entries and drops empty ones, as flatMap adds nothing for an empty array: "ada, ,bo"
 * gives "ada" and "bo", and an empty text gives no entries. Case is kept. As withPresenter lowers
 * only the list's side when it compares, the address it gets has to be in lower case already.
 */
const entriesOf = (list: string) => list.split(",").flatMap((address) => address.trim() || []);
