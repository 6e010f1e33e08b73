import { RecordAccessRole } from "../enumerations.ts";
import { isPrivate, type PollQuestionBank } from "../poll-record.ts";
import type { PeerRecord } from "./peer-record.ts";

export type Leader = Pick<PeerRecord, "isHost" | "isCoHost">;
type Panelist = Leader & Pick<PeerRecord, "isWebinarPresenter">;

/** Whether somebody runs the event: its host, or another one. */
export const leads = (person: Leader | null | undefined) =>
  // eslint-disable-next-line no-restricted-syntax -- the one place
  !!person && (person.isHost || person.isCoHost);

/** Whether somebody runs the event or presents in it. All others are a webinar's audience. */
export const isPanelist = (person: Panelist | null | undefined) =>
  !!person && (leads(person) || person.isWebinarPresenter);

type Speaker = Leader & Pick<PeerRecord, "id" | "iGroupId" | "isCricketStudioBroadcaster" | "isStudioActor">;
type Floor = "lead" | "stage" | "cast" | "microphone";

/** Why somebody may speak to the others, whatever hosts have switched off for all. */
export function floorOf(person: Speaker, { stageId, micPeerId }: { stageId: string | null; micPeerId: string | null }) {
  const floor: Floor[] = [];
  if (leads(person)) floor.push("lead");
  if (stageId !== null && person.iGroupId === stageId) floor.push("stage");
  if (person.isCricketStudioBroadcaster || person.isStudioActor) floor.push("cast"); // in a watch party they need no stage
  if (person.id === micPeerId) floor.push("microphone");
  return floor;
}

/** Whether somebody has the floor. The passed microphone is only for the voice. */
export const hasFloor = (floor: readonly Floor[], sends: "sound" | "video") =>
  floor.some((by) => sends === "sound" || by !== "microphone");

/** Whether somebody is outside a locked lobby's door, until a host lets them in. */
export const isOutside = (person: Leader | null, groupId: string | null, lockLobby: boolean) =>
  lockLobby && groupId === null && !leads(person);

/** Whether somebody may record without asking a host. */
export const mayRecord = (person: (Panelist & Pick<PeerRecord, "recordingRole">) | null) =>
  isPanelist(person) || person?.recordingRole === RecordAccessRole.Access;

/** Whether somebody may know who voted for what. A webinar's audience may not even know itself. */
export const mayKnowVoters = (me: Panelist | null, poll: PollQuestionBank, seesAll: boolean) =>
  isPanelist(me) || (seesAll && !isPrivate(poll));
