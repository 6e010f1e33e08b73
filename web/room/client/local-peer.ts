/*
 * Holds the state of the person on this page, split by whether others are told of it. The flags in
 * the base class have a counterpart in the record that others see, and coming back copies them
 * from there. What the subclass declares stays as it is then, except for the hand's time and two
 * roles.
 */
import { RecordAccessRole, WhiteBoardRole, type TriviaRole } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";

/** Flags of mine that others are told of, too. */
class ToldFlags {
  isHost = false;
  isCoHost = false;
  isTriviaHost = false;
  isWebinarPresenter = false;
  isTeamHost = false;
  isCricketStudioBroadcaster = false;
  isStudioActor = false;
  isBroadcastMode = false;

  isMutedByHost = false;
  isVideoDisabledByHost = false;
  isChatBannedByHost = false;

  isProducingPrivateVideo = false;
  isProducingPrivateShareScreen = false;

  isRaiseHand = false;
  isWaveHand = false;
  isUpVote = false;
  isDownVote = false;
}

/** The participant on this page. */
export class LocalPeer extends ToldFlags {
  readonly id: string;
  displayName: string;
  name: string;

  handRaisedAt: number | undefined = undefined;
  isWebinarMicHide = false;
  isWebinarVideoHide = false;
  isWebinarAttendeesHide = false;

  micInProgress = false;
  webcamInProgress = false;
  isProducingPresentation = false;

  isCCDisplaying = false;
  isCCGenerating = false;
  recordingRole: RecordAccessRole = RecordAccessRole.Initial;
  whiteBoardRole: WhiteBoardRole = WhiteBoardRole.Initial;
  triviaRole: TriviaRole | undefined = undefined;

  constructor(id: string, displayName: string) {
    super();
    this.id = id;
    this.displayName = displayName;
    this.name = displayName;
  }

  /** Takes over my hand, flags and roles as the others see them, when I come back. */
  takeOver(told: Partial<PeerRecord>) {
    // The names come from a fresh instance, so a flag needs an initial value to be found here. A
    // told false replaces true, while a missing flag keeps what is set.
    for (const flag of Object.keys(new ToldFlags()) as (keyof ToldFlags)[]) this[flag] = told[flag] ?? this[flag];
    // Unlike the flags, a missing time clears the old one.
    this.handRaisedAt = told.handRaisedAt;
    this.recordingRole = told.recordingRole ?? this.recordingRole;
    this.whiteBoardRole = told.whiteBoardRole ?? this.whiteBoardRole;
  }
}
