import { isOn } from "../../protocol/enumerations.ts";
import { addressesOf, type EventRecord, isPaidEvent, isTeamEvent } from "../../protocol/event-record.ts";
import type { PlaceInRoom } from "../../protocol/room/session.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { provedEmailOf } from "../accounts/accounts.ts";
import type { Asker, Attempts } from "../brakes/attempts.ts";
import { Refusal } from "../refusal.ts";
import type { Right } from "../room/member.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { Registrations } from "../webinar/registrations.ts";
import { isFreshPasscode, readerOf } from "./event-fields.ts";
import { type EventStore, invitedTo, type StoredEvent } from "./event-store.ts";

/** The caller's own event. For somebody else's the refusal is the same as for one that doesn't exist. */
export function ownEvent(event: StoredEvent | null, caller: UserRecord): StoredEvent {
  if (event?.userId !== caller.id) throw new Refusal("This event was deleted, or is not yours", 404);
  return event;
}

/** The same, also for somebody in the event's room who has this right there. */
export const ledEvent = (
  event: StoredEvent | null,
  caller: UserRecord,
  right: Right,
  runningEvents: Pick<RunningEvents, "isAllowed">,
) => (event && runningEvents.isAllowed(event.eventNumber, caller.id, right) ? event : ownEvent(event, caller));

/** What somebody outside an event's room sees of it. Its owner sees everything. */
export const shownTo = (user: UserRecord | null, event: EventRecord) =>
  user && user.id === event.userId ? event : shownToOthers(event, provedEmailOf(user), false);

/** What others see of an event, which is more once they are past a locked lobby's door. */
export const shownToOthers = (event: EventRecord, provedEmail: string, isInside: boolean) =>
  Object.fromEntries(
    Object.entries(event).flatMap(([name, value]: [string, unknown]) => {
      if (readerOf(name) !== "named") return isForOthers(name, isInside) ? [[name, value]] : [];
      return addressesOf(value as string | null).includes(provedEmail) ? [[name, provedEmail]] : [];
    }),
  ) as EventRecord;

export function isForOthers(field: string, isInside: boolean) {
  const reader = readerOf(field);
  return reader === "everybody" || (reader === "inside" && isInside);
}

/** Refuses a wrong passcode. After several of them the next guess has to wait. */
export function expectPasscode(attempts: Attempts, event: EventRecord, passcode: string | null, asker: Asker) {
  if (!isOn(event.enablePassword) || !event.eventPass) return;
  if (!passcode) throw new Refusal("This event needs its passcode", 403, { code: "WRONG_PASSCODE" });
  const { eventNumber = "", eventPass } = event;
  if (passcode === event.linkPasscode) return;
  const check = () => passcode.toLowerCase() === eventPass.toLowerCase(); // phones begin with a capital
  if (!(isFreshPasscode(eventPass) ? check() : attempts.isRight(asker, `passcode of ${eventNumber}`, check)))
    throw new Refusal("Wrong passcode", 403, { code: "WRONG_PASSCODE" });
}

/** Whether the event itself lets somebody in. */
export const isInvited = (event: EventRecord, person: { provedEmail: string; accessCode: string }) =>
  person.accessCode !== "" || invitedTo(event).has(person.provedEmail);

/** Somebody who wants to enter an event. */
interface Visitor {
  user: UserRecord | null;
  passcode: string | null;
  /** An access code that holds, or empty. */
  accessCode: string;
  /** Whether a place in the event's room waits for them. */
  isBack: boolean;
  asker: Asker;
}

/** Refuses whoever may not enter an event or its room. A new passcode keeps newcomers out, and nobody who is in. */
export function expectMayEnter(
  attempts: Attempts,
  event: EventRecord,
  { user, passcode, accessCode, isBack, asker }: Visitor,
) {
  if (accessCode || (user && user.id === event.userId)) return;
  if (!isBack) expectPasscode(attempts, event, passcode, asker);
  if (!isOn(event.isOnlyInvitedAttendees) || isInvited(event, { provedEmail: provedEmailOf(user), accessCode })) return;
  if (user?.isEmailVerify === false)
    throw new Refusal("Only invited people may enter. Verify your email address in your profile first", 403);
  throw new Refusal("You are not authorized for this event", 403, { code: "NOT_INVITED" });
}

interface Doors {
  events: EventStore;
  registrations: Registrations;
  runningEvents: RunningEvents;
  attempts: Attempts;
}

interface Entry {
  eventNumber: string;
  eventPass: string;
  accessCode: string;
  place: Pick<PlaceInRoom, "peerId" | "secret"> | null;
  asker: Asker;
}

/**
 * Lets someone into an event by its number, and by its passcode, their own access code or their place in its room.
 * After its end only its host may come, unless people are still in it.
 */
export function enterEvent(
  { events, registrations, runningEvents, attempts }: Doors,
  user: UserRecord | null,
  { eventNumber, eventPass: passcode, accessCode: entered, place, asker }: Entry,
) {
  const event = events.eventByNumber(eventNumber);
  if (!event) throw new Refusal("There is no such event, or it was deleted", 404);
  if (isTeamEvent(event)) throw new Refusal("This team plays in a tournament. Use the tournament's link", 403);
  if (user?.id === event.userId) return event;
  const accessCode = registrations.attendeeOf(event, entered, asker)?.code ?? "";
  if (!accessCode && entered && !passcode && isPaidEvent(event))
    throw new Refusal("This access code isn't right, or no longer valid", 403, { code: "ACCESS_CODE_REQUIRED" });
  const isBack = place !== null && runningEvents.isBack({ eventId: event.eventNumber, ...place }, user);
  expectMayEnter(attempts, event, { user, passcode, accessCode, isBack, asker });
  expectNotOver(event, runningEvents, accessCode ? { feedbackOn: event.eventId } : {});
  return event;
}

const ended = (more = {}) => new Refusal("This event has ended", 410, { code: "ENDED", ...more });

/** Refuses an event past its end, unless people are in it. Whoever had a ticket is told where to give feedback. */
function expectNotOver({ eventNumber, endTime }: StoredEvent, runningEvents: RunningEvents, more: object) {
  if (endTime < Date.now() && !runningEvents.isRunning(eventNumber)) throw ended(more);
}

/** Refuses whoever registers, pays or asks for a place once the host has ended the event. */
export function expectToCome({ eventNumber }: StoredEvent, runningEvents: RunningEvents) {
  if (runningEvents.isOver(eventNumber)) throw ended();
}
