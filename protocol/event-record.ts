import * as v from "valibot";
import { flag, GroupLayout, isOn } from "./enumerations.ts";
import { escapeMarkup } from "./markup.ts";

const text = v.nullish(v.string());
const amount = v.nullish(v.union([v.number(), v.string()])); // some writers send numbers as text
const time = v.nullish(v.number()); // milliseconds since 1970
const on = v.nullish(flag);

/** Texts made when the event is saved, in the host's time zone, for readers that don't convert times. */
const eventClientInfo = v.object({
  clientDate: v.optional(v.string()),
  clientStartTime: v.optional(v.string()),
  clientEndTime: v.optional(v.string()),
  timeZone: v.optional(v.string()),
});
export interface EventClientInfo extends v.InferOutput<typeof eventClientInfo> {}

/** Who may watch the recording of a past watch party: those invited, or everyone. */
export const recordingVisibility = v.picklist(["private", "public"]);
export type RecordingVisibility = v.InferOutput<typeof recordingVisibility>;

/** An event as the platform stores it. A new one has nothing but its layout. Addresses are joined by commas. */
export const eventRecord = v.object({
  eventId: v.optional(v.number()),
  eventNumber: v.optional(v.string()),
  eventPass: text,
  /** Stands in links for a short passcode. Nobody finds it by trying, so guesses never hold it up. */
  linkPasscode: text,
  enablePassword: on,
  isCustomEventNumber: on,

  userId: v.optional(v.number()),
  hostName: text,
  hostEmail: text,

  eventName: text,
  hostMessage: text,
  eventDescription: text,
  description: text,
  wishlist: text,
  webinarDetails: text,
  invitationMessage: text,

  startTime: time,
  endTime: time,
  /** The end that the host has set, if `endTime` has moved along with people who stayed longer. */
  plannedEnd: time,
  eventDate: text,
  clientInfo: v.nullish(eventClientInfo),
  eventType: v.optional(v.object({ eventTypeId: v.number() })),
  layout: v.optional(v.enum(GroupLayout), GroupLayout.Square),

  isRapidEvent: on,
  isWatchPartyMode: on,
  isConferenceMode: on,
  isTriviaMode: on,
  isWebinarMode: on,
  isScheduleMode: on,
  isGamingMode: on,
  isStudioMode: on,
  isTournamentMode: on,

  inviteEmaillist: text,
  toInviteEmaillist: text,
  ccInviteEmaillist: text,
  bccInviteEmaillist: text,
  presenterInviteList: text,
  actorEmaillist: text,
  broadcasterEmailId: text,

  lockLobby: on,
  visibleLobby: on,
  isRecordPermission: on,
  lockStage: on,
  oneToOneChat: on,
  muteAll: on,
  disableAllVideo: on,

  enableQuestionandAnswer: on,
  enablePublicChat: on,
  enableOneToOneChat: on,
  enableShowParticipants: on,
  enableShowParticipantsVideo: on,
  enableShowParticipantsAudio: on,
  enableShowPresenterVideo: on,

  linkType: text,
  partyLink: text,
  vodLink: text,
  isMakeitLive: on,
  isMakeitPrivate: on,
  maxNoOfDevice: amount,
  isWatchPartyPublic: on,
  recordingStatus: v.nullish(recordingVisibility),

  isCampusTriviaMode: on,
  tournamentNumber: text,
  tournamentPass: text,
  maxnumofteams: amount,
  maxnumofplayersperteam: amount,

  webinarType: text,
  isPaid: on,
  isPaidEvent: on,
  is_paid: on,
  ticketPrice: amount,
  currency: text,
  ticketQuantity: amount,
  ticketsSold: amount,
  ticketAvailability: text,
  ticketLink: text,
  refundPolicy: text,
  refundDeadlineHours: amount,
  refundPercentage: amount,
  enableRegistrationForm: on,
  isOnlyInvitedAttendees: on,
  registrationOpenTime: time,
  registrationCloseTime: time,
  approvedUserList: text,
  registrationPageConfig: text,
  registrationPageSettings: text,
  emailSectionConfig: text,
  emailSettings: text,
  feedbackFormConfig: text,
  /** The window that last saved these documents. */
  designsSavedBy: text,

  attendeeAccessCode: text,
  isOwnEvent: on,
});
export interface EventRecord extends v.InferOutput<typeof eventRecord> {}

/** The fields that say what a party watches. Whoever plays it is told of another film by `filmChanged`. */
export const filmFields = ["linkType", "partyLink", "vodLink"] as const;

type Tournament = Pick<EventRecord, "isTournamentMode" | "tournamentNumber">;
/** Whether it is the event of one team of a tournament, which is entered through the tournament. */
export const isTeamEvent = (event: Tournament) => isOn(event.isTournamentMode) && !!event.tournamentNumber;
export const isTournament = (event: Tournament) => isOn(event.isTournamentMode) && !event.tournamentNumber;

/** The passcode, or its tournament's for a team; empty while it is switched off. */
export const passcodeOf = (event: EventRecord) =>
  (isTeamEvent(event) ? event.tournamentPass : isOn(event.enablePassword) && event.eventPass) || "";

/** The passcode in links: long enough that nobody finds it by trying. */
export const passcodeInLinks = (event: EventRecord) =>
  (!isTeamEvent(event) && isOn(event.enablePassword) && event.linkPasscode) || passcodeOf(event);

export const isPaidEvent = (event: EventRecord) =>
  isOn(event.isPaid) || isOn(event.isPaidEvent) || isOn(event.is_paid) || Number(event.ticketPrice) > 0;

/** A webinar with a registration page, mails and a feedback form. */
export const isPremiumWebinar = (event: EventRecord) => isOn(event.isWebinarMode) && isPaidEvent(event);

/** The end as its host planned it: the stored one moves along while people are inside. */
export const plannedEndOf = ({ plannedEnd, endTime }: Pick<EventRecord, "plannedEnd" | "endTime">) =>
  plannedEnd ?? endTime;

/** The host's message to those invited. Of its markup only line ends count. */
export const messageMarkup = ({ invitationMessage }: Pick<EventRecord, "invitationMessage">) =>
  (invitationMessage ?? "")
    .split(/<br\s*\/?>/)
    .map(escapeMarkup)
    .join("<br>");

/** The addresses of a stored list in small letters. Compare whole addresses, never parts of the text. */
export const addressesOf = (list: string | null | undefined) =>
  (list ?? "").split(",").flatMap((address) => address.trim().toLowerCase() || []);
