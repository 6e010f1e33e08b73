/*
 * Describes as plain data which settings a panel offers for a kind of block, with small helpers
 * for the shapes that recur. An entry's key has to match the name under which the block's content
 * is read elsewhere: RegistrationForm reads ctaText, and PageBlock reads url for a button's link.
 * The order within a list of choices matters, as the first one becomes the unset value. The bounds
 * for a table's rows and columns come from tableLimits, so they are changed there, not here.
 */
import type { BlockType } from "../../../protocol/webinar/registration-page.ts";
import { alignment, options, type PanelField } from "../../core/look/field-panel.ts";
import { tableLimits } from "../page-blocks/block-texts.ts";

/**
 * The first size is the one that choice() takes as unset, which is why it stands before the rising
 * rest: sizes(16, 12, 14) gives "16px", "12px", "14px", and "16px" is the unset one. Sorting the
 * numbers would make it "12px".
 */
const sizes = (...pixels: number[]) =>
  pixels.map((size) => ({ value: `${String(size)}px`, text: `${String(size)}px` }));

/**
 * The numeric weights are appended because an object lists keys that look like whole numbers
 * first, wherever they are written. Inside the options() call "300" would come before "normal",
 * and Light would become the unset weight.
 */
const weights = options({ normal: "Normal", bold: "Bold" }).concat([
  { value: "300", text: "Light" },
  { value: "600", text: "Semi-Bold" },
]);
/**
 * The hint comes after unset, so a field with a hint has to name its colour too, even the usual
 * #333333, as the text block's does.
 */
const colour = (key: string, label: string, unset = "#333333", hint = ""): PanelField => ({
  kind: "colour",
  key,
  label,
  unset,
  hint,
  isHalf: true,
});
/**
 * The unset value is derived from the list instead of being passed, so it is one of the offered
 * values, or "" for an empty list. A button's corners start with "8px", so that is their unset
 * value, and an option put before it would take its place.
 */
const choice = (key: string, label: string, list: { value: string; text: string }[], hint = ""): PanelField => ({
  kind: "choice",
  key,
  label,
  options: list,
  hint,
  unset: list[0]?.value ?? "",
  isHalf: true,
});

/**
 * Holds no default of its own. The table puts "8px" before these when it spreads them, so "8px"
 * stays first and becomes unset. They keep their written order since "0px" isn't a whole number to
 * JavaScript, unlike "0".
 */
const corners = { "0px": "Sharp", "4px": "Slight", "12px": "Soft" };

/** What can be set about each kind of block. Pictures, people and questions have panels of their own beside these. */
export const blockFields: Partial<Record<BlockType, readonly PanelField[]>> = {
  logo: [alignment("Alignment")],
  image: [{ kind: "text", key: "caption", label: "Caption", placeholder: "What it shows" }],
  text: [
    {
      kind: "area",
      key: "content",
      label: "Text Content",
      rows: 6,
      placeholder: "Enter your paragraph or heading text here",
    },
    choice("fontSize", "Font Size", sizes(16, 12, 14, 18, 20, 24, 28, 32, 36, 48, 64), "The font size for readability"),
    choice("fontWeight", "Weight", weights, "Select how bold the text should appear"),
    colour("color", "Color", "#333333", "Color of the text"),
    choice("fontStyle", "Style", options({ normal: "Normal", italic: "Italic" }), "Choose regular or italic text"),
    alignment("Alignment", "Horizontal alignment of the text within its bounding box"),
  ],
  button: [
    { kind: "text", key: "text", label: "Button Text" },
    {
      kind: "text",
      key: "url",
      label: "Destination URL",
      placeholder: "https://…",
      hint: "Destination users open when clicking the button",
    },
    colour("backgroundColor", "Button Color", "#7C4DFF"),
    colour("textColor", "Text Color", "#FFFFFF"),
    choice("fontSize", "Font Size", sizes(15, 12, 14, 16, 18, 20, 24, 28, 32, 36, 48, 64)),
    choice(
      "borderRadius",
      "Corner Radius",
      options({
        "8px": "Default",
        "0px": "Sharp",
        "4px": "Slight",
        "6px": "Small",
        "12px": "Soft",
        "16px": "Large",
        "999px": "Round",
      }),
    ),
    {
      kind: "segments",
      key: "width",
      label: "Button Width",
      unset: "auto",
      options: options({ auto: "Auto", full: "Full" }),
    },
  ],
  list: [
    { kind: "area", key: "itemsText", label: "Items", rows: 6, placeholder: "One item per line" },
    choice(
      "style",
      "Marker",
      options({
        disc: "Dot",
        circle: "Circle",
        square: "Square",
        decimal: "Numbered",
        check: "Check mark",
        none: "None",
      }),
      "Bullet or number style",
    ),
    choice("fontSize", "Font Size", sizes(16, 12, 14, 18, 20, 24, 28, 32), "List text size"),
    colour("color", "Text Color"),
    colour("markerColor", "Marker Color", "#7C4DFF"),
    choice("fontWeight", "Font Weight", weights, "Text weight"),
  ],
  table: [
    { kind: "number", key: "rows", label: "Rows", least: 1, most: tableLimits.rows, unset: 3, isHalf: true },
    { kind: "number", key: "cols", label: "Columns", least: 1, most: tableLimits.columns, unset: 3, isHalf: true },
    { kind: "switch", key: "header", label: "First row is a header" },
    { kind: "switch", key: "colHeader", label: "First column is a header" },
    alignment("Text Align"),
    choice("fontSize", "Font Size", sizes(14, 12, 16, 18, 20, 24), "Table text size"),
    choice(
      "padding",
      "Padding",
      options({ "10px": "Default", "6px": "Compact", "14px": "Airy", "18px": "Spacious" }),
      "Cell padding",
    ),
    choice("borderRadius", "Corners", options({ "8px": "Default", ...corners })),
    choice(
      "borderWidth",
      "Border",
      options({ "1px": "Thin", "0px": "None", "2px": "Medium", "3px": "Thick" }),
      "Border thickness",
    ),
    colour("textColor", "Text"),
    colour("cellBgColor", "Background", "#FFFFFF", "Body cell background"),
    colour("headerTextColor", "Header Text", "#FFFFFF"),
    colour("headerBgColor", "Header Bg", "#2B2D42", "Header background color"),
    colour("borderColor", "Border Color", "#D9DCE5"),
  ],
  html: [
    {
      kind: "area",
      key: "html",
      label: "HTML",
      rows: 14,
      placeholder: "Paste HTML or iframe embed code here",
      hint: "Shown as it is, without its scripts",
    },
  ],
  video: [
    {
      kind: "segments",
      key: "sourceType",
      label: "Source",
      unset: "url",
      options: options({ url: "URL", upload: "Upload" }),
      hint: "Choose whether to link to an external video or upload an MP4 directly",
    },
  ],
  countdown: [
    { kind: "text", key: "title", label: "Title", placeholder: "Webinar begins in" },
    {
      kind: "moment",
      key: "targetDate",
      label: "Counts down to",
      hint: "Select an end date/time. If blank, it defaults to the main webinar start time.",
    },
    colour("color", "Background", "#151521"),
    colour("textColor", "Timer Text Color", "#ffffff"),
  ],
  speakers: [{ kind: "text", key: "title", label: "Section Headline", placeholder: "Meet our speakers" }],
  form: [
    {
      kind: "text",
      key: "ctaText",
      label: "Button Text",
      placeholder: "Register Now",
      hint: "The text displayed on the main submit button",
    },
  ],
};
