/*
 * Describes the fields that the property panels show for text, badge and image elements, and
 * translates between text data and panel values. Some lists are constants, while others are
 * functions of the element's data, because a switch or mode in the data decides which further
 * fields appear. For texts, textValues turns the data into values for the panel, and textChange
 * turns one edited value back into a partial change of the data. A key that exists just for the
 * panel must be handled in both.
 */
import { options, type PanelChange, type PanelField, type PanelValues } from "../../../../core/look/field-panel.ts";
import { type BadgeData, fontFamilies, type TextData, weightOf } from "../../stream-element.ts";

const pixels = (key: string, label: string, least: number, most: number, step = 1): PanelField => ({
  kind: "number",
  key,
  label,
  least,
  most,
  step,
  unit: "px",
  isHalf: true,
});
const colour = (key: string, label: string, isHalf = true): PanelField => ({ kind: "colour", key, label, isHalf });

/** Fields for what a text says, and in which font. */
export const writingFields: readonly PanelField[] = [
  { kind: "area", key: "text", label: "Text", rows: 3, placeholder: "Write something for your viewers" },
  { kind: "choice", key: "fontFamily", label: "Font", options: fontFamilies, isHalf: true },
  pixels("fontSize", "Size", 8, 400),
];

/**
 * The weights are offered as strings, "300" to "900", so the value given to the panel must be a
 * string too. See textValues, which converts it, and textChange, which makes it a number again.
 */
export const typographyFields: readonly PanelField[] = [
  {
    kind: "choice",
    key: "fontWeight",
    label: "Weight",
    isHalf: true,
    options: [300, 400, 500, 600, 700, 800, 900].map(String).map((weight) => ({ value: weight, text: weight })),
  },
  {
    kind: "choice",
    key: "textTransform",
    label: "Letter case",
    isHalf: true,
    options: options({ none: "As typed", uppercase: "CAPITALS", lowercase: "lowercase", capitalize: "Each Word" }),
  },
  pixels("letterSpacing", "Letter spacing", -2, 24, 0.5),
  {
    kind: "number",
    key: "lineHeight",
    label: "Line height",
    least: 0.8,
    most: 2.4,
    step: 0.05,
    unit: "×",
    isHalf: true,
  },
  {
    kind: "choice",
    key: "verticalAlign",
    label: "Vertical align",
    isHalf: true,
    options: options({ top: "Top", middle: "Middle", bottom: "Bottom" }),
  },
  pixels("padding", "Inner padding", 0, 200),
];

const angle: PanelField = {
  kind: "slider",
  key: "gradientAngle",
  label: "Angle",
  least: 0,
  most: 360,
  step: 5,
  unit: "°",
};
const groundOpacity: PanelField = {
  kind: "slider",
  key: "backgroundPercent",
  label: "Background opacity",
  least: 0,
  most: 100,
  unit: "%",
};

/**
 * The list is built from the current data, so it has to be asked for again after a change. A solid
 * text without a background gets three fields: Fill, Text colour and Background. A gradient text
 * with a background gets eight, as End colour, Angle, Colour, Corners and Background opacity join
 * them.
 */
export const colourFields = ({ fillMode, background }: TextData): readonly PanelField[] => {
  const isGradient = fillMode === "gradient";
  return [
    {
      kind: "segments",
      key: "fillMode",
      label: "Fill",
      options: options({ solid: "Solid colour", gradient: "Gradient" }),
    },
    colour("color", isGradient ? "Start colour" : "Text colour", isGradient),
    ...(isGradient ? [colour("gradientColor", "End colour"), angle] : []),
    { kind: "switch", key: "hasBackground", label: "Background" },
    ...(background ? [colour("background", "Colour"), pixels("radius", "Corners", 0, 200), groundOpacity] : []),
  ];
};

/**
 * A stroke width of 0 means no outline. Setting the Width field to 0 therefore does the same as
 * turning the switch off, and both outline fields disappear from the next list.
 */
export const outlineFields = ({ strokeWidth, shadow }: TextData): readonly PanelField[] => [
  { kind: "switch", key: "hasOutline", label: "Outline" },
  ...(strokeWidth ? [colour("strokeColor", "Outline colour"), pixels("strokeWidth", "Width", 0, 12, 0.5)] : []),
  { kind: "switch", key: "shadow", label: "Text shadow / glow" },
  ...(shadow
    ? [
        colour("shadowColor", "Shadow colour"),
        pixels("shadowBlur", "Blur", 0, 60),
        pixels("shadowOffsetX", "Offset X", -30, 30),
        pixels("shadowOffsetY", "Offset Y", -30, 30),
      ]
    : []),
];

/**
 * Adds the values that the panel needs in another form: the weight as a string, two switches
 * derived from the background and the stroke width, and the opacity in percent. Rounding hides
 * floating-point residue, as 100 * 0.29 gives 28.999999999999996 and is shown as 29.
 */
export const textValues = (data: TextData): PanelValues => ({
  ...data,
  fontWeight: String(weightOf(data)),
  hasBackground: data.background !== "",
  backgroundPercent: Math.round(100 * data.backgroundOpacity),
  hasOutline: data.strokeWidth > 0,
});

/**
 * Keeps the two properties for weight in agreement: 700 gives bold true, 400 gives bold false, and
 * 600 is the lowest weight that counts as bold.
 */
export const weighing = (weight: number): Partial<TextData> => ({ fontWeight: weight, bold: weight >= 600 });

/** How a change of one field changes the text. */
export function textChange({ key, value }: PanelChange): Partial<TextData> {
  // Keys without a case of their own pass straight through, so such a field's key must be the
  // exact name of a property in TextData.
  switch (key) {
    case "fontWeight":
      return weighing(Number(value));
    case "hasBackground":
      // The switch stores no state of its own. Turning it off clears the colour, so turning it on
      // again starts from this default and not from the colour used before.
      return { background: value ? "#151521" : "" };
    case "backgroundPercent":
      return { backgroundOpacity: Number(value) / 100 };
    case "hasOutline":
      // As with the background, the former width is not kept: an outline of 5 px that is turned
      // off and on again comes back with 2 px.
      return { strokeWidth: value ? 2 : 0 };
    default:
      return { [key]: value };
  }
}

export const badgeFields = ({ dot }: BadgeData): readonly PanelField[] => [
  { kind: "text", key: "text", label: "Text", longest: 24 },
  colour("color", "Text colour"),
  colour("background", "Background"),
  {
    kind: "segments",
    key: "shape",
    label: "Shape",
    options: options({ pill: "Pill", rounded: "Rounded", square: "Square" }),
  },
  { kind: "switch", key: "dot", label: "Status dot" },
  ...(dot ? [colour("dotColor", "Dot colour", false)] : []),
];

/**
 * These keys are read directly from the image's data, with no translation as for texts, so they
 * must match its property names.
 */
export const imageFields: readonly PanelField[] = [
  {
    kind: "segments",
    key: "fit",
    label: "Image fit",
    options: options({ contain: "Show all", cover: "Fill the box" }),
  },
  { kind: "number", key: "radius", label: "Corner radius", least: 0, most: 400, unit: "px" },
];
