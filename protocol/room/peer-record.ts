import * as v from "valibot";
import { DeviceKind, RecordAccessRole, TriviaRole, WhiteBoardRole } from "../enumerations.ts";

/** 8 random lower-case characters, chosen by the page that makes the person or the group. */
export const shortId = v.pipe(v.string(), v.regex(/^[a-z0-9]{8}$/));

const flag = v.optional(v.boolean(), false);

/** A person in the room, as others are told of them. */
export const peerRecord = v.object({
  id: shortId,
  displayName: v.string(),
  iGroupId: v.optional(v.nullable(shortId), null),
  device: v.object({ flag: v.enum(DeviceKind), name: v.optional(v.string()) }),

  /** Whether it is their event. `isCoHost` are the other hosts. */
  isHost: flag,
  isCoHost: flag,
  isTriviaHost: flag,
  /** Whether they play for the tournament's team whose room this is. */
  isTeamHost: flag,
  isWebinarPresenter: flag,
  /** Whether they make a studio's programme, whatever it is about. */
  isCricketStudioBroadcaster: flag,
  isStudioActor: flag,
  /** Whether they speak to all groups. */
  isBroadcastMode: flag,

  isMutedByHost: flag,
  isVideoDisabledByHost: flag,
  isChatBannedByHost: flag,

  isProducingAudio: flag,
  isProducingVideo: flag,
  isSharingScreen: flag,
  isProducingPresentationAudio: flag,
  isProducingPresentationVideo: flag,
  isProducingPrivateVideo: flag,
  isProducingPrivateShareScreen: flag,
  isEchoCancellationInProgress: flag,

  isRaiseHand: flag,
  /** When they raised it, by the room's clock: who was first is heard first. */
  handRaisedAt: v.optional(v.number()),
  isWaveHand: flag,
  isUpVote: flag,
  isDownVote: flag,

  isRecording: flag,
  recordingRole: v.optional(v.enum(RecordAccessRole), RecordAccessRole.Initial),
  whiteBoardRole: v.optional(v.enum(WhiteBoardRole), WhiteBoardRole.Initial),
  triviaRole: v.optional(v.enum(TriviaRole)),
});
export interface PeerRecord extends v.InferOutput<typeof peerRecord> {
  /** Only known to this page, which sets it itself. */
  isWebinarMicHide?: boolean;
  isWebinarVideoHide?: boolean;
  isWebinarChatHide?: boolean;
}

/**
 * What each field belongs to. What hosts give a `person`, or take from them, follows them to their other pages. What a
 * `page` says of itself, such as its raised hand, stays with it. What it sends ends with its `line`.
 */
const marks = {
  id: "page",
  displayName: "page",
  iGroupId: "page",
  device: "page",

  isHost: "page",
  isCoHost: "person",
  isTriviaHost: "page",
  isTeamHost: "person",
  isWebinarPresenter: "person",
  isCricketStudioBroadcaster: "person",
  isStudioActor: "person",
  isBroadcastMode: "page",

  isMutedByHost: "page",
  isVideoDisabledByHost: "page",
  isChatBannedByHost: "person",

  isProducingAudio: "line",
  isProducingVideo: "line",
  isSharingScreen: "line",
  isProducingPresentationAudio: "line",
  isProducingPresentationVideo: "line",
  isProducingPrivateVideo: "page",
  isProducingPrivateShareScreen: "page",
  isEchoCancellationInProgress: "page",

  isRaiseHand: "page",
  handRaisedAt: "page",
  isWaveHand: "page",
  isUpVote: "page",
  isDownVote: "page",

  isRecording: "line",
  recordingRole: "person",
  whiteBoardRole: "person",
  triviaRole: "page",
} satisfies Record<keyof v.InferOutput<typeof peerRecord>, "person" | "page" | "line">;

type Marks = typeof marks;
const marksOf = <Owner extends "person" | "line">(owner: Owner) =>
  (Object.keys(marks) as (keyof Marks)[]).filter((name) => marks[name] === owner) as {
    [Name in keyof Marks]: Marks[Name] extends Owner ? Name : never;
  }[keyof Marks][];
/** The fields that somebody takes along to another page. */
export const personalMarks = marksOf("person");
export type PersonalMark = (typeof personalMarks)[number];

const atFirst = v.getDefaults(peerRecord);
export const nothingSent: Partial<PeerRecord> = Object.fromEntries(
  marksOf("line").map((name) => [name, atFirst[name]]),
);

/** The record of somebody who has just come. */
export const newPeerRecord = (id: string, displayName: string) =>
  ({ ...atFirst, id, displayName, device: { flag: DeviceKind.Web } }) as PeerRecord;

/**
 * The record without fields that are still as at first: for most people that is nearly all of them. Made with
 * `__proto__`, as objects from `Object.create` are read ten times as slowly.
 */
export const toldBriefly = (record: PeerRecord): PeerRecord => ({ __proto__: brief, ...record }) as PeerRecord;
const brief = {
  toJSON(this: PeerRecord) {
    return Object.fromEntries(
      Object.entries(this).filter(([name, value]) => value !== atFirst[name as keyof typeof atFirst]),
    );
  },
};
