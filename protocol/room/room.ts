import type * as v from "valibot";
import { audience } from "./audience.ts";
import { campusTrivia } from "./campus-trivia.ts";
import { captions } from "./captions.ts";
import { chat } from "./chat.ts";
import { consumers } from "./consumers.ts";
import { cricket } from "./cricket.ts";
import { documents } from "./documents.ts";
import { floor } from "./floor.ts";
import { gaming } from "./gaming.ts";
import { groupSwitches } from "./group-switches.ts";
import { groups } from "./groups.ts";
import { hearing } from "./hearing.ts";
import type { PayloadArguments, RoomRequest } from "./message.ts";
import { peers } from "./peers.ts";
import { polls } from "./polls.ts";
import { producers } from "./producers.ts";
import { questions } from "./questions.ts";
import { randomSet } from "./random-set.ts";
import { reactions } from "./reactions.ts";
import { recording } from "./recording.ts";
import { roles } from "./roles.ts";
import { session } from "./session.ts";
import { songs } from "./songs.ts";
import { tournament } from "./tournament.ts";
import { trivia } from "./trivia.ts";
import { watchParty } from "./watch-party.ts";
import { webinar } from "./webinar.ts";
import { whiteboard } from "./whiteboard.ts";

/** Every topic of a room, lowest first. */
const topics = [
  session,
  peers,
  producers,
  groups,
  groupSwitches,
  hearing,
  audience,
  consumers,
  recording,
  whiteboard,
  roles,
  floor,
  reactions,
  chat,
  captions,
  polls,
  questions,
  documents,
  trivia,
  campusTrivia,
  randomSet,
  watchParty,
  cricket,
  songs,
  webinar,
  gaming,
  tournament,
] as const;

type Topic = (typeof topics)[number];
type Merged<T> = (T extends unknown ? (value: T) => void : never) extends (value: infer All) => void ? All : never;
type RequestSchemas = Merged<Topic["requests"]>;
type NotificationSchemas = Merged<Topic["notifications"]>;

export const roomRequests = Object.assign({}, ...topics.map((topic) => topic.requests)) as RequestSchemas;
export const roomNotifications = Object.assign(
  {},
  ...topics.map((topic) => topic.notifications),
) as NotificationSchemas;
export const roomSnapshot = Object.assign({}, ...topics.map((topic) => topic.snapshot)) as Merged<Topic["snapshot"]>;

export type RequestName = keyof RequestSchemas;
export type RequestOf<N extends RequestName> = RequestSchemas[N] extends RoomRequest ? RequestSchemas[N] : never;
export type RequestArguments<N extends RequestName> = PayloadArguments<RequestOf<N>>;

export type NotificationName = keyof NotificationSchemas;
export type NotificationData<N extends NotificationName> = v.InferOutput<NotificationSchemas[N]>;
/** Handlers of a topic, which names only what it wants to hear. Several topics may hear the same notification. */
export type NotificationHandlers = { readonly [N in NotificationName]?: (data: NotificationData<N>) => void };

/** The room's state, as a join brings it. A part that can't be read is absent: only its feature suffers. */
export type RoomSnapshot = { readonly [N in keyof typeof roomSnapshot]?: v.InferOutput<(typeof roomSnapshot)[N]> };

/** The name of the event with which the back end sends `{ type, data }`. */
export const SOCK_NOTIFICATION = "SOCK_NOTIFICATION";
/** The type of a notification whose data is a list of others. */
export const SEVERAL_NOTIFICATIONS = "several";
