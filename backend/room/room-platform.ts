import type { EventRecord } from "../../protocol/event-record.ts";
import type { CaptionSource } from "../../protocol/room/captions.ts";
import type { PlaceInRoom } from "../../protocol/room/session.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Asker, Attempts } from "../brakes/attempts.ts";
import type { Shares } from "../brakes/shares.ts";
import type { Turns } from "../brakes/turns.ts";
import type { GameStreams } from "../game-streams/game-streams.ts";
import type { Forwarding } from "../media/forwarding.ts";
import type { MediaEngine } from "../media/media-engine.ts";
import type { WebinarStreams } from "../media/webinar-streams.ts";
import type { RunningPolls } from "../polls/running-polls.ts";
import type { Attendee } from "../webinar/registrations.ts";
import type { WebinarDocuments } from "../webinar/webinar-documents.ts";
import type { Member, Right } from "./member.ts";
import type { RoomStore } from "./room-store.ts";
import type { Room } from "./room.ts";

/** What the rooms need of the platform around them. */
export interface RoomPlatform {
  readonly roomStore: RoomStore;
  readonly media: MediaEngine;
  readonly forwarding: Forwarding;
  readonly attempts: Attempts;
  /** The memory that running events share, in letters. */
  readonly memory: Shares;
  readonly turns: Turns;
  readonly runningPolls: RunningPolls;
  readonly webinarDocuments: WebinarDocuments;
  /** Where score cards and clips of live matches are. What begins with "/" is on the platform itself. */
  readonly liveScoreCards: string;
  readonly games: GameStreams;
  readonly webinarStreams: WebinarStreams;
  /** What makes an event's captions. Refuses if nothing does. */
  captionSourceOf(event: EventRecord): CaptionSource;
  userOfToken(token: string): Promise<UserRecord | null>;
  eventByNumber(eventNumber: string): EventRecord | null;
  /** The events of a tournament's approved teams. */
  teamsOf(tournament: EventRecord): EventRecord[];
  /** The registration behind an attendee's access code. */
  attendeeByAccessCode(eventNumber: string, accessCode: string, asker: Asker): Attendee | null;
  /** Deletes what people sent each other, when their event ends. */
  forgetChatFiles(roomId: string): void;
  /** Deletes the votes by link, which hold their voters' addresses. */
  forgetLinkVotes(event: EventRecord): void;
  /** Deletes the trivia questions that were drawn for a game. */
  forgetDrawnQuestions(event: EventRecord): void;
}

/** What the platform around the rooms asks of them. */
export interface RunningEvents {
  isRunning(eventNumber: string): boolean;
  readonly isAnybodyHere: boolean;
  /** Whether people are there. False for a room that only waits for people who may come back. */
  isAttended(eventNumber: string): boolean;
  isOver(eventNumber: string): boolean;
  /** Ends the event and tells its people. */
  end(eventNumber: string): void;
  /** Whether the secret opens a place in the event, or in a team of the tournament. */
  isBack(place: PlaceInRoom, user: UserRecord | null): boolean;
  /** Puts out people who came by one of these codes, as the host has rejected them. */
  turnAway(eventNumber: string, accessCodes: readonly (string | null)[]): void;
  /** Whether this user is there now and has the right: `isAllowed(eventNumber, caller.id, hosts)`. */
  isAllowed(eventNumber: string, userId: number, right: Right): boolean;
  /**
   * The person who sends a call or a file from a running event, by the secret of their place. Refuses everyone else,
   * and people without the right; by default that is `inside`.
   */
  personOf(place: PlaceInRoom, right?: Right): { room: Room; person: Member };
}
