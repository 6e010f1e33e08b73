import { randomInt } from "node:crypto";
import * as v from "valibot";
import { GroupLayout } from "../../protocol/enumerations.ts";
import type { EventRecord } from "../../protocol/event-record.ts";
import { readableName } from "../../protocol/person-name.ts";
import { instant } from "../../protocol/texts.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Brake } from "../brakes/attempts.ts";
import { Refusal } from "../refusal.ts";
import { listedIn, type StoredEvent } from "./event-store.ts";
import { mostLetters } from "./long-texts.ts";

/**
 * Who may read a field of somebody else's event: `everybody` to whom the event is shown; people `inside`, past a locked
 * lobby's door; those `named` in it, each their own address; or only its `host`.
 */
type Reader = "everybody" | "inside" | "named" | "host";
/** Who may write it. What a page sends for the platform's fields is ignored. */
type Writer = "page" | "platform";

/** Who reads and who writes each field. A new field of events needs a row here. */
const eventFields = {
  eventId: ["everybody", "platform"],
  eventNumber: ["everybody", "page"],
  eventPass: ["everybody", "page"],
  linkPasscode: ["everybody", "platform"],
  enablePassword: ["everybody", "page"],
  isCustomEventNumber: ["everybody", "page"],

  userId: ["everybody", "platform"],
  hostName: ["everybody", "platform"],
  hostEmail: ["named", "platform"],

  eventName: ["everybody", "page"],
  hostMessage: ["everybody", "page"],
  eventDescription: ["everybody", "page"],
  description: ["everybody", "page"],
  wishlist: ["everybody", "page"],
  webinarDetails: ["everybody", "page"],
  invitationMessage: ["everybody", "page"],

  startTime: ["everybody", "page"],
  endTime: ["everybody", "page"],
  plannedEnd: ["host", "platform"],
  eventDate: ["everybody", "page"],
  clientInfo: ["everybody", "page"],
  eventType: ["everybody", "page"],
  layout: ["everybody", "page"],

  isRapidEvent: ["everybody", "page"],
  isWatchPartyMode: ["everybody", "page"],
  isConferenceMode: ["everybody", "page"],
  isTriviaMode: ["everybody", "page"],
  isWebinarMode: ["everybody", "page"],
  isScheduleMode: ["everybody", "page"],
  isGamingMode: ["everybody", "page"],
  isStudioMode: ["everybody", "page"],
  isTournamentMode: ["everybody", "page"],

  inviteEmaillist: ["host", "page"],
  toInviteEmaillist: ["host", "page"],
  ccInviteEmaillist: ["host", "page"],
  bccInviteEmaillist: ["host", "page"],
  presenterInviteList: ["named", "page"],
  actorEmaillist: ["named", "page"],
  broadcasterEmailId: ["named", "page"],

  lockLobby: ["everybody", "page"],
  visibleLobby: ["everybody", "page"],
  isRecordPermission: ["everybody", "page"],
  lockStage: ["everybody", "page"],
  oneToOneChat: ["everybody", "page"],
  muteAll: ["everybody", "page"],
  disableAllVideo: ["everybody", "page"],

  enableQuestionandAnswer: ["everybody", "page"],
  enablePublicChat: ["everybody", "page"],
  enableOneToOneChat: ["everybody", "page"],
  enableShowParticipants: ["everybody", "page"],
  enableShowParticipantsVideo: ["everybody", "page"],
  enableShowParticipantsAudio: ["everybody", "page"],
  enableShowPresenterVideo: ["everybody", "page"],

  linkType: ["everybody", "page"],
  partyLink: ["inside", "page"],
  vodLink: ["inside", "page"],
  isMakeitLive: ["everybody", "page"],
  isMakeitPrivate: ["everybody", "page"],
  maxNoOfDevice: ["everybody", "page"],
  isWatchPartyPublic: ["everybody", "platform"],
  recordingStatus: ["everybody", "platform"],

  isCampusTriviaMode: ["everybody", "page"],
  tournamentNumber: ["everybody", "platform"],
  tournamentPass: ["everybody", "platform"],
  maxnumofteams: ["everybody", "page"],
  maxnumofplayersperteam: ["everybody", "page"],

  webinarType: ["everybody", "page"],
  isPaid: ["everybody", "page"],
  isPaidEvent: ["everybody", "page"],
  is_paid: ["everybody", "page"],
  ticketPrice: ["everybody", "page"],
  currency: ["everybody", "page"],
  ticketQuantity: ["everybody", "page"],
  ticketsSold: ["host", "platform"],
  ticketAvailability: ["everybody", "page"],
  ticketLink: ["everybody", "page"],
  refundPolicy: ["everybody", "page"],
  refundDeadlineHours: ["everybody", "page"],
  refundPercentage: ["everybody", "page"],
  enableRegistrationForm: ["everybody", "page"],
  isOnlyInvitedAttendees: ["everybody", "page"],
  registrationOpenTime: ["everybody", "page"],
  registrationCloseTime: ["everybody", "page"],
  approvedUserList: ["host", "platform"],
  registrationPageConfig: ["host", "platform"],
  registrationPageSettings: ["host", "platform"],
  emailSectionConfig: ["host", "platform"],
  emailSettings: ["host", "platform"],
  feedbackFormConfig: ["host", "platform"],
  designsSavedBy: ["host", "platform"],

  attendeeAccessCode: ["everybody", "platform"],
  isOwnEvent: ["everybody", "platform"],
} satisfies Record<keyof EventRecord, [Reader, Writer]>;

/** Fields that only earlier versions knew are their host's. */
const rowOf = (name: string): [Reader, Writer] =>
  Object.hasOwn(eventFields, name) ? eventFields[name as keyof EventRecord] : ["host", "platform"];

export const readerOf = (name: string) => rowOf(name)[0];

/** Most people who are invited, as each of them gets a mail. */
const mostInvited = 2000;

/** Checks a page's fields of an event and returns what is stored, without the platform's own ones. */
export function sentFields(sent: Partial<EventRecord>, before: Partial<EventRecord> = {}) {
  const own = Object.entries(sent).filter(([name]) => rowOf(name)[1] === "page");
  for (const [field, value] of own)
    if (JSON.stringify(value ?? "").length > mostLetters(field))
      throw new Refusal(`An event can't hold a text of this length: ${field}`, 413);
  const invited = listedIn({ ...before, ...sent }).size;
  if (invited > mostInvited && invited > listedIn(before).size)
    throw new Refusal(`Invite at most ${String(mostInvited)} people`, 413);
  return Object.fromEntries(
    own.map(([name, value]) => [name, typeof value === "boolean" ? Number(value) : value]),
  ) as Partial<EventRecord>;
}

/** A whole event, ready to store: what is missing gets its default. */
export function completed(owner: UserRecord, event: Partial<EventRecord>): Omit<StoredEvent, "eventId"> {
  const { eventNumber = "", startTime, endTime, registrationOpenTime: opens, registrationCloseTime: closes } = event;
  const eventName = readableName(event.eventName ?? "");
  if (!eventName) throw new Refusal("Please enter event name.");
  if (eventName.length > 200) throw new Refusal("Use a shorter event name");
  if (!/^[A-Za-z0-9]{1,15}$/.test(eventNumber)) throw new Refusal("An event ID has up to 15 letters and digits");
  if (event.eventPass && !/^[A-Za-z0-9.]{1,15}$/.test(event.eventPass))
    throw new Refusal("A passcode has up to 15 letters, digits and full stops");
  if (event.enablePassword && !event.eventPass) throw new Refusal("Please enter passcode.");
  if (!isTime(startTime) || !isTime(endTime)) throw new Refusal("An event needs a start and an end before 2100");
  if (endTime < startTime) throw new Refusal("An event ends after it starts");
  if (![opens ?? 0, closes ?? 0].every(isTime)) throw new Refusal("Registration opens and closes on a day before 2100");
  return {
    layout: GroupLayout.Square,
    ...event,
    eventName,
    userId: owner.id,
    eventNumber,
    startTime,
    endTime,
    linkPasscode: linkPasscodeOf(event),
  };
}

/** The passcode in links: a long one beside a short one that people type, and the same as long as that one stays. */
function linkPasscodeOf({ eventPass, linkPasscode }: Partial<EventRecord>) {
  if (!eventPass || isFreshPasscode(eventPass)) return null;
  return linkPasscode?.startsWith(`${eventPass}-`) ? linkPasscode : `${eventPass}-${freshCode(10)}`;
}

const isTime = (time: unknown): time is number => Number.isInteger(time) && v.is(instant, time);

const passcodeLetters = "abcdefghijkmnpqrstuvwxyz23456789"; // none that could be mistaken for another when read out

export const freshNumber = () => String(randomInt(1e9, 1e10));
const freshCode = (length: number) =>
  Array.from({ length }, () => passcodeLetters[randomInt(passcodeLetters.length)]).join("");
const passcodeLength = 8;
/** Whether letters and digits alternate: so it is no word, and no name with a year. */
const isRandom = (code: string) => /[a-z]\d+[a-z]|\d[a-z]+\d/.test(code);
export function freshPasscode(): string {
  const code = freshCode(passcodeLength);
  return isRandom(code) ? code : freshPasscode();
}

/** Whether a passcode can't be guessed, however often people try. Those that hosts choose themselves can be. */
export const isFreshPasscode = (code: string) =>
  code.length === passcodeLength && [...code].every((letter) => passcodeLetters.includes(letter)) && isRandom(code);
/** A new id for a team, as long as an event's number may be. */
export const freshTeamId = () => freshCode(15);

export const newEvents: Brake = { person: 100, network: 1000, all: 20_000, within: 60 * 60_000 };
