/*
 * Edits an HTML layer in three ways that all end in studio.update: through its marked text fields,
 * its animation timing, or the raw source. The source string is the one record of the texts. The
 * words getter parses fields out of it, and setHtmlField writes a changed text back into it, after
 * which the next read parses the new source. Timing is kept apart from the source, in
 * animationTiming, and its section appears only when timingOf finds a timing. Leaving a panel or
 * the source box ends the current step of the studio's history.
 */
import { ChangeDetectionStrategy, Component, inject, Input, type OnInit } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatTooltip } from "@angular/material/tooltip";
import { FieldPanel, type PanelChange, type PanelField } from "../../../../core/look/field-panel.ts";
import { nameInitial } from "../../../../core/look/name-initial.ts";
import { timingOf } from "../../html/html-layer.ts";
import { findEditableFields, readFieldText, withFieldText } from "../../html/overlay-fields.ts";
import { parseOverlayHtml } from "../../html/overlay-html.ts";
import { type ElementOf, normalizeAnimationTiming } from "../../stream-element.ts";
import { StreamStudio } from "../stream-studio.ts";
import { FoldSection } from "../../../fold-section.ts";

/** The text of an element's fields, for the panel. */
function wordsOf(html: string) {
  // The id found in the markup becomes the field's key, which setHtmlField later uses to find the
  // same place in the source.
  const found = findEditableFields(parseOverlayHtml(html));
  const fields = found.map(({ id, label, multiline }): PanelField =>
    multiline ? { kind: "area", key: id, label, rows: 2 } : { kind: "text", key: id, label },
  );
  // The source is returned along with what was read from it, so the words getter can tell whether
  // this result still fits the element.
  return { html, fields, values: Object.fromEntries(found.map(({ id, element }) => [id, readFieldText(element)])) };
}

const seconds = (key: string, label: string): PanelField => ({
  kind: "number",
  key,
  label,
  least: 0,
  most: 3600,
  unit: "s",
  isHalf: true,
});
const playback: PanelField = {
  kind: "choice",
  key: "playback",
  label: "Playback",
  isHalf: true,
  options: [
    { value: "repeat", text: "Repeat" },
    { value: "once", text: "Play once" },
  ],
};

/** The properties of an HTML layer: its text, when it plays, and its source. */
@Component({
  selector: "html-properties",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FieldPanel, FoldSection, FormsModule, MatButton, MatFormFieldModule, MatIcon, MatInput, MatTooltip],
  styles: `
    .replay {
      display: flex;
      align-items: center;
      gap: 8px;
    }
    textarea {
      font:
        0.75rem/1.125rem ui-monospace,
        monospace;
      white-space: pre;
    }
  `,
  template: `
    @let data = element.data;
    @if (words.fields.length) {
      <fold-section label="Content">
        <p class="muted">Edit the text below to update your overlay.</p>
        <field-panel
          [fields]="words.fields"
          [values]="words.values"
          (changed)="setHtmlField($event)"
          (left)="studio.history.endStep()"
        />
      </fold-section>
    }
    @if (timing; as timing) {
      <fold-section label="Animation timing">
        <field-panel
          [fields]="timing.playOnce ? timesOnce : times"
          [values]="timing"
          (changed)="setAnimationTiming($event)"
          (left)="studio.history.endStep()"
        />
        <div class="replay">
          <span class="grow muted">{{ timing.summary }}</span>
          <button
            matButton="tonal"
            class="vimo-small"
            matTooltip="Play it here from its beginning"
            (click)="studio.replay(element.id)"
          >
            <mat-icon>refresh</mat-icon>Replay
          </button>
        </div>
      </fold-section>
    }
    <fold-section label="HTML + CSS" [isOpen]="isSourceOpen">
      <mat-form-field>
        <mat-label>Source</mat-label>
        <textarea
          matInput
          rows="16"
          spellcheck="false"
          autocapitalize="off"
          autocomplete="off"
          [ngModel]="data.html"
          (ngModelChange)="studio.update({ data: { html: $event } }, 'source')"
          (blur)="studio.history.endStep()"
        ></textarea>
      </mat-form-field>
      <p class="muted">
        Paste a snippet or an HTML document, with CSS inside &lt;style&gt; tags. CSS keyframe animations play in your
        draft, then on stream after applying. Design sizes use a 1920 × 1080 frame.
      </p>
      <p class="muted">
        Use inline SVG or data: images for graphics. JavaScript, embeds and external resources are not supported.
      </p>
    </fold-section>
  `,
})
export class HtmlProperties implements OnInit {
  readonly studio = inject(StreamStudio);
  @Input({ required: true }) element!: ElementOf<"html">;
  readonly timesOnce = [seconds("delaySeconds", "Start after"), playback];
  /**
   * Takes over the fields of timesOnce, which must therefore be declared before it. The pause is
   * left out there because a card that plays once has nothing to pause between.
   */
  readonly times = [...this.timesOnce, seconds("repeatDelaySeconds", "Pause between")];
  /** Whether the source is shown. At first only if there is no text to edit. */
  isSourceOpen = false;
  /**
   * The last parsed result, kept until the element's source differs from its html.
   */
  #words = wordsOf("");

  /**
   * This waits for ngOnInit because the element input isn't set yet in the constructor or the
   * field initialisers. It runs once, so later edits that add or remove text fields don't open or
   * close the section.
   */
  ngOnInit() {
    this.isSourceOpen = !this.words.fields.length;
  }

  /**
   * The template reads this several times in one check, and parsing each time would be wasteful.
   * Comparing the source strings also makes the cache follow a switch to another element, and the
   * panel keeps getting the same fields array while nothing has changed.
   */
  get words() {
    const { html } = this.element.data;
    if (html !== this.#words.html) this.#words = wordsOf(html);
    return this.#words;
  }

  /** The times of a card, even if its source was changed. */
  get timing() {
    const timing = timingOf(this.element.data);
    if (!timing) return null;
    const { delaySeconds, cycleSeconds, repeatDelaySeconds, playOnce } = timing;
    // Builds the summary piece by piece and leaves out a delay or pause of zero. A delay of 2, a
    // cycle of 6.5 and a pause of 3 give "Wait 2s, play 6.5s, pause 3s, repeat". Without a delay
    // and played once, it is "Play 6.5s, once".
    const parts = [
      delaySeconds ? `Wait ${short(delaySeconds)}, play ${short(cycleSeconds)}` : `Play ${short(cycleSeconds)}`,
      ...(playOnce ? ["once"] : [...(repeatDelaySeconds ? [`pause ${short(repeatDelaySeconds)}`] : []), "repeat"]),
    ];
    // The choice field works with the strings "once" and "repeat", so the boolean is translated
    // here and turned back in setAnimationTiming.
    return { ...timing, playback: playOnce ? "once" : "repeat", summary: parts.join(", ") };
  }

  setHtmlField({ key, value }: PanelChange) {
    // These are still the texts from before the change. Comparing the old initials with those made
    // from the old name shows whether somebody has set their own. A card without an initials field
    // gives undefined here, which never equals a string, so the second replacement is skipped.
    const { values } = this.words;
    let html = withFieldText(this.element.data.html, key, String(value));
    // The speaker's initials follow the name until somebody changes them.
    if (key === "speaker-name" && values["speaker-initials"] === initialsOf(values[key]))
      html = withFieldText(html, "speaker-initials", initialsOf(value));
    this.studio.update({ data: { html } }, key);
  }

  setAnimationTiming({ key, value }: PanelChange) {
    // The playback key belongs to the panel alone and must become playOnce before it is merged.
    const change = key === "playback" ? { playOnce: value === "once" } : { [key]: value };
    // The change is spread last so that it wins over the current value. Starting from timingOf
    // means the other times are carried along, and normalising comes after the merge so that it
    // sees the times together.
    const animationTiming = normalizeAnimationTiming({ ...timingOf(this.element.data), ...change });
    this.studio.update({ data: { animationTiming } });
  }
}

/**
 * This constant and the next stand below the class, which works because they are called from its
 * methods, after the module has been evaluated.
 */
const initialsOf = (name: unknown) => nameInitial(String(name)).toUpperCase();
/**
 * Rounds to hundredths and drops trailing zeros: 1.256 becomes "1.26s" and 2 becomes "2s".
 */
const short = (time: number) => `${String(Math.round(100 * time) / 100)}s`;
