import { isOn } from "../../protocol/enumerations.ts";
import { addressesOf, type EventRecord, filmFields, isPaidEvent, isTeamEvent } from "../../protocol/event-record.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { addressOf } from "../accounts/accounts.ts";
import type { Asker, Attempts } from "../brakes/attempts.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { Registrations } from "../webinar/registrations.ts";
import { isFreshPasscode } from "./event-fields.ts";
import type { EventStore, StoredEvent } from "./event-store.ts";

/** The caller's own event; a call about anybody else's is refused in the same words as one about none. */
export function ownEvent(event: StoredEvent | null, caller: UserRecord): StoredEvent {
  if (event?.userId !== caller.id) throw new Refusal("This event was deleted, or is not yours", 404);
  return event;
}

/** What someone sees of an event: its owner everything, all others no address but their own. */
export const shownTo = (user: UserRecord | null, event: StoredEvent) =>
  user?.id === event.userId ? event : withoutAddresses(event, addressOf(user));

/** In which people find themselves. */
const rolesByAddress = ["hostEmail", "presenterInviteList", "actorEmaillist", "broadcasterEmailId"] as const;
const forTheHost = [
  "inviteEmaillist",
  "toInviteEmaillist",
  "ccInviteEmaillist",
  "bccInviteEmaillist",
  "approvedUserList",
  "emailSettings",
] as const;
export const addressFields = [...rolesByAddress, ...forTheHost] as const;

export function withoutAddresses(event: EventRecord, own: string): EventRecord {
  const onlyOwn = (list: string | null | undefined) => (own && addressesOf(list).includes(own) ? own : "");
  return {
    ...event,
    ...Object.fromEntries(rolesByAddress.map((field) => [field, onlyOwn(event[field])])),
    ...Object.fromEntries(forTheHost.map((field) => [field, null])),
  };
}

/** For who isn't in the room yet: its host may keep a locked lobby. */
export const withoutFilm = (event: EventRecord): EventRecord => ({
  ...event,
  ...Object.fromEntries(filmFields.map((field) => [field, null])),
});

/** Refuses a wrong passcode. Where it can be guessed, the next guess has to wait after several of them. */
export function expectPasscode(attempts: Attempts, event: EventRecord, passcode: string | null, asker: Asker) {
  if (!isOn(event.enablePassword) || !event.eventPass) return;
  if (!passcode) throw new Refusal("This event needs its passcode", 403, { code: "WRONG_PASSCODE" });
  const { eventNumber = "", eventPass } = event;
  if (passcode === event.linkPasscode) return;
  const check = () => passcode.toLowerCase() === eventPass.toLowerCase(); // phones begin with a capital
  if (!(isFreshPasscode(eventPass) ? check() : attempts.isRight(asker, `passcode of ${eventNumber}`, check)))
    throw new Refusal("Wrong passcode", 403, { code: "WRONG_PASSCODE" });
}

interface Doors {
  events: EventStore;
  registrations: Registrations;
  runningEvents: RunningEvents;
  attempts: Attempts;
}

/**
 * Lets someone into an event by its number, and by its passcode or their own access code. Past its end only its host,
 * unless people are still in it.
 */
export function enterEvent(
  { events, registrations, runningEvents, attempts }: Doors,
  user: UserRecord | null,
  {
    eventNumber,
    eventPass,
    accessCode,
    asker,
  }: { eventNumber: string; eventPass: string; accessCode: string; asker: Asker },
) {
  const event = events.eventByNumber(eventNumber);
  if (!event) throw new Refusal("There is no such event, or it was deleted", 404);
  if (isTeamEvent(event)) throw new Refusal("This team plays in a tournament. Use the tournament's link", 403);
  if (user?.id === event.userId) return event;
  const isRegistered = registrations.attendeeOf(event, accessCode, asker) !== null;
  if (!isRegistered && accessCode && !eventPass && isPaidEvent(event))
    throw new Refusal("This access code isn't right, or no longer valid", 403, { code: "ACCESS_CODE_REQUIRED" });
  if (!isRegistered) expectPasscode(attempts, event, eventPass, asker);
  if (!isRegistered && isOn(event.isOnlyInvitedAttendees) && !events.isInvited(addressOf(user), event.eventId)) {
    if (user?.isEmailVerify === false)
      throw new Refusal("Only invited people may enter. Verify your email address in your profile first", 403);
    throw new Refusal("You are not authorized for this event", 403, { code: "NOT_INVITED" });
  }
  expectNotOver(event, runningEvents, isRegistered ? { feedbackOn: event.eventId } : {});
  return event;
}

const ended = (more = {}) => new Refusal("This event has ended", 410, { code: "ENDED", ...more });

/** Past its end an event is over, unless people are still in it. Who had a ticket is told where to say how it was. */
function expectNotOver({ eventNumber, endTime }: StoredEvent, runningEvents: RunningEvents, more: object) {
  if (endTime < Date.now() && !runningEvents.isRunning(eventNumber)) throw ended(more);
}

/** Nobody registers, or pays, for what its host has ended before its time, though who has a place may wait there. */
export function expectToCome({ eventNumber }: StoredEvent, runningEvents: RunningEvents) {
  if (runningEvents.isOver(eventNumber)) throw ended();
}
