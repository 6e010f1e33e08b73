/*
 * Names the fixed words for kinds and roles, each set as a constant object with a type of the same
 * name: `EventKind.Studio` is the value "studio", and the type `EventKind` is the union of all its
 * values. `as const` keeps those values literal; without it the types would widen to `string`. A
 * member added to an object therefore joins its type by itself. The lists and helpers at the end
 * sort producers and read stored switches.
 */
import * as v from "valibot";

export const EventKind = {
  Schedule: "schedule",
  Rapid: "rapid",
  Conference: "conference",
  WatchParty: "watchparty",
  Trivia: "trivia",
  Gaming: "gaming",
  Tournament: "tournament",
  Studio: "studio",
  Webinar: "webinar",
  Normal: "normal",
} as const;
export type EventKind = (typeof EventKind)[keyof typeof EventKind];

export const WebinarKind = { FreeWebinar: "FreeWebinar", PaidWebinar: "PaidWebinar" } as const;
export type WebinarKind = (typeof WebinarKind)[keyof typeof WebinarKind];

export const GroupLayout = { Square: "square", Rectangle: "rectangle", Hexagon: "hexagon" } as const;
export type GroupLayout = (typeof GroupLayout)[keyof typeof GroupLayout];

export const ReactionKind = { WaveHand: "wavehand", UpVote: "upvote", DownVote: "downvote" } as const;
export type ReactionKind = (typeof ReactionKind)[keyof typeof ReactionKind];

export const RecordAccessRole = { Initial: "initial", Access: "access", Request: "request", Remove: "remove" } as const;
export type RecordAccessRole = (typeof RecordAccessRole)[keyof typeof RecordAccessRole];

/**
 * Has the same strings as `RecordAccessRole`, so any of those roles fits here, but "wait" doesn't
 * fit there. A role added to the first set turns up in this one too.
 */
export const WhiteBoardRole = { ...RecordAccessRole, Wait: "wait" } as const;
export type WhiteBoardRole = (typeof WhiteBoardRole)[keyof typeof WhiteBoardRole];

/**
 * Keys and values differ: `TriviaRole.TriviaPlaying` is "TriviaParticipantPlaying", so compare
 * with the member and not with its key as text.
 */
export const TriviaRole = {
  TriviaHost: "TriviaHost",
  TriviaPlaying: "TriviaParticipantPlaying",
  TriviaNotPlaying: "TriviaParticipantNotPlaying",
} as const;
export type TriviaRole = (typeof TriviaRole)[keyof typeof TriviaRole];

export const DeviceKind = { Pc: "pc", Web: "web", Mobile: "mobile" } as const;
export type DeviceKind = (typeof DeviceKind)[keyof typeof DeviceKind];

/** What a producer carries: the `sourceType` of its application data. */
export const ProducerKind = {
  Mic: "mic",
  Webcam: "webcam",
  ShareScreen: "shareScreen",
  PresentationAudio: "presentationAudio",
  PresentationVideo: "presentationVideo",
  WatchPartyVideo: "watchPartyVideo",
  WatchPartyAudio: "watchPartyAudio",
  TriviaAudio: "triviaAudio",
  TriviaVideo: "triviaVideo",
  StudioVideo: "studioVideo",
  StudioAudio: "studioAudio",
} as const;
export type ProducerKind = (typeof ProducerKind)[keyof typeof ProducerKind];
/**
 * Goes by the ending of the value, so "studioAudio" is sound and "webcam" isn't; only the
 * microphone needs naming. A new sound kind must end in "Audio", with its capital, or be added
 * here.
 */
export const isSound = (kind: ProducerKind) => kind === ProducerKind.Mic || kind.endsWith("Audio");
/** What people receive who only watch. */
export const filmKinds: readonly ProducerKind[] = [
  ProducerKind.WatchPartyVideo,
  ProducerKind.WatchPartyAudio,
  ProducerKind.StudioVideo,
  ProducerKind.StudioAudio,
];

/** What is shown to the whole room, by one person at a time. Every page receives it, whatever tiles it has. */
export const sharedKinds: readonly ProducerKind[] = [...filmKinds, ProducerKind.TriviaAudio, ProducerKind.TriviaVideo];

/** A switch in a stored record, which is on if it is true or 1. */
export const flag = v.union([v.boolean(), v.picklist([0, 1])]);
export type Flag = v.InferOutput<typeof flag>;
/**
 * Null, undefined, false and 0 all count as off.
 */
export const isOn = (value: Flag | null | undefined) => value === true || value === 1;
