import { RecordAccessRole } from "../enumerations.ts";
import { isPrivate, type PollQuestionBank } from "../poll-record.ts";
import type { PeerRecord } from "./peer-record.ts";

/** What those read who were inside by a code that its host has ended. */
export const registrationRejected = "The host has rejected your registration.";

export type Leader = Pick<PeerRecord, "isHost" | "isCoHost">;
type Panelist = Leader & Pick<PeerRecord, "isWebinarPresenter">;

/** Host or co-host: runs the event. */
export const leads = (person: Leader | null | undefined) =>
  // eslint-disable-next-line no-restricted-syntax -- the one place
  !!person && (person.isHost || person.isCoHost);

/** Runs the event or presents in it. All others are a webinar's audience. */
export const isPanelist = (person: Panelist | null | undefined) =>
  !!person && (leads(person) || person.isWebinarPresenter);

type Speaker = Leader & Pick<PeerRecord, "id" | "iGroupId" | "isCricketStudioBroadcaster" | "isStudioActor">;
type Floor = "lead" | "stage" | "cast" | "microphone";

/** By what somebody speaks to the others, whatever hosts have switched off for all. */
export function floorOf(person: Speaker, { stageId, micPeerId }: { stageId: string | null; micPeerId: string | null }) {
  const floor: Floor[] = [];
  if (leads(person)) floor.push("lead");
  if (stageId !== null && person.iGroupId === stageId) floor.push("stage");
  if (person.isCricketStudioBroadcaster || person.isStudioActor) floor.push("cast"); // in a watch party they need no stage
  if (person.id === micPeerId) floor.push("microphone");
  return floor;
}

/** The passed microphone is for the voice alone. */
export const hasFloor = (floor: readonly Floor[], sends: "sound" | "video") =>
  floor.some((by) => sends === "sound" || by !== "microphone");

/** Before a locked lobby's door, until a host lets them in. */
export const isOutside = (person: Leader | null, groupId: string | null, lockLobby: boolean) =>
  lockLobby && groupId === null && !leads(person);

/** Without asking a host. */
export const mayRecord = (person: (Panelist & Pick<PeerRecord, "recordingRole">) | null) =>
  isPanelist(person) || person?.recordingRole === RecordAccessRole.Access;

/** Who voted for what, and how many did. A webinar's audience may not know itself: then it doesn't see all. */
export const mayKnowVoters = (me: Panelist | null, poll: PollQuestionBank, seesAll: boolean) =>
  isPanelist(me) || (seesAll && !isPrivate(poll));
