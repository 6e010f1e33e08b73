import * as v from "valibot";
import { DeviceKind, RecordAccessRole, TriviaRole, WhiteBoardRole } from "../enumerations.ts";

/** 8 random lower-case characters, chosen by the page that makes the person or the group. */
export const shortId = v.pipe(v.string(), v.regex(/^[a-z0-9]{8}$/));

/** Another participant, as the room tells of them. */
export const peerRecord = v.object({
  id: shortId,
  displayName: v.string(),
  iGroupId: v.nullable(shortId),
  device: v.object({ flag: v.enum(DeviceKind), name: v.optional(v.string()) }),

  isHost: v.boolean(),
  isCoHost: v.boolean(),
  isTriviaHost: v.boolean(),
  isTeamHost: v.boolean(),
  isWebinarPresenter: v.boolean(),
  isCricketStudioBroadcaster: v.boolean(),
  isStudioActor: v.boolean(),
  isBroadcastMode: v.boolean(),

  isMutedByHost: v.boolean(),
  isVideoDisabledByHost: v.boolean(),
  isChatBannedByHost: v.boolean(),

  isProducingAudio: v.boolean(),
  isProducingVideo: v.boolean(),
  isSharingScreen: v.boolean(),
  isProducingPresentationAudio: v.boolean(),
  isProducingPresentationVideo: v.boolean(),
  isProducingPrivateVideo: v.boolean(),
  isProducingPrivateShareScreen: v.boolean(),
  isEchoCancellationInProgress: v.boolean(),

  isRaiseHand: v.boolean(),
  /** By the room's clock: whose hand was up first is heard first. */
  handRaisedAt: v.optional(v.number()),
  isWaveHand: v.boolean(),
  isUpVote: v.boolean(),
  isDownVote: v.boolean(),

  isRecording: v.boolean(),
  recordingRole: v.enum(RecordAccessRole),
  whiteBoardRole: v.enum(WhiteBoardRole),
  triviaRole: v.optional(v.enum(TriviaRole)),
});
export interface PeerRecord extends v.InferOutput<typeof peerRecord> {
  /** Kept by each page for itself. */
  isWebinarPresenterPeerHide?: boolean;
  isWebinarMicHide?: boolean;
  isWebinarVideoHide?: boolean;
  isWebinarChatHide?: boolean;
}

/** Someone who has just come. */
export const newPeerRecord = (id: string, displayName: string): PeerRecord => ({
  id,
  displayName,
  iGroupId: null,
  device: { flag: DeviceKind.Web },
  isHost: false,
  isCoHost: false,
  isTriviaHost: false,
  isTeamHost: false,
  isWebinarPresenter: false,
  isCricketStudioBroadcaster: false,
  isStudioActor: false,
  isBroadcastMode: false,
  isMutedByHost: false,
  isVideoDisabledByHost: false,
  isChatBannedByHost: false,
  isProducingAudio: false,
  isProducingVideo: false,
  isSharingScreen: false,
  isProducingPresentationAudio: false,
  isProducingPresentationVideo: false,
  isProducingPrivateVideo: false,
  isProducingPrivateShareScreen: false,
  isEchoCancellationInProgress: false,
  isRaiseHand: false,
  isWaveHand: false,
  isUpVote: false,
  isDownVote: false,
  isRecording: false,
  recordingRole: RecordAccessRole.Initial,
  whiteBoardRole: WhiteBoardRole.Initial,
});
