/*
 * Holds the pictures and the video of one question until it is saved, and then sends what changed.
 * A slot can have a new file with a local address for its preview, a stored file on the platform,
 * a mark that the stored one is to go, and a problem to show. Choosing checks and shrinks a file
 * before it replaces the old one; sending first announces the changes and then uploads file by
 * file. Local addresses are released through one helper, which the other methods use before they
 * put something else in a slot.
 */
import { inject, Service } from "@angular/core";
import type { QuestionMediaItem } from "../../../protocol/rest/question-media.ts";
import { type MediaSlot, mediaSlots, type TriviaQuestion } from "../../../protocol/trivia-question.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { smallerPicture } from "../../core/smaller-picture.ts";
import { QuestionBankRemote } from "../question-bank-remote.ts";
import { fileProblem, hasScript, slotRules } from "./media-rules.ts";
import { type SlotMedia, slotsOf } from "./slot-media.ts";

const unreadable = "Please verify your selected file.";

/** Pictures and video of the question that is being written. */
@Service()
export class MediaSlots {
  readonly #remote = inject(QuestionBankRemote);
  slots = slotsOf(null);
  /** The video's length in whole seconds. */
  videoLength = 0;

  get problems() {
    // An empty problem means that the slot is fine.
    return mediaSlots.filter((slot) => this.slots[slot].problem);
  }

  /** Whether anything differs from what the platform has. */
  get isChanged() {
    return Object.values(this.slots).some(({ file, isRemoved }) => file !== null || isRemoved);
  }

  get hasVideo() {
    return this.has("questionTextVideo");
  }

  has(slot: MediaSlot) {
    const { address, isStored } = this.slots[slot];
    // The address stands for a file chosen here, isStored for one that the platform has.
    return !!address || isStored;
  }

  videoTypeOf(question: TriviaQuestion | null) {
    const { file, isStored } = this.slots.questionTextVideo;
    // A new file comes before a stored one, because it will replace it. The result is null when
    // there is neither.
    return file ? "local" : isStored ? question?.questionVideoMediaType : null;
  }

  /** Takes a file. One that can't be used leaves what was there. */
  async choose(name: MediaSlot, file: File) {
    const media = this.slots[name];
    const rules = slotRules[name];
    // Set on every choice, so a fitting file also clears the problem of the one before.
    media.problem = fileProblem(rules, file);
    if (media.problem) return;
    try {
      if (file.type.includes("svg") && hasScript(await file.text())) {
        media.problem = "This drawing has a script in it. Save it as a picture, and choose that.";
        return;
      }
      // Videos stay as they are. This can fail on a broken picture, so it comes before the old
      // file is dropped.
      const chosen = rules.isVideo ? file : (await smallerPicture(file)).file;
      this.#drop(media);
      // The original name is kept, even when the picture has been made smaller.
      Object.assign(media, { file: chosen, fileName: file.name, address: URL.createObjectURL(chosen) });
    } catch {
      media.problem = unreadable;
    }
  }

  /** Removes a file that the browser can't show. */
  fail(name: MediaSlot) {
    const media = this.slots[name];
    this.#drop(media);
    media.problem = unreadable;
  }

  remove(name: MediaSlot) {
    const media = this.slots[name];
    this.#drop(media);
    // The new values are worked out before any is assigned, so isRemoved still sees the old
    // isStored. A file that was never sent leaves no mark, as the platform has nothing to remove;
    // a mark from before is kept.
    Object.assign(media, { isRemoved: media.isRemoved || media.isStored, isStored: false, problem: "" });
  }

  /** Sends the changes, first removals and then new files. After a failure, only the rest is sent again. */
  async send(questionId: string) {
    const entries = Object.entries(this.slots) as [MediaSlot, SlotMedia][];
    // Slots with neither a new file nor a removal are left out. In the list, img is an empty
    // object for a new file and null for a removal.
    const items = entries
      .filter(([, { file, isRemoved }]) => file ?? isRemoved)
      .map(([slot, { file, fileName }]): QuestionMediaItem => ({
        img: file && {},
        imagebasedon: slot,
        imagefilename: fileName || null,
        starttimeduration: null,
        endtimeduration: null,
      }));
    if (items.length) await this.#remote.updateQuestionImage(questionId, items);
    for (const [slot, media] of entries) {
      // Cleared once the list has been accepted, so that saving again doesn't announce this
      // removal twice.
      media.isRemoved = false;
      if (!media.file) continue;
      const form = new FormData();
      const texts = { questionId, imagebasedon: slot, starttimeduration: "null", endtimeduration: "null" };
      for (const [name, text] of Object.entries(texts)) form.set(name, text);
      form.set("file", media.file, media.fileName); // last, as the platform reads it once it knows the rest
      try {
        await this.#remote.uploadImg(form);
      } catch (error) {
        const reason = reasonOf(error, "Check your connection, then save again.");
        throw new Error(`The question is saved, but “${media.fileName}” could not be sent. ${reason}`, {
          cause: error,
        });
      }
      // Without its file, this slot is skipped when the host saves again. If the second of three
      // uploads fails, the next attempt starts with the second.
      this.#drop(media);
      media.isStored = true;
    }
  }

  /** Forgets all changes. */
  discard() {
    for (const media of Object.values(this.slots)) this.#drop(media);
  }

  #drop(media: SlotMedia) {
    // The browser keeps the file in memory until its address is revoked, so this must happen
    // before the address is forgotten.
    if (media.address) URL.revokeObjectURL(media.address);
    Object.assign(media, { file: null, fileName: "", address: "" });
  }
}
