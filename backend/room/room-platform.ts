import type { EventRecord } from "../../protocol/event-record.ts";
import type { CaptionSource } from "../../protocol/room/captions.ts";
import type { PlaceInRoom } from "../../protocol/room/session.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Asker, Attempts } from "../brakes/attempts.ts";
import type { Shares } from "../brakes/shares.ts";
import type { Turns } from "../brakes/turns.ts";
import type { Forwarding } from "../media/forwarding.ts";
import type { MediaEngine } from "../media/media-engine.ts";
import type { WebinarStreams } from "../media/webinar-streams.ts";
import type { GameStreams } from "../game-streams/game-streams.ts";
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
  /** Of running events, in letters. */
  readonly memory: Shares;
  readonly turns: Turns;
  readonly runningPolls: RunningPolls;
  readonly webinarDocuments: WebinarDocuments;
  /** Where score cards and clips of live matches lie: what begins with "/" is on the platform itself. */
  readonly liveScoreCards: string;
  readonly games: GameStreams;
  readonly webinarStreams: WebinarStreams;
  /** What makes an event's captions; null where nothing can. */
  captionSourceOf(event: EventRecord): CaptionSource | null;
  userOfToken(token: string): Promise<UserRecord | null>;
  eventByNumber(eventNumber: string): EventRecord | null;
  /** The events of a tournament's approved teams. */
  teamsOf(tournament: EventRecord): EventRecord[];
  /** The registration that an attendee's access code stands for. */
  attendeeByAccessCode(eventNumber: string, accessCode: string, asker: Asker): Attendee | null;
  /** What people sent each other goes when their event ends. */
  forgetChatFiles(roomId: string): void;
  /** Votes by link hold their voters' addresses. */
  forgetLinkVotes(event: EventRecord): void;
  /** The trivia questions that were drawn for a game go with it. */
  forgetDrawnQuestions(event: EventRecord): void;
}

/** What the platform around the rooms asks of them. */
export interface RunningEvents {
  isRunning(eventNumber: string): boolean;
  /** Not only its room waits for people who may come back. */
  isAttended(eventNumber: string): boolean;
  isOver(eventNumber: string): boolean;
  /** Ends the event: its people are told that it is over. */
  end(eventNumber: string): void;
  /** Comes back to their place in the event, or in a team of the tournament, by its secret. */
  isBack(place: PlaceInRoom, user: UserRecord | null): boolean;
  /** The host has rejected who came in by one of these codes. */
  turnAway(eventNumber: string, accessCodes: readonly (string | null)[]): void;
  /** This user is there now and has the right: `isAllowed(eventNumber, caller.id, hosts)`. */
  isAllowed(eventNumber: string, userId: number, right: Right): boolean;
  /**
   * Who sends a call or a file from a running event, guests too, by the secret of their place. Refuses everyone else, and
   * who hasn't the right: without one it is for people `inside`.
   */
  personOf(place: PlaceInRoom, right?: Right): { room: Room; person: Member };
}
