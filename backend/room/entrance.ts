import { hash } from "node:crypto";
import * as v from "valibot";
import { EventKind, isOn } from "../../protocol/enumerations.ts";
import { roomModeOf } from "../../protocol/event-kinds.ts";
import { addressesOf, isPaidEvent, isTeamEvent, type EventRecord } from "../../protocol/event-record.ts";
import { isStudioParty } from "../../protocol/party-kinds.ts";
import { newPeerRecord, personalMarks } from "../../protocol/room/peer-record.ts";
import type { session } from "../../protocol/room/session.ts";
import { addressOf } from "../accounts/accounts.ts";
import { expectPasscode } from "../events/event-rights.ts";
import { invitedTo } from "../events/event-store.ts";
import { type Identity, type InvitedRoles, isOnePerson, Member } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Removed, Room } from "./room.ts";

export type Registration = v.InferOutput<(typeof session.requests)["REGISTER_PEER"]["payload"]>;

export const signedOut = "You were signed out.";

export interface Guest extends Identity {
  isHost: boolean;
  invitedAs: InvitedRoles;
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
  const asker = { userId: user?.id ?? null, address };
  const attendee = platform.attendeeByAccessCode(registration.roomId, registration.accessCode ?? "", asker);
  const ownAddress = addressOf(user);
  const email = ownAddress || (attendee?.email ?? "");
  const isListed = (list: string | null | undefined) => ownAddress !== "" && addressesOf(list).includes(ownAddress);
  const isPresenter = isListed(event.presenterInviteList) || (attendee?.isPresenter ?? false);
  const isHost = user !== null && user.id === event.userId;

  if (!isHost) {
    // A passcode that was changed keeps newcomers out, and nobody who is in.
    const isBack = former?.identity.secretHash === secretHash;
    if (!isBack && !attendee) expectPasscode(platform.attempts, event, password, asker);
    if (isPaidEvent(event) && !attendee && !isPresenter)
      refuse("Access Code is required for this event.", "ACCESS_CODE_REQUIRED");
    if (
      isOn(event.isOnlyInvitedAttendees) &&
      !isInvited(event, { email: ownAddress, accessCode: attendee?.code ?? "" })
    )
      refuse("You are not authorized for this event", "NOT_INVITED");
  }
  return {
    secretHash,
    userId: user?.id ?? null,
    email,
    ownAddress,
    accessCode: attendee?.code ?? "",
    address,
    isHost,
    invitedAs: {
      isPresenter,
      isBroadcaster: isListed(event.broadcasterEmailId),
      isActor: isListed(event.actorEmaillist),
      isPlayer: isTeamEvent(event) && isListed(event.inviteEmaillist),
    },
  };
}

/** Whom the event itself lets in: by the address that their account has proved, or by an access code. */
export const isInvited = (event: EventRecord, { email, accessCode }: Pick<Identity, "email" | "accessCode">) =>
  accessCode !== "" ||
  (email !== "" && (invitedTo(event).has(email) || addressesOf(event.approvedUserList).includes(email)));

/** A newcomer, who had this place before, or who comes on another page. */
export function seat(room: Room, { peerId, peerDisplayName }: Registration, { isHost, invitedAs, ...identity }: Guest) {
  const isSame = ({ id, ...removed }: Removed) => id === peerId || isOnePerson(removed, identity);
  if (room.removed.some(isSame)) refuse("You were removed from this event by the host.", "REMOVED");
  const former = room.knownPerson(peerId);
  const owner = former?.identity.secretHash ?? room.ownerOf(peerId);
  if (owner && owner !== identity.secretHash)
    refuse("Someone else has this place. Please reload the page.", "PEER_ID_TAKEN");
  if (former?.isSignedOut && former.identity.userId !== identity.userId) refuse(signedOut, "REMOVED");
  const member = former ?? new Member(newPeerRecord(peerId, peerDisplayName), identity);
  member.isSignedOut = false;
  member.identity = identity;
  if (!room.members.has(peerId)) takeOver(member, room);
  const wasHost = member.record.isHost;
  member.record.displayName = peerDisplayName;
  member.record.isHost = isHost;
  const isSignedOut = identity.email === ""; // nothing is known of them, and nothing forgotten
  const isInvitedAnew = !isSignedOut && giveInvitedRoles(member, room.event, invitedAs);
  if (isInvitedAnew || wasHost !== isHost) room.showEmpty(member); // signed in or out meanwhile: they come in as that
  return member;
}

/** Where a studio's stream is protected, an account watches it on so many devices at once. */
export function expectFreeDevice({ event, members }: Room, { identity: { userId }, record }: Member) {
  const most = isOn(event.isMakeitPrivate) ? Number(event.maxNoOfDevice) : 0;
  if (!most || userId === null || record.isHost) return;
  const watching = [...members.values()].filter(({ identity, socket }) => identity.userId === userId && socket).length;
  if (watching >= most)
    refuse(
      `You are watching on ${String(watching)} devices already. Leave the event on one of them first.`,
      "TOO_MANY",
    );
}

/** What hosts give and take is a person's, whatever page they come on: the last word holds. */
function takeOver(member: Member, { knownPeople }: Room) {
  const known = knownPeople
    .filter((one) => one !== member && one.hasBeenIn && isOnePerson(one.identity, member.identity))
    .sort((one, other) => one.markedAt - other.markedAt)
    .at(-1);
  if (!known || (member.hasBeenIn && known.markedAt <= member.markedAt)) return;
  Object.assign(member.record, personalMarks(known.record));
  member.invitedAs = known.invitedAs;
  member.markedAt = known.markedAt;
  member.life = "away";
}

/** Each once: what a host takes stays taken. */
function giveInvitedRoles(member: Member, event: EventRecord, invitedAs: InvitedRoles) {
  const isNew = (role: keyof InvitedRoles) => invitedAs[role] && !member.invitedAs[role];
  const mode = roomModeOf(event);
  const isStudio = mode === EventKind.Studio || isStudioParty(event);
  const given = {
    isTeamHost: isNew("isPlayer"),
    isWebinarPresenter: mode === EventKind.Webinar && isNew("isPresenter"),
    isCricketStudioBroadcaster: isStudio && isNew("isBroadcaster"),
    isStudioActor: isStudio && isNew("isActor"),
  };
  member.invitedAs = invitedAs;
  const roles = (Object.keys(given) as (keyof typeof given)[]).filter((role) => given[role]);
  for (const role of roles) member.record[role] = true;
  return roles.length > 0;
}
