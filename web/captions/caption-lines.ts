import type { ReceivedCaption } from "../../protocol/room/captions.ts";

/** One sentence of the transcript. */
export interface CaptionEntry {
  id: string;
  peerId: string;
  peerName: string;
  message: string;
  /** When it began, by the room's clock. */
  time: number;
  group_id: string | null;
  /** Whether it is finished. */
  isFinal: boolean;
}

/** What the caption bar shows of one speaker. */
export type LiveCaptionLine = Omit<CaptionEntry, "id" | "isFinal">;

export const keyOfLine = ({ peerId, id }: Pick<CaptionEntry, "peerId" | "id">) => `${peerId} ${id}`;

/** Adds what somebody says to the transcript, or updates their sentence there. Returns whether anything is new. */
export function takeCaption(entries: CaptionEntry[], said: ReceivedCaption) {
  const { id, peerId, peerName, text: message, is_final: isFinal, time, group_id } = said;
  const index = entries.findLastIndex((entry) => entry.id === id && entry.peerId === peerId);
  const known = entries[index];
  if (known?.isFinal) return false;
  if (!message)
    entries.splice(index, known ? 1 : 0); // it was no speech
  else if (known) Object.assign(known, { message, isFinal });
  else {
    const before = entries.findLastIndex((entry) => entry.time <= time);
    entries.splice(before + 1, 0, { id, peerId, peerName, message, time, group_id, isFinal });
  }
  return true;
}
