/*
 * Links one slot of the question form to the shared MediaSlots, which keeps the files, and to the
 * QuestionEditor, which has to hear of changes. The slot input selects both the rules and the
 * state that are shown. Choosing, removing and failing follow one order: first the slot changes,
 * then the editor is told.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import type { MediaSlot } from "../../../protocol/trivia-question.ts";
import { Named } from "../../core/look/named.ts";
import { QuestionPicture } from "../media/question-media.ts";
import { QuestionVideo } from "../media/question-media-video.ts";
import { acceptedBy, slotRules } from "./media-rules.ts";
import { MediaSlots } from "./media-slots.ts";
import { QuestionEditor } from "./question-editor.ts";

/** Chooses, shows and removes a question's picture or video: as a tile, or `small` beside an option's text. */
@Component({
  selector: "media-slot",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, Named, QuestionPicture, QuestionVideo],
  templateUrl: "./media-slot.html",
  styleUrl: "./media-slot.css",
  host: { "[class.small]": "small" },
})
export class MediaSlotComponent {
  readonly media = inject(MediaSlots);
  readonly editor = inject(QuestionEditor);
  @Input({ required: true }) slot: MediaSlot = "questionText";
  @Input() small = false;

  get rules() {
    return slotRules[this.slot];
  }

  get accepted() {
    return acceptedBy(this.rules);
  }

  get state() {
    // Read on each access and not stored, because MediaSlots may replace its slots for another
    // question.
    return this.media.slots[this.slot];
  }

  /** Takes the chosen file. The same one can be chosen again. */
  async choose(input: HTMLInputElement) {
    const [file] = input.files ?? [];
    input.value = "";
    if (!file) return;
    // Awaited so that the editor sees the finished slot. A refused file doesn't throw but leaves a
    // problem there, so the editor is told of that too.
    await this.media.choose(this.slot, file);
    this.editor.mediaChanged();
  }

  remove() {
    this.media.remove(this.slot);
    this.editor.mediaChanged();
  }

  fail() {
    this.media.fail(this.slot);
    this.editor.mediaChanged();
  }

  keepLength({ duration }: HTMLVideoElement) {
    // Rounded down: a video of 12.9 seconds counts as 12.
    this.media.videoLength = Math.floor(duration);
  }
}
