/*
 * Holds the tables and conversions behind the properties of the selected element: edges to align
 * to, moves in the stack, and the fields for place, size, rotation and opacity. The element is not
 * an input here; placeFieldsOf and placeOf are given it, while changePlace leaves the choice of
 * element to the studio. The data holds positions, sizes and opacity as fractions but the panel
 * works in percent, so placeOf and changePlace must use matching scales for each key.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { FieldPanel, type PanelChange, type PanelField } from "../../../../core/look/field-panel.ts";
import { Named } from "../../../../core/look/named.ts";
import type { StackingMove } from "../../design-draft.ts";
import type { StreamElement } from "../../stream-element.ts";
import { LayerSwitches } from "../layer-switches.ts";
import { type Edge, StreamStudio } from "../stream-studio.ts";
import { badgeFields } from "./element-fields.ts";
import { FoldSection } from "../../../fold-section.ts";
import { HtmlProperties } from "./html-properties.ts";
import { ImageProperties } from "./image-properties.ts";
import { TextProperties } from "./text-properties.ts";

/**
 * Keeps one decimal: 0.3333 becomes 33.3 and 0.125 becomes 12.5. Only the displayed number is
 * rounded, and the stored fraction stays exact until the field is edited.
 */
const percent = (part: number) => Math.round(part * 1000) / 10;

const place = (key: string, label: string, least: number, step: number): PanelField => ({
  kind: "number",
  key,
  label,
  least,
  most: 200,
  step,
  unit: "%",
  isHalf: true,
});
/**
 * X and Y may be negative, so an element can start before the left or top edge. Width and height
 * begin at 1, which keeps the fields from offering an empty or reversed box.
 */
const placeFields = [
  place("x", "X", -100, 0.5),
  place("y", "Y", -100, 0.5),
  place("w", "W", 1, 1),
  place("h", "H", 1, 1),
];
const angle: PanelField = { kind: "slider", key: "rotation", label: "Rotation", least: 0, most: 359, unit: "°" };
const opacity: PanelField = { kind: "slider", key: "opacity", label: "Opacity", least: 0, most: 100, unit: "%" };

/** The properties of the selected element. */
@Component({
  selector: "layer-properties",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FieldPanel,
    FoldSection,
    HtmlProperties,
    ImageProperties,
    LayerSwitches,
    MatButton,
    MatIcon,
    MatIconButton,
    Named,
    TextProperties,
  ],
  templateUrl: "./layer-properties.html",
  styleUrl: "./layer-properties.css",
})
export class LayerProperties {
  readonly studio = inject(StreamStudio);
  readonly badgeFields = badgeFields;
  readonly edges: readonly { edge: Edge; icon: string; name: string }[] = [
    { edge: "left", icon: "align_horizontal_left", name: "Align left" },
    { edge: "center", icon: "align_horizontal_center", name: "Centre horizontally" },
    { edge: "right", icon: "align_horizontal_right", name: "Align right" },
    { edge: "top", icon: "align_vertical_top", name: "Align top" },
    { edge: "middle", icon: "align_vertical_center", name: "Centre vertically" },
    { edge: "bottom", icon: "align_vertical_bottom", name: "Align bottom" },
  ];
  readonly moves: readonly { move: StackingMove; icon: string; label: string; isUp: boolean }[] = [
    { move: "front", icon: "flip_to_front", label: "To front", isUp: true },
    { move: "back", icon: "flip_to_back", label: "To back", isUp: false },
    { move: "forward", icon: "arrow_upward", label: "Forward", isUp: true },
    { move: "backward", icon: "arrow_downward", label: "Backward", isUp: false },
  ];

  /** The fields for an element's place, of which a locked one has only the opacity. */
  placeFieldsOf = ({ locked }: StreamElement) => (locked ? [opacity] : [...placeFields, angle, opacity]);

  /**
   * Gives values for the full set of fields, even for a locked element. Which of them appear is up
   * to placeFieldsOf. Rotation is stored in the unit of its slider and passes through unchanged.
   */
  placeOf = ({ x, y, w, h, rotation, opacity }: StreamElement) => ({
    x: percent(x),
    y: percent(y),
    w: percent(w),
    h: percent(h),
    rotation,
    opacity: Math.round(100 * opacity),
  });

  /**
   * Undoes the scaling of placeOf for one key: an X of 12.5 is stored as 0.125 and an opacity of
   * 80 as 0.8, but a rotation of 90 stays 90. The two sliders also pass their key to update, as
   * they send many changes during one drag, while the number fields pass null.
   */
  changePlace({ key, value }: PanelChange) {
    const isSlider = key === "rotation" || key === "opacity";
    this.studio.update({ [key]: key === "rotation" ? value : Number(value) / 100 }, isSlider ? key : null);
  }
}
