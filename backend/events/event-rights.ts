import { isOn } from "../../protocol/enumerations.ts";
import { addressesOf, type EventRecord } from "../../protocol/event-record.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/platform.ts";
import type { EventStore, StoredEvent } from "./event-store.ts";

/** The caller's own event; a call about anybody else's is refused in the same words as one about none. */
export function ownEvent(event: StoredEvent | null, caller: UserRecord): StoredEvent {
  if (event?.userId !== caller.id) throw new Refusal("This event is not one of yours", 404);
  return event;
}

/** The address counts only when the user has proved to own it. */
export const addressOf = (user: UserRecord | null) => (user?.isEmailVerify ? user.email.toLowerCase() : "");

/** What someone sees of an event: its owner everything, all others no address but their own. */
export const shownTo = (user: UserRecord | null, event: StoredEvent) =>
  user?.id === event.userId ? event : withoutAddresses(event, addressOf(user));

export function withoutAddresses(event: EventRecord, own: string): EventRecord {
  const onlyOwn = (list: string | null | undefined) => (own && addressesOf(list).includes(own) ? own : "");
  return {
    ...event,
    inviteEmaillist: null,
    toInviteEmaillist: null,
    ccInviteEmaillist: null,
    bccInviteEmaillist: null,
    approvedUserList: null,
    emailSettings: null,
    presenterInviteList: onlyOwn(event.presenterInviteList),
    actorEmaillist: onlyOwn(event.actorEmaillist),
    broadcasterEmailId: onlyOwn(event.broadcasterEmailId),
  };
}

export const isWrongPasscode = ({ enablePassword, eventPass }: EventRecord, passcode: string | null) =>
  isOn(enablePassword) && Boolean(eventPass) && passcode !== eventPass;

/** Lets someone into an event by its number and passcode. Past its end only its host, unless people are still in it. */
export function enterEvent(
  store: EventStore,
  running: RunningEvents,
  user: UserRecord | null,
  eventNumber: string,
  eventPass: string,
) {
  const event = store.eventByNumber(eventNumber);
  if (!event) throw new Refusal("There is no such event, or it was deleted", 404);
  if (user?.id === event.userId) return event;
  if (isWrongPasscode(event, eventPass))
    throw new Refusal(eventPass ? "Wrong passcode" : "This event needs its passcode", 403);
  if (isOn(event.isOnlyInvitedAttendees) && !store.isInvited(addressOf(user), event.eventId))
    throw new Refusal("You are not authorized for this event", 403);
  if (event.endTime < Date.now() && !running.isRunning(event.eventNumber))
    throw new Refusal("This event has ended", 410);
  return event;
}
