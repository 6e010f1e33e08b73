import type { RtpCapabilities } from "mediasoup-client/types";
import type { Socket } from "socket.io";
import * as v from "valibot";
import { answersQuestions } from "../../protocol/room/questions.ts";
import { nothingSent, type PeerRecord, peerRecord, toldBriefly } from "../../protocol/room/peer-record.ts";
import { isPanelist, leads } from "../../protocol/room/rules.ts";
import { refuse } from "./refuse.ts";

/** How the back end knows a person, whatever their page says. */
export interface Identity {
  /** Of the secret that gives the place back. */
  secretHash: string;
  userId: number | null;
  /** Of the account, else as whoever registered has typed it: that proves nothing. */
  email: string;
  /** The address that their account has proved, or empty. */
  ownAddress: string;
  accessCode: string;
  /** From which they came last. */
  network: string;
}

/** By the address that their account has proved, or by an access code. */
export interface InvitedRoles {
  isPresenter: boolean;
  isBroadcaster: boolean;
  isActor: boolean;
  /** In the event of their tournament's team. */
  isPlayer: boolean;
}
export const notInvited: InvitedRoles = { isPresenter: false, isBroadcaster: false, isActor: false, isPlayer: false };

/** What a host did to one person by name: null while what holds for all holds for them, too. */
export interface DoneByName {
  isMuted: boolean | null;
  isVideoDisabled: boolean | null;
}
export const nothingByName: DoneByName = { isMuted: null, isVideoDisabled: null };

/**
 * Here: joined, though perhaps without a connection for a moment. Away: the others see the place empty, and all that the
 * member holds waits. Gone: what others wait for was passed on, and the rest waits until the room ends.
 */
export const lives = ["new", "here", "away", "gone"] as const;
export type Life = (typeof lives)[number];

/** A person in a room. Who has been in belongs to it until it ends, with all that the record tells. */
export class Member {
  readonly record: PeerRecord;
  identity: Identity;
  socket: Socket | null = null;
  rtpCapabilities: RtpCapabilities | null = null;
  /** Of the session by which they came in. */
  token: string | null = null;
  /** The session has ended by which they came in: the place waits for their account alone. */
  isSignedOut = false;
  /** Watches without being seen. */
  isViewer = false;
  /** The roles that they were given for it: hosts may have taken them since. */
  invitedAs = notInvited;
  byName = nothingByName;
  life: Life = "new";
  /** When a host last gave them something, or took it, and not all others too. */
  markedAt = 0;
  /** When the connection was lost without a goodbye; null once they are back. */
  lostAt: number | null = null;

  constructor(record: PeerRecord, identity: Identity) {
    this.record = toldBriefly(record);
    this.identity = identity;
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
}

/** Earlier versions have kept the network as `address`. */
export const namedAnew = v.pipe(
  v.looseObject({ address: v.optional(v.unknown()) }),
  v.transform(({ address, ...kept }): object => ({ network: address, ...kept })),
);

/** All that is kept of somebody over a restart. What was kept before a field was added lacks it: it has a default here. */
export const keptMember = v.object({
  record: peerRecord,
  identity: v.pipe(
    namedAnew,
    v.object({
      secretHash: v.string(),
      userId: v.nullable(v.number()),
      email: v.string(),
      ownAddress: v.optional(v.string(), ""),
      accessCode: v.string(),
      network: v.optional(v.string(), ""),
    } satisfies Record<keyof Identity, v.GenericSchema>),
  ),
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
  markedAt: v.optional(v.number(), 0),
  life: v.optional(v.picklist(lives), "here"),
  lostAt: v.optional(v.nullable(v.number()), null),
} satisfies Record<Exclude<keyof Member, Passing | "id" | "name" | "hasBeenIn">, v.GenericSchema>);
/** They come anew with the page. */
type Passing = "socket" | "token" | "rtpCapabilities";

const keptFields = Object.keys(keptMember.entries) as (keyof typeof keptMember.entries)[];

export const keptOf = (member: Member) => ({
  ...Object.fromEntries(keptFields.map((field) => [field, member[field]])),
  record: toldBriefly({ ...member.record, ...nothingSent }),
});

export const memberOf = ({ record, identity, ...kept }: v.InferOutput<typeof keptMember>) =>
  Object.assign(new Member(record, identity), kept);

/** By the access code, where one has let them in: anybody could have registered with the address. */
export const isOnePerson = (
  one: Pick<Identity, "email" | "accessCode">,
  other: Pick<Identity, "email" | "accessCode">,
) =>
  one.accessCode || other.accessCode
    ? one.accessCode === other.accessCode
    : one.email !== "" && one.email === other.email;

/** By registration or account, else by their window's secret: the same person again, on whatever page. */
export const personKeyOf = ({ identity }: Member) => identity.accessCode || identity.email || identity.secretHash;

export function expectTakesPart({ isViewer }: Member) {
  if (isViewer) refuse("You are only watching this event.", "NOT_ALLOWED");
}

export type Right = (member: Member) => boolean;
/** Everybody in the room. */
export const inside: Right = () => true;
/** Also who waits outside a locked lobby, or only watches. */
export const outsideToo: Right = () => true;
/** All but who did it. What nobody in the room did is news to everyone. */
export const others =
  (me?: Member | null): Right =>
  (member) =>
    member !== me;
export const host: Right = ({ record }) => record.isHost;
export const hosts: Right = ({ record }) => leads(record);
/** They start and end polls too, and learn who voted for what in a private one. */
export const panelists: Right = ({ record }) => isPanelist(record);
/** Answers a webinar's questions, and hands out its documents. */
export const answersAudience: Right = ({ record }) => answersQuestions(record);
export const triviaHost: Right = ({ record }) => record.isTriviaHost;
/** Makes a studio's programme. */
export const broadcaster: Right = ({ record }) => record.isCricketStudioBroadcaster;
