import { hash } from "node:crypto";
import * as v from "valibot";
import { EventKind, isOn, RecordAccessRole } from "../../protocol/enumerations.ts";
import { roomModeOf } from "../../protocol/event-kinds.ts";
import { addressesOf, isPaidEvent, isTeamEvent, type EventRecord } from "../../protocol/event-record.ts";
import { isStudioParty } from "../../protocol/party-kinds.ts";
import { newPeerRecord, personalMarks } from "../../protocol/room/peer-record.ts";
import { leads } from "../../protocol/room/rules.ts";
import type { PlaceInRoom, session } from "../../protocol/room/session.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { provedEmailOf } from "../accounts/accounts.ts";
import { expectMayEnter } from "../events/event-rights.ts";
import type { Attendee } from "../webinar/registrations.ts";
import { type Identity, type InvitedRoles, type Mark, Member, newPersonKey } from "./member.ts";
import { putOutTexts } from "./put-out.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";

export type JoiningPage = v.InferOutput<(typeof session.requests)["REGISTER_PEER"]["payload"]>;

export interface Recognised extends Identity {
  isHost: boolean;
  invitedAs: InvitedRoles;
}

/** Who somebody at the door is, by what the platform knows of them, and whether they may come in. */
export async function recognise(
  event: EventRecord,
  page: JoiningPage,
  platform: RoomPlatform,
  isBack: (user: UserRecord | null) => boolean,
  network: string,
): Promise<Recognised> {
  const { token, password: passcode, secret } = page;
  const user = token ? await platform.userOfToken(token) : null;
  if (token && !user) refuse(putOutTexts.SIGNED_OUT, "REMOVED"); // taken for a guest, a host would wait for themselves
  const asker = { userId: user?.id ?? null, network };
  const attendee = platform.attendeeByAccessCode(page.roomId, page.accessCode ?? "", asker);
  const accessCode = attendee?.code ?? "";
  expectMayEnter(platform.attempts, event, { user, passcode, accessCode, isBack: isBack(user), asker });
  const provedEmail = provedEmailOf(user);
  const email = provedEmail || (attendee?.email ?? "");
  const isHost = user !== null && user.id === event.userId;
  const invitedAs = invitedRolesOf(event, { isHost, provedEmail }, attendee);
  if (isPaidEvent(event) && !isHost && !attendee && !invitedAs.isPresenter)
    refuse("Access Code is required for this event.", "ACCESS_CODE_REQUIRED");
  return {
    secretHash: hash("sha256", secret),
    userId: user?.id ?? null,
    email,
    provedEmail,
    accessCode,
    network,
    isHost,
    invitedAs,
  };
}

/**
 * The roles that an event gives to somebody, by the address that their account has proved or by their registration. Its
 * host has the roles that they give themselves, proved or not.
 */
export function invitedRolesOf(
  event: EventRecord,
  { isHost, provedEmail }: { isHost: boolean; provedEmail: string },
  attendee: Attendee | null,
): InvitedRoles {
  const email = provedEmail || (isHost ? (event.hostEmail ?? "").toLowerCase() : "");
  const isListed = (list: string | null | undefined) => email !== "" && addressesOf(list).includes(email);
  return {
    isPresenter: isListed(event.presenterInviteList) || (attendee?.isPresenter ?? false),
    isBroadcaster: isListed(event.broadcasterEmailId),
    isActor: isListed(event.actorEmaillist),
    isPlayer: isTeamEvent(event) && isListed(event.inviteEmaillist),
  };
}

/**
 * Whether the secret of a place still opens it, whatever the passcode is by now. Whoever came by an access code needs
 * one that holds.
 */
export function mayComeBack(room: Room, { peerId, secret }: PlaceInRoom, user: UserRecord | null) {
  const former = room.knownPerson(peerId);
  if (former?.identity.secretHash !== hash("sha256", secret) || former.identity.accessCode) return false;
  const isSignedOut = former.isSignedOut && former.identity.userId !== (user?.id ?? null);
  return !isSignedOut && !room.removed.has(peerId, former.identity);
}

/** The member for a page that comes in: a new one, whoever had this place, or the same person on another page. */
export function memberFor(
  room: Room,
  { peerId, peerDisplayName }: JoiningPage,
  { isHost, invitedAs, ...identity }: Recognised,
) {
  const former = room.knownPerson(peerId);
  const owner = former?.identity.secretHash ?? room.ownerOf(peerId);
  if (owner && owner !== identity.secretHash)
    refuse("Someone else has this place. Please reload the page.", "PEER_ID_TAKEN");
  if (former?.isSignedOut && former.identity.userId !== identity.userId) refuse(putOutTexts.SIGNED_OUT, "REMOVED");
  const member = former ?? new Member(newPeerRecord(peerId, peerDisplayName), identity);
  const { userId, accessCode } = member.identity;
  const isSame = former && userId === identity.userId && accessCode === identity.accessCode;
  member.isSignedOut = false;
  member.identity = identity;
  if (!isSame)
    member.personKey = room.pagesOf(member).find((page) => page !== member)?.personKey ?? newPersonKey(identity);
  if (!room.members.has(peerId)) takeOver(member, room);
  const { isHost: wasHost, displayName: formerName } = member.record;
  member.record.displayName = peerDisplayName;
  member.record.isHost = isHost;
  const isSignedOut = identity.email === "" && !isHost; // we know nothing of them, and they have forgotten nothing
  const isInvitedAnew = !isSignedOut && giveInvitedRoles(member, room.event, invitedAs);
  if (isInvitedAnew || wasHost !== isHost || formerName !== peerDisplayName) {
    room.connectionLost.call(member); // they come in as somebody else, perhaps by the connection that they have
    room.showEmpty(member);
  }
  return member;
}

/** Refuses another device where a studio's stream is protected and this account watches it on as many as it may. */
export function expectFreeDevice({ event, members }: Room, { identity: { userId }, record }: Member) {
  const most = isOn(event.isMakeitPrivate) ? Number(event.maxNoOfDevice) : 0;
  if (!most || userId === null || record.isHost) return;
  const watching = [...members.values()].filter(({ identity, socket }) => identity.userId === userId && socket).length;
  if (watching >= most)
    refuse(
      watching === 1
        ? "You're already watching on another device. Leave the event there first."
        : `You are watching on ${String(watching)} devices already. Leave the event on one of them first.`,
      "TOO_MANY",
    );
}

/** Gives a person's page what hosts have given and taken on others. Of each mark, the latest word holds. */
function takeOver(member: Member, room: Room) {
  const isOther = (page: Member) => page !== member && page.hasBeenIn;
  const pages = room.pagesOf(member).filter(isOther);
  const isNew = !member.hasBeenIn;
  if (!pages.length) {
    if (isNew) takeRestrictions(member, room.allPagesOf(member).filter(isOther));
    return;
  }
  const takeLatest = (mark: Mark) => {
    const latest = lastMarked(pages, mark);
    const time = timeOf(latest, mark);
    if (!isNew && time <= timeOf(member, mark)) return member;
    if (time) member.markedAt = { ...member.markedAt, [mark]: time };
    return latest;
  };
  for (const mark of personalMarks) Object.assign(member.record, { [mark]: takeLatest(mark).record[mark] });
  member.invitedAs = takeLatest("invitedAs").invitedAs;
  // Often only one of their devices echoes. A new page could be that one, but hosts could unmute themselves anyhow.
  if (isNew && !leads(member.record)) member.byName = takeLatest("byName").byName;
  if (isNew) member.life = "gone"; // nobody waits for a page that only looked in
}

const timeOf = ({ markedAt }: Member, mark: Mark) => markedAt[mark] ?? 0;
/** The page on which hosts have last given or taken a mark. */
const lastMarked = (pages: Member[], mark: Mark) =>
  pages.reduce((one, other) => (timeOf(other, mark) >= timeOf(one, mark) ? other : one));

/** Takes from a guest's new page what hosts have taken in the same window. */
function takeRestrictions(member: Member, pages: Member[]) {
  if (!pages.length) return;
  member.record.isChatBannedByHost = lastMarked(pages, "isChatBannedByHost").record.isChatBannedByHost;
  const { recordingRole } = lastMarked(pages, "recordingRole").record;
  if (recordingRole === RecordAccessRole.Remove) member.record.recordingRole = recordingRole;
  const { isMuted, isVideoDisabled } = lastMarked(pages, "byName").byName;
  member.byName = { isMuted: isMuted || null, isVideoDisabled: isVideoDisabled || null };
}

/** Gives somebody the roles that their invitation brings, each only once: what a host takes stays taken. */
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
  for (const role of roles) {
    member.record[role] = true;
    member.noteMark(role);
  }
  if (roles.length) member.noteMark("invitedAs");
  return roles.length > 0;
}
