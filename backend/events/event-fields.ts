import { randomInt } from "node:crypto";
import * as v from "valibot";
import { GroupLayout } from "../../protocol/enumerations.ts";
import type { EventRecord } from "../../protocol/event-record.ts";
import { readableName } from "../../protocol/person-name.ts";
import { eventDesigns } from "../../protocol/rest/event-design-calls.ts";
import { instant } from "../../protocol/texts.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Brake } from "../brakes/attempts.ts";
import { Refusal } from "../refusal.ts";
import { invitedTo, type StoredEvent } from "./event-store.ts";
import { mostLetters } from "./long-texts.ts";

/** Fields that the platform alone sets, whatever a page sends, and those that are kept apart from the event. */
const otherFields = [
  ...eventDesigns,
  "designsSavedBy",
  "eventId",
  "linkPasscode",
  "plannedEnd",
  "userId",
  "hostName",
  "hostEmail",
  "ticketsSold",
  "approvedUserList",
  "attendeeAccessCode",
  "isOwnEvent",
  "tournamentNumber",
  "tournamentPass",
  "isWatchPartyPublic",
  "recordingStatus",
] as const satisfies (keyof EventRecord)[];

/** Each of them gets a mail. */
const mostInvited = 2000;

/** What a page sent for an event, ready to store: checked, without fields that are the platform's, switches as 1 and 0. */
export function sentFields(sent: Partial<EventRecord>, before: Partial<EventRecord> = {}) {
  const own = Object.entries(sent).filter(([name]) => !otherFields.some((field) => field === name));
  for (const [field, value] of own)
    if (JSON.stringify(value ?? "").length > mostLetters(field))
      throw new Refusal(`An event can't hold a text of this length: ${field}`, 413);
  const invited = invitedTo({ ...before, ...sent }).size;
  if (invited > mostInvited && invited > invitedTo(before).size)
    throw new Refusal(`Invite at most ${String(mostInvited)} people`, 413);
  return Object.fromEntries(
    own.map(([name, value]) => [name, typeof value === "boolean" ? Number(value) : value]),
  ) as Partial<EventRecord>;
}

/** A whole event of the fields that came and those that stood before. */
export function completed(owner: UserRecord, event: Partial<EventRecord>): Omit<StoredEvent, "eventId"> {
  const { eventNumber = "", startTime, endTime, registrationOpenTime: opens, registrationCloseTime: closes } = event;
  const eventName = readableName(event.eventName ?? "");
  if (!eventName) throw new Refusal("Please enter event name.");
  if (eventName.length > 200) throw new Refusal("Use a shorter event name");
  if (!/^[A-Za-z0-9]{1,15}$/.test(eventNumber)) throw new Refusal("An event id has up to 15 letters and digits");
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

/** The same as long as the passcode stays. */
function linkPasscodeOf({ eventPass, linkPasscode }: Partial<EventRecord>) {
  if (!eventPass || isFreshPasscode(eventPass)) return null;
  return linkPasscode?.startsWith(`${eventPass}-`) ? linkPasscode : `${eventPass}-${freshCode(10)}`;
}

const isTime = (time: unknown): time is number => Number.isInteger(time) && v.is(instant, time);

const passcodeLetters = "abcdefghijkmnpqrstuvwxyz23456789"; // none that are mistaken for another when read out

export const freshNumber = () => String(randomInt(1e9, 1e10));
const freshCode = (length: number) =>
  Array.from({ length }, () => passcodeLetters[randomInt(passcodeLetters.length)]).join("");
const passcodeLength = 8;
/** Letters and digits by turns: no word, and no name with a year. */
const isRandom = (code: string) => /[a-z]\d+[a-z]|\d[a-z]+\d/.test(code);
export function freshPasscode(): string {
  const code = freshCode(passcodeLength);
  return isRandom(code) ? code : freshPasscode();
}

/** Whether nobody guesses it, however often they try. What hosts choose themselves is one of a few. */
export const isFreshPasscode = (code: string) =>
  code.length === passcodeLength && [...code].every((letter) => passcodeLetters.includes(letter)) && isRandom(code);
/** A team's id is as long as an event's number may be. */
export const freshTeamId = () => freshCode(15);

export const newEvents: Brake = { person: 100, network: 1000, all: 20_000, within: 60 * 60_000 };
