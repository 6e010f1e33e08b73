/*
 * Edits a text element through style presets, format buttons and field panels. Presets and format
 * buttons send a partial change straight to studio.update. Panel edits pass through change, where
 * textChange translates the value before the studio's changeData receives it. The field lists of
 * the sections are computed from the element's current data, so switching on a shadow or gradient
 * brings up its further fields. Each preset button carries a small canvas, on which TextSample
 * draws the style with the same paintText function used for texts elsewhere.
 */
import { ChangeDetectionStrategy, Component, Directive, ElementRef, inject, Input, type OnInit } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { FieldPanel, type PanelChange, type PanelField } from "../../../../core/look/field-panel.ts";
import { Named } from "../../../../core/look/named.ts";
import { bitmapOf } from "../../../mix/painting.ts";
import { createTextElement, type ElementOf, type TextData, weightOf } from "../../stream-element.ts";
import { paintText } from "../../text-painting.ts";
import { StreamStudio } from "../stream-studio.ts";
import {
  colourFields,
  outlineFields,
  textChange,
  textValues,
  typographyFields,
  weighing,
  writingFields,
} from "./element-fields.ts";
import { FoldSection } from "../../../fold-section.ts";
import { TEXT_STYLE_PRESETS } from "./text-styles.ts";

/**
 * One format button. Both functions work from the data they are given, so the button holds no
 * state that could differ from the element.
 */
interface Format {
  icon: string;
  name: string;
  isOn: (data: TextData) => boolean;
  /**
   * Returns just the properties to change, already set to their new values.
   */
  change: (data: TextData) => Partial<TextData>;
}
/**
 * Alignment is a choice of three and not a toggle: clicking the active one sets the same value
 * again, and no button turns alignment off.
 */
const aligning = (align: TextData["align"], icon: string, name: string): Format => ({
  icon,
  name,
  isOn: (data) => data.align === align,
  change: () => ({ align }),
});

/** Two letters in a text style, painted as in the stream. */
@Directive({ selector: "canvas[textSample]" })
export class TextSample implements OnInit {
  readonly #canvas = inject<ElementRef<HTMLCanvasElement>>(ElementRef).nativeElement;
  @Input({ required: true }) textSample!: Partial<TextData>;

  /**
   * Paints once, when the directive starts. A later change of the textSample input would not
   * repaint the canvas, which is enough for presets that are constants.
   */
  ngOnInit() {
    // These are the canvas's own pixels, 88 by 64 in the template below, while the styles show it
    // at 44 by 32. That leaves two pixels for each CSS pixel, for sharp letters on dense screens.
    const { width, height } = this.#canvas;
    // The order matters: defaults fill what a preset leaves out, the preset overrides them, and
    // the sample letters come last so that no style can replace them.
    const data = { ...createTextElement().data, ...this.textSample, text: "Aa" };
    const sample = bitmapOf({
      name: "",
      width,
      height,
      // Size, spacing and padding are fixed after the style's own values, so the letters are
      // equally large in each sample. The Label style's padding of 22, for instance, would take
      // much of a canvas 64 pixels high.
      paint: (context) => paintText(context, { ...data, fontSize: 42, letterSpacing: 0, padding: 0 }, width, height, 1),
    });
    // Hands the bitmap over to the canvas without copying it, after which the bitmap can't be used
    // again. If the browser gives no such context, the canvas stays blank and no error is thrown.
    this.#canvas.getContext("bitmaprenderer")?.transferFromImageBitmap(sample);
  }
}

@Component({
  selector: "text-properties",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FieldPanel, FoldSection, MatIconButton, MatIcon, MatTooltip, Named, TextSample],
  styles: `
    .looks {
      display: grid;
      grid-template-columns: repeat(5, minmax(0, 1fr));
      gap: 6px;
    }
    .looks button {
      display: grid;
      justify-items: center;
      gap: 2px;
      padding: 4px 0;
      border: 0;
      border-radius: 8px;
      background: var(--mat-sys-surface-container);
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-label-small);
      cursor: pointer;
    }
    .looks button:hover {
      background: var(--mat-sys-surface-container-high);
    }
    canvas {
      width: 44px;
      height: 32px;
    }
    .letters {
      display: flex;
      justify-content: space-between;
    }
  `,
  template: `
    @let data = element.data;
    <fold-section label="Content">
      <div class="looks" role="group" aria-label="Text style presets">
        @for (preset of presets; track preset.id) {
          <button
            type="button"
            [attr.aria-label]="'Apply ' + preset.name + ' text style'"
            [matTooltip]="'Use the ' + preset.name + ' style without changing your text'"
            (click)="studio.update({ data: preset.data })"
          >
            <canvas width="88" height="64" [textSample]="preset.data"></canvas>{{ preset.name }}
          </button>
        }
      </div>
      <field-panel
        [fields]="writingFields"
        [values]="values"
        (changed)="change(writingFields, $event)"
        (left)="studio.history.endStep()"
      />
      <div class="letters" role="group" aria-label="Text formatting">
        @for (one of formats; track one.icon) {
          <button
            matIconButton
            class="vimo-small"
            [named]="one.name"
            [attr.aria-pressed]="one.isOn(data)"
            (click)="studio.update({ data: one.change(data) })"
          >
            <mat-icon>{{ one.icon }}</mat-icon>
          </button>
        }
      </div>
    </fold-section>
    @for (section of sections; track section.label) {
      <fold-section [label]="section.label" [isOpen]="section.isOpen">
        @let fields = section.fields(data);
        <field-panel
          [fields]="fields"
          [values]="values"
          (changed)="change(fields, $event)"
          (left)="studio.history.endStep()"
        />
      </fold-section>
    }
  `,
})
export class TextProperties {
  readonly studio = inject(StreamStudio);
  @Input({ required: true }) element!: ElementOf<"text">;
  readonly presets = TEXT_STYLE_PRESETS;
  readonly writingFields = writingFields;
  /**
   * The template tracks these by icon, so no two may share one.
   */
  readonly formats: readonly Format[] = [
    {
      icon: "format_bold",
      name: "Bold",
      isOn: (data) => weightOf(data) >= 600,
      // Uses the same limit of 600 as isOn and weighing, so a click always flips the button. The
      // earlier weight isn't remembered: 800 goes to 400, and the next click gives 700.
      change: (data) => weighing(weightOf(data) >= 600 ? 400 : 700),
    },
    {
      icon: "format_italic",
      name: "Italic",
      isOn: ({ italic }) => italic,
      change: ({ italic }) => ({ italic: !italic }),
    },
    {
      icon: "format_underlined",
      name: "Underline",
      isOn: ({ underline }) => underline,
      change: ({ underline }) => ({ underline: !underline }),
    },
    aligning("left", "format_align_left", "Align text left"),
    aligning("center", "format_align_center", "Centre text"),
    aligning("right", "format_align_right", "Align text right"),
  ];
  /**
   * Each entry's fields is called with the current data. Typography has a fixed list and is
   * wrapped in a function to fit the same call. Labels serve as tracking keys, so they must
   * differ.
   */
  readonly sections = [
    { label: "Colour", isOpen: true, fields: colourFields },
    { label: "Typography", isOpen: false, fields: () => typographyFields },
    { label: "Outline and shadow", isOpen: false, fields: outlineFields },
  ];

  get values() {
    return textValues(this.element.data);
  }

  /**
   * The fields must be the list that the changed panel was showing. The raw change goes along with
   * its translation because the two can differ: turning on hasOutline becomes a strokeWidth of 2.
   */
  change(fields: readonly PanelField[], change: PanelChange) {
    this.studio.changeData(fields, change, textChange(change));
  }
}
