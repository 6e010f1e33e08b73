import { Service } from "@angular/core";
import type { EventRecord } from "../../protocol/event-record.ts";
import { CaptionsTopic } from "../captions/captions-topic.ts";
import { ChatTopic } from "../chat/chat-topic.ts";
import { GamingTopic } from "../gaming/gaming-topic.ts";
import { PollsTopic } from "../polls/polls-topic.ts";
import { TriviaTopic } from "../trivia/trivia-topic.ts";
import { WatchPartyTopic } from "../watchparty/watch-party-topic.ts";
import { WebinarTopic } from "../webinar/webinar-topic.ts";
import { WhiteboardTopic } from "../whiteboard/whiteboard-topic.ts";
import { compose } from "./client/compose.ts";
import { Consumers } from "./client/consumers.ts";
import { Devices } from "./client/devices.ts";
import { GroupNotices } from "./client/group-notices.ts";
import { Groups } from "./client/groups.ts";
import { Join } from "./client/join.ts";
import { Moderation } from "./client/moderation.ts";
import { notBuilt } from "./client/not-built.ts";
import { Peers } from "./client/peers.ts";
import { Producers } from "./client/producers.ts";
import { Reactions } from "./client/reactions.ts";
import { Recording } from "./client/recording.ts";
import { Session } from "./client/session.ts";
import { View } from "./client/view.ts";

export interface RoomStart {
  event: EventRecord;
  displayName: string;
  /** I start the event: a wish that the room checks. */
  isNewEvent: boolean;
  isViewOnlyMode?: boolean;
  accessCode?: string | null;
}

/** The room of this window. Its members are those of the topics below, lowest first; here stand start, rejoin and end. */
@Service()
export class RoomClient extends compose(
  Session,
  View,
  Peers,
  Devices,
  Producers,
  Consumers,
  Groups,
  GroupNotices,
  Recording,
  WhiteboardTopic,
  Moderation,
  Reactions,
  ChatTopic,
  CaptionsTopic,
  PollsTopic,
  TriviaTopic,
  WatchPartyTopic,
  WebinarTopic,
  Join,
  GamingTopic,
) {
  /** The room page starts the room with this. Rejects when the event cannot be entered. */
  init = notBuilt as (start: RoomStart) => Promise<void>;
  beginEvent_SetSocket = notBuilt as () => Promise<void>;
  /** Joins the room. Never rejects. */
  joinOrStartEvent = notBuilt as () => Promise<void>;

  /** Leaves the room. */
  close = notBuilt as () => void;
  /** Drops all of the room but who I am. */
  closeAndClear = notBuilt as () => void;
  ME_clearMeData = notBuilt as () => void;
  /** Ends the event for everyone. */
  endMeeting = notBuilt as () => Promise<void>;
}
