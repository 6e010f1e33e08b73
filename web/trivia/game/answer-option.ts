/*
 * Draws one answer option and decides whether a question's options are too long to stand side by
 * side. The component sits on an existing element by attribute, so the same look serves a real
 * button and a plain box; pointer and hover styles apply only to an enabled button. The letter
 * picks the colour of its badge, and the mark sets the class for the background and, for right or
 * wrong, an icon with a spoken label.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { type AnswerLetter, answerLetters, optionOf } from "../../../protocol/trivia-question.ts";

/** `rest`: neither chosen nor right, once the answer is known. */
export type OptionMark = "chosen" | "right" | "wrong" | "rest" | null;

/**
 * Kept as a live query: "matches" is read at each call of hasLongOption, so a resized or turned
 * screen counts the next time.
 */
const phone = matchMedia("(max-width: 599px)");

/** Whether options need a line each: side by side, many words would push others out of sight, and a long one breaks. */
export function hasLongOption(question: Parameters<typeof optionOf>[0]) {
  // Long means over 40 characters in all, or one unbroken run of 9 on a phone and 12 elsewhere.
  // "Amsterdam" has 9, so it is long only on a phone; "Photosynthesis" has 14 and is long on both.
  // The s flag lets line breaks count as characters, and u counts an emoji outside the basic range
  // as one character, not two.
  const long = phone.matches ? /^.{41}|\S{9}/su : /^.{41}|\S{12}/su;
  // One long option is enough, as the layout is chosen for the whole question. Without a g flag
  // the pattern keeps no position between tests, so it can be reused for each letter.
  return answerLetters.some((letter) => long.test(optionOf(question, letter)));
}

/** One of a question's options: a button for players, or a box for everybody else. */
@Component({
  selector: "[answerOption]",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  template: `
    <span class="letter">{{ letter }}</span>
    <span class="text" dir="auto"><ng-content /></span>
    <ng-content select="question-media" />
    @if (mark === "right") {
      <mat-icon class="fill" aria-label="Right answer" aria-hidden="false">check_circle</mat-icon>
    } @else if (mark === "wrong") {
      <mat-icon class="fill" aria-label="Wrong answer" aria-hidden="false">cancel</mat-icon>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-3);
      min-width: 0;
      min-height: var(--option-height, 92px);
      padding: var(--option-padding, var(--vimo-space-3) var(--vimo-space-4));
      border: 0;
      border-radius: var(--mat-sys-corner-medium);
      background: var(--mat-sys-surface-container);
      color: var(--mat-sys-on-surface);
      font: var(--option-font, var(--mat-sys-title-medium));
      text-align: start;
      transition: background-color var(--vimo-base) var(--vimo-ease);
    }
    :host(button:enabled) {
      cursor: pointer;
    }
    :host(button:enabled:hover:not(.chosen, .right, .wrong)) {
      background: var(--mat-sys-surface-container-high);
    }
    .letter {
      display: grid;
      flex: none;
      place-items: center;
      width: var(--option-letter, 40px);
      height: var(--option-letter, 40px);
      border-radius: var(--mat-sys-corner-small);
      background: var(--vimo-answer-a);
      color: var(--vimo-on-answer);
      font-weight: 700;
    }
    :host([data-letter="B"]) .letter {
      background: var(--vimo-answer-b);
    }
    :host([data-letter="C"]) .letter {
      background: var(--vimo-answer-c);
    }
    :host([data-letter="D"]) .letter {
      background: var(--vimo-answer-d);
    }
    .text {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    mat-icon {
      --vimo-icon: 24px;
      flex: none;
    }
    /* In the corner, as long words need the width */
    @media (max-width: 1279px) {
      :host {
        position: relative;
      }
      mat-icon {
        --vimo-icon: 20px;
        position: absolute;
        top: -4px;
        inset-inline-end: -4px;
      }
    }
    :host(.chosen) {
      background: var(--vimo-answer-chosen);
      color: #fff;
    }
    :host(.right) {
      background: var(--vimo-answer-correct);
      color: #fff;
    }
    :host(.wrong) {
      background: var(--vimo-answer-wrong);
      color: #fff;
    }
    :host(:is(.chosen, .right, .wrong)) .letter {
      background: #fff;
    }
    :host(.rest) {
      opacity: 0.68;
    }
  `,
  host: {
    "[attr.data-letter]": "letter",
    "[class.chosen]": "mark === 'chosen'",
    "[class.right]": "mark === 'right'",
    "[class.wrong]": "mark === 'wrong'",
    "[class.rest]": "mark === 'rest'",
  },
})
export class AnswerOption {
  /**
   * The "A" only satisfies the type; a template has to pass a letter.
   */
  @Input({ required: true }) letter: AnswerLetter = "A";
  /**
   * With null the option stays plain and shows no icon.
   */
  @Input() mark: OptionMark = null;
}
