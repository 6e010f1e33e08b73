import { hasMedia, type MediaSlot, mediaSlots, type TriviaQuestion } from "../../../protocol/trivia-question.ts";

/** What a question has in one place, and what becomes of it with the next save. */
export interface SlotMedia {
  /** Chosen here, and not sent yet. */
  file: Blob | null;
  fileName: string;
  /** Of the chosen file, for the preview. */
  address: string;
  /** The platform has one. */
  isStored: boolean;
  /** What is stored goes with the next save. */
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
