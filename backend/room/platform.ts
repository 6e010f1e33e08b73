import * as v from "valibot";
import type { EventRecord } from "../../protocol/event-record.ts";
import type { UserRecord } from "../../protocol/user-record.ts";

/** What the rooms need of the platform around them. */
export interface RoomPlatform {
  userOfToken(token: string): Promise<UserRecord | null>;
  eventByNumber(eventNumber: string): EventRecord | null;
  /** The registration that an attendee's access code stands for. */
  attendeeByAccessCode(eventNumber: string, accessCode: string): { email: string } | null;
  /** Keeps what a running room needs to go on after a restart; null forgets it, and the room's lists. */
  keepRoom(roomId: string, state: object | null): void;
  keptRooms(): { roomId: string; state: unknown }[];
  /** Adds to one of a running room's lists. */
  keepItem(roomId: string, list: string, item: unknown): void;
  /** The latest, oldest first. */
  keptItems(roomId: string, list: string, most: number): unknown[];
  /** Keeps one taking place of an event for its participation logs. The same start time replaces what was kept. */
  keepOccurrence(eventId: number, occurrence: Occurrence): void;
  /** What people sent each other goes when their event ends. */
  forgetChatFiles(roomId: string): void;
}

/** What the platform around the rooms asks of them. */
export interface RunningEvents {
  isRunning(eventNumber: string): boolean;
  /** Its people are told that it is over. */
  end(eventNumber: string): void;
}

const visit = v.object({
  peerId: v.string(),
  peerName: v.string(),
  email: v.string(),
  accessCode: v.string(),
  stays: v.array(v.object({ from: v.number(), to: v.nullable(v.number()) })),
  isHost: v.boolean(),
  isCoHost: v.boolean(),
  isWebinarPresenter: v.boolean(),
  isKickedOut: v.boolean(),
  totalHandRaised: v.number(),
});
/** One person at one taking place of an event, however often they came and went. */
export interface Visit extends v.InferOutput<typeof visit> {}

export const occurrence = v.object({ startTime: v.number(), endTime: v.nullable(v.number()), visits: v.array(visit) });
export interface Occurrence extends v.InferOutput<typeof occurrence> {}
