import { hasMedia, type MediaSlot, mediaSlots, type TriviaQuestion } from "../../../protocol/trivia-question.ts";

/** What a slot of a question has, and what the next save does with it. */
export interface SlotMedia {
  /** A file that was chosen here and isn't sent yet. */
  file: Blob | null;
  fileName: string;
  /** The chosen file's address, for the preview. */
  address: string;
  /** Whether the platform has a file. */
  isStored: boolean;
  /** Whether the next save removes the stored file. */
  isRemoved: boolean;
  problem: string;
}
export type Slots = Record<MediaSlot, SlotMedia>;

const slotOf = (isStored: boolean): SlotMedia => ({
  file: null,
  fileName: "",
  address: "",
  isStored,
  isRemoved: false,
  problem: "",
});
export const slotsOf = (question: TriviaQuestion | null) =>
  Object.fromEntries(mediaSlots.map((slot) => [slot, slotOf(!!question && hasMedia(question, slot))])) as Slots;
