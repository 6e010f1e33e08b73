import { RecordAccessRole, WhiteBoardRole, type TriviaRole } from "../../../protocol/enumerations.ts";

/** The participant on this page. */
export class LocalPeer {
  readonly id: string;
  displayName: string;
  name: string;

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
  isWebinarMicHide = false;
  isWebinarVideoHide = false;
  isWebinarAttendeesHide = false;

  micInProgress = false;
  webcamInProgress = false;
  isProducingPresentation = false;

  isRaiseHand = false;
  isWaveHand = false;
  isUpVote = false;
  isDownVote = false;

  isCCDisplaying = false;
  isCCGenerating = false;
  recordingRole: RecordAccessRole = RecordAccessRole.Initial;
  whiteBoardRole: WhiteBoardRole = WhiteBoardRole.Initial;
  triviaRole: TriviaRole | undefined = undefined;

  constructor(id: string, displayName: string) {
    this.id = id;
    this.displayName = displayName;
    this.name = displayName;
  }
}
