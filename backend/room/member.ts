import type { RtpCapabilities } from "mediasoup-client/types";
import type { Socket } from "socket.io";
import * as v from "valibot";
import { answersQuestions } from "../../protocol/room/questions.ts";
import {
  nothingSent,
  type PeerRecord,
  peerRecord,
  type PersonalMark,
  personalMarks,
  toldBriefly,
} from "../../protocol/room/peer-record.ts";
import { isPanelist, leads } from "../../protocol/room/rules.ts";
import { refuse } from "./refuse.ts";

/** How the back end knows a person, whatever their page says. */
export interface Identity {
  /** The hash of the secret that gives the place back. */
  secretHash: string;
  userId: number | null;
  /** From the account, or else as whoever registered has typed it, which proves nothing. */
  email: string;
  /** The address that their account has proved, or "". */
  provedEmail: string;
  accessCode: string;
  /** The network from which they came last. */
  network: string;
}

/** Roles that an invitation brings, by the address that their account has proved or by an access code. */
export interface InvitedRoles {
  isPresenter: boolean;
  isBroadcaster: boolean;
  isActor: boolean;
  /** In the event of a tournament's team: they play for it. */
  isPlayer: boolean;
}
const notInvited: InvitedRoles = { isPresenter: false, isBroadcaster: false, isActor: false, isPlayer: false };

/** What a host did to one person by name. Null where they follow what holds for all. */
export interface DoneByName {
  isMuted: boolean | null;
  isVideoDisabled: boolean | null;
}
const nothingByName: DoneByName = { isMuted: null, isVideoDisabled: null };

export type Mark = PersonalMark | "invitedAs" | "byName";
/** When hosts last gave or took each mark, on one page. */
type MarkTimes = Readonly<Partial<Record<Mark, number>>>;
const neverMarked: MarkTimes = {};
/** Earlier versions kept one time for all marks. */
const allMarkedAt = (time: number): MarkTimes =>
  time ? Object.fromEntries([...personalMarks, "invitedAs", "byName"].map((mark) => [mark, time])) : neverMarked;

/**
 * How far somebody's stay is. Here: joined, perhaps with the connection lost for a moment. Away: the others see the
 * place empty, and everything of theirs waits. Gone: what others wait for was passed on, the rest still waits until the
 * room ends.
 */
const lives = ["new", "here", "away", "gone"] as const;
export type Life = (typeof lives)[number];

/** A person in a room. Whoever has been in belongs to it until it ends, with everything on their record. */
export class Member {
  readonly record: PeerRecord;
  identity: Identity;
  socket: Socket | null = null;
  rtpCapabilities: RtpCapabilities | null = null;
  /** See `personKeyOf`. */
  personKey: string;
  /** The token of the session by which they came in. */
  token: string | null = null;
  /** That session has ended: only their account gets the place back. */
  isSignedOut = false;
  /** Whether they watch without being seen. */
  isViewer = false;
  /** The roles that their invitation has given them so far. Hosts may have taken them since. */
  invitedAs = notInvited;
  byName = nothingByName;
  life: Life = "new";
  markedAt = neverMarked;
  /** When the connection was lost without a goodbye, or null if they are here. */
  lostAt: number | null = null;
  /** When they said goodbye on any page of theirs, or 0 if they are back on this one. */
  goodbyeAt = 0;

  constructor(record: PeerRecord, identity: Identity) {
    this.record = toldBriefly(record);
    this.identity = identity;
    this.personKey = newPersonKey(identity);
  }

  get id() {
    return this.record.id;
  }

  get name() {
    return this.record.displayName;
  }

  get hasBeenIn() {
    return this.life !== "new";
  }

  /** Notes that a mark was given or taken just now. On the person's next page the latest word on each holds. */
  noteMark(mark: Mark) {
    this.markedAt = { ...this.markedAt, [mark]: Date.now() };
  }
}

/** Renames fields of earlier versions: the network was `address`, and the proved email `ownAddress`. */
export const namedAnew = v.pipe(
  v.looseObject({ address: v.optional(v.unknown()), ownAddress: v.optional(v.unknown()) }),
  v.transform(({ address, ownAddress, ...kept }): object => ({ network: address, provedEmail: ownAddress, ...kept })),
);

/** Everything that is kept of somebody over a restart. New fields need a default, as earlier states lack them. */
export const keptMember = v.object({
  record: peerRecord,
  identity: v.pipe(
    namedAnew,
    v.object({
      secretHash: v.string(),
      userId: v.nullable(v.number()),
      email: v.string(),
      provedEmail: v.optional(v.string(), ""),
      accessCode: v.string(),
      network: v.optional(v.string(), ""),
    } satisfies Record<keyof Identity, v.GenericSchema>),
  ),
  personKey: v.optional(v.string()),
  isSignedOut: v.optional(v.boolean(), false),
  isViewer: v.boolean(),
  invitedAs: v.optional(
    v.object({
      isPresenter: v.boolean(),
      isBroadcaster: v.boolean(),
      isActor: v.boolean(),
      isPlayer: v.boolean(),
    } satisfies Record<keyof InvitedRoles, v.GenericSchema>),
    notInvited,
  ),
  byName: v.optional(
    v.object({
      isMuted: v.nullable(v.boolean()),
      isVideoDisabled: v.nullable(v.boolean()),
    } satisfies Record<keyof DoneByName, v.GenericSchema>),
    nothingByName,
  ),
  markedAt: v.optional(
    v.union([v.record(v.string(), v.number()), v.pipe(v.number(), v.transform(allMarkedAt))]),
    neverMarked,
  ),
  life: v.optional(v.picklist(lives), "here"),
  lostAt: v.optional(v.nullable(v.number()), null),
  goodbyeAt: v.optional(v.number(), 0),
} satisfies Record<Exclude<keyof Member, Passing | "id" | "name" | "hasBeenIn" | "noteMark">, v.GenericSchema>);
/** Fields that come again with the page. */
type Passing = "socket" | "token" | "rtpCapabilities";

const keptFields = Object.keys(keptMember.entries) as (keyof typeof keptMember.entries)[];

export const keptOf = (member: Member) => ({
  ...Object.fromEntries(keptFields.map((field) => [field, member[field]])),
  record: toldBriefly({ ...member.record, ...nothingSent }),
});

export const memberOf = ({ record, identity, personKey, ...kept }: v.InferOutput<typeof keptMember>) => {
  const { accessCode, email, secretHash } = identity;
  const earlierKey = accessCode || email || secretHash; // earlier versions didn't keep it
  return Object.assign(new Member(record, identity), { ...kept, personKey: personKey ?? earlierKey });
};

type KnownBy = Pick<Identity, "userId" | "email" | "accessCode">;
/**
 * Whether two places are one person's: by access code, if there is one, as anybody could have typed the address. Else
 * by account, also one that has proved no address yet, or was deleted and made anew.
 */
export const isOnePerson = (one: KnownBy, other: KnownBy) =>
  one.accessCode || other.accessCode
    ? one.accessCode === other.accessCode
    : (one.userId !== null && one.userId === other.userId) || (one.email !== "" && one.email === other.email);

/** Access code or account, or else the secret of their window. */
export const newPersonKey = ({ accessCode, email, userId, secretHash }: Identity) =>
  accessCode || email || (userId === null ? secretHash : `account ${String(userId)}`);

/** What a person is known by on all their pages. It stays when they verify their address during the event. */
export const personKeyOf = ({ personKey }: Member) => personKey;

export function expectTakesPart({ isViewer }: Member) {
  if (isViewer) refuse("You are only watching this event.", "NOT_ALLOWED");
}

/** Refuses words that everybody would read, from somebody whom a host has banned. */
export function expectNotBanned({ record }: Member) {
  if (record.isChatBannedByHost) refuse("You are banned from public chat by the host.", "BANNED");
}

export type Right = (member: Member) => boolean;
/** Everybody in the room. This and the next right hold for all, as only `Room.expectMay` knows who is inside. */
export const inside: Right = () => true;
/** Also people who wait outside a locked lobby, or only watch. */
export const outsideToo: Right = () => true;
/** Everybody but the one who did it. Without one, it is news to everyone. */
export const others =
  (me?: Member | null): Right =>
  (member) =>
    member !== me;
/** The person whose event it is, without co-hosts. */
export const onlyHost: Right = ({ record }) => record.isHost;
/** The host and all co-hosts. */
export const hosts: Right = ({ record }) => leads(record);
/** Hosts and a webinar's presenters. They also start and end polls, and learn who voted for what in a private one. */
export const panelists: Right = ({ record }) => isPanelist(record);
/** A webinar's host and presenters, without co-hosts: they answer questions, hand out documents and go live. */
export const answersAudience: Right = ({ record }) => answersQuestions(record);
export const triviaHost: Right = ({ record }) => record.isTriviaHost;
/** Whoever makes a studio's programme. */
export const broadcaster: Right = ({ record }) => record.isCricketStudioBroadcaster;
