import { CaptionsTopic } from "../captions/captions-topic.ts";
import { OwnVoiceTopic } from "../captions/own-voice-topic.ts";
import { TranscriptsTopic } from "../captions/transcripts-topic.ts";
import { ChatTopic } from "../chat/chat-topic.ts";
import { CricketTopic } from "../cricket/cricket-topic.ts";
import { GamingTopic } from "../gaming/gaming-topic.ts";
import { TournamentTopic } from "../gaming/tournament/tournament-topic.ts";
import { PollsTopic } from "../polls/polls-topic.ts";
import { RecordingTopic } from "../recording/recording-topic.ts";
import { StagePeople } from "../studio/programme/stage-people.ts";
import { ProgrammeTopic } from "../studio/watch/programme-topic.ts";
import { CampusTopic } from "../trivia/campus/campus-topic.ts";
import { RandomTopic } from "../trivia/random/random-topic.ts";
import { TriviaTopic } from "../trivia/trivia-topic.ts";
import { SharedFilm } from "../watchparty/live/shared-film.ts";
import { ShareVideoService } from "../watchparty/songs/share-video-service.ts";
import { WatchPartyTopic } from "../watchparty/watch-party-topic.ts";
import { DocumentsTopic } from "../webinar/documents/documents-topic.ts";
import { NotesTopic } from "../webinar/notes/notes-topic.ts";
import { QuestionsTopic } from "../webinar/questions/questions-topic.ts";
import { WebinarTopic } from "../webinar/webinar-topic.ts";
import { WhiteboardTopic } from "../whiteboard/whiteboard-topic.ts";
import { AudioModes } from "./client/audio-modes.ts";
import { Camera } from "./client/camera.ts";
import { Consumers } from "./client/consumers.ts";
import { Devices } from "./client/devices.ts";
import { Echo } from "./client/echo.ts";
import { ExternalVideo } from "./client/external-video.ts";
import { GroupList } from "./client/group-list.ts";
import { GroupRequests } from "./client/group-requests.ts";
import { GroupSharing } from "./client/group-sharing.ts";
import { GroupSwitches } from "./client/group-switches.ts";
import { Groups } from "./client/groups.ts";
import { Join } from "./client/join.ts";
import { MediaStatistics } from "./client/media-statistics.ts";
import { Microphone } from "./client/microphone.ts";
import { Notices } from "./client/notices.ts";
import { OkayNotice } from "./client/okay-notice.ts";
import { OwnBackground } from "./client/own-background.ts";
import { Peers } from "./client/peers.ts";
import { Presentation } from "./client/presentation.ts";
import { Producers } from "./client/producers.ts";
import { Reactions } from "./client/reactions.ts";
import { Receiving } from "./client/receiving.ts";
import { Restrictions } from "./client/restrictions.ts";
import { Roles } from "./client/roles.ts";
import { RoomClock } from "./client/room-clock.ts";
import { ScreenShare } from "./client/screen-share.ts";
import { RoomSession } from "./client/session.ts";
import { ShareQueue } from "./client/share-queue.ts";
import { StudioSenders } from "./client/studio-senders.ts";
import { VideoChoice } from "./client/video-choice.ts";
import { VideoLayers } from "./client/video-layers.ts";
import { View } from "./client/view.ts";

/** All topics of the room client, lowest first: each stands above those that it uses. */
export const topics = [
  RoomSession,
  RoomClock,
  View,
  Peers,
  GroupList,
  Devices,
  ExternalVideo,
  Producers,
  Microphone,
  OwnBackground,
  Camera,
  ScreenShare,
  Presentation,
  StudioSenders,
  StagePeople,
  Consumers,
  Echo,
  MediaStatistics,
  VideoChoice,
  VideoLayers,
  Notices,
  OkayNotice,
  Groups,
  GroupRequests,
  GroupSharing,
  GroupSwitches,
  WhiteboardTopic,
  AudioModes,
  Restrictions,
  Roles,
  RecordingTopic,
  Receiving,
  ShareQueue,
  Reactions,
  ChatTopic,
  CaptionsTopic,
  OwnVoiceTopic,
  TranscriptsTopic,
  PollsTopic,
  TriviaTopic,
  CampusTopic,
  RandomTopic,
  WatchPartyTopic,
  ProgrammeTopic,
  CricketTopic,
  SharedFilm,
  ShareVideoService,
  WebinarTopic,
  QuestionsTopic,
  DocumentsTopic,
  NotesTopic,
  TournamentTopic,
  Join,
  GamingTopic,
] as const;
