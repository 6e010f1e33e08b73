import { hash } from "node:crypto";
import * as v from "valibot";
import { EventKind, isOn } from "../../protocol/enumerations.ts";
import { roomModeOf } from "../../protocol/event-kinds.ts";
import { addressesOf, isPaidEvent, type EventRecord } from "../../protocol/event-record.ts";
import { newPeerRecord } from "../../protocol/room/peer-record.ts";
import type { session } from "../../protocol/room/session.ts";
import { addressOf, expectPasscode } from "../events/event-rights.ts";
import { invitedTo } from "../events/event-store.ts";
import { Member, type Identity } from "./member.ts";
import type { RoomPlatform } from "./platform.ts";
import { refuse } from "./refuse.ts";
import type { Removed, Room } from "./room.ts";

export type Registration = v.InferOutput<(typeof session.requests)["REGISTER_PEER"]["payload"]>;

export interface Guest extends Identity {
  isHost: boolean;
}

/** Who stands at the door, by what the platform knows of them, and whether they may come in. */
export async function recognise(
  event: EventRecord,
  registration: Registration,
  platform: RoomPlatform,
  former: Member | undefined,
  address: string,
): Promise<Guest> {
  const { token, password, secret } = registration;
  const secretHash = hash("sha256", secret);
  const user = token ? await platform.userOfToken(token) : null;
  const accessCode = registration.accessCode ?? "";
  const attendee = accessCode ? platform.attendeeByAccessCode(registration.roomId, accessCode) : null;
  const email = addressOf(user) || (attendee?.email.toLowerCase() ?? "");
  const isHost = user !== null && user.id === event.userId;

  if (!isHost) {
    // A passcode that was changed keeps newcomers out, and nobody who is in.
    const isBack = former?.identity.secretHash === secretHash;
    if (!isBack) expectPasscode(platform.attempts, event, password, address);
    if (isPaidEvent(event) && !attendee && !addressesOf(event.presenterInviteList).includes(email))
      refuse("Access Code is required for this event.", "ACCESS_CODE_REQUIRED");
    const isInvited = invitedTo(event).has(email) || addressesOf(event.approvedUserList).includes(email);
    if (isOn(event.isOnlyInvitedAttendees) && !attendee && !isInvited)
      refuse("You are not authorized for this event", "NOT_INVITED");
  }
  return { secretHash, userId: user?.id ?? null, email, accessCode, address, isHost };
}

/** A newcomer, or who had this place before. */
export function seat(room: Room, { peerId, peerDisplayName }: Registration, { isHost, ...identity }: Guest) {
  const isSame = ({ id, email }: Removed) => id === peerId || (email !== "" && email === identity.email);
  if (room.removed.some(isSame)) refuse("You were removed from this event by the host.", "REMOVED");
  const former = room.knownPerson(peerId);
  if (former && former.identity.secretHash !== identity.secretHash)
    refuse("Someone else has this place. Please reload the page.", "PEER_ID_TAKEN");
  const member = former ?? new Member(newPeerRecord(peerId, peerDisplayName), identity);
  const wasHost = member.record.isHost;
  member.identity = identity;
  member.record.displayName = peerDisplayName;
  member.record.isHost = isHost;
  if (!former) giveInvitedRoles(member, room.event);
  else if (wasHost !== isHost && room.members.has(peerId)) room.roleChanged.call(member); // signed in or out meanwhile
  return member;
}

function giveInvitedRoles({ record, identity: { email } }: Member, event: EventRecord) {
  const isListed = (list: string | null | undefined) => email !== "" && addressesOf(list).includes(email);
  const mode = roomModeOf(event);
  record.isWebinarPresenter = mode === EventKind.Webinar && isListed(event.presenterInviteList);
  if (mode === EventKind.Studio || event.linkType === "cricket-studio") {
    record.isCricketStudioBroadcaster = isListed(event.broadcasterEmailId);
    record.isStudioActor = isListed(event.actorEmaillist);
  }
}
