/*
 * Describes as plain data what the mail tab offers: the fields for each kind of block, the subject
 * field, the blocks to add and the mails with their times. The tab looks up a block's type here
 * and hands the resulting list to the field panel. When a field changes, its key comes back with
 * the value and is written under that name into the block's data, so a key here has to match the
 * property that the protocol uses. A type without an entry gets no fields.
 */
import { type EmailBlockType, type MailKey, mailKeys } from "../../../protocol/webinar/mail-template.ts";
import { alignment, type PanelField } from "../../core/look/field-panel.ts";

/**
 * Each size serves as both the stored value and the shown text, so 12 becomes "12px" in both
 * places. The font size names 16px as its unset value, which is one of these entries.
 */
const sizes = [12, 14, 16, 18, 20, 24, 28, 32, 36, 48, 64].map((size) => `${String(size)}px`);
/**
 * Builds a colour field from its key and label. A caller that needs more spreads the result and
 * adds to it, as the text colour does with isHalf.
 */
const colour = (key: string, label: string): PanelField => ({ kind: "colour", key, label });

/** What can be set about each kind of block. Pictures and widths have controls of their own beside these. */
export const emailFields: Partial<Record<EmailBlockType, readonly PanelField[]>> = {
  text: [
    {
      kind: "area",
      key: "content",
      label: "Content",
      rows: 8,
      placeholder: "Write something",
      hint: "Edit the raw text or HTML content for this block.",
    },
    {
      kind: "choice",
      key: "fontSize",
      label: "Font Size",
      unset: "16px",
      isHalf: true,
      options: sizes.map((size) => ({ value: size, text: size })),
    },
    { ...colour("color", "Text Color"), isHalf: true },
    alignment("Alignment"),
  ],
  button: [
    { kind: "text", key: "text", label: "Button Text" },
    {
      kind: "text",
      key: "url",
      label: "Link",
      placeholder: "https://…",
      hint: "Enter a full URL starting with https://, or {join_link}: that leads into the webinar, and afterwards to its feedback form",
    },
    colour("color", "Button Color"),
  ],
  image: [{ kind: "text", key: "alt", label: "What it shows", hint: "For people whose emails show no pictures" }],
  video: [
    {
      kind: "text",
      key: "videoUrl",
      label: "Video URL",
      placeholder: "https://…",
      hint: "Emails cannot embed playing videos directly: the picture links to it.",
    },
  ],
  divider: [
    {
      kind: "choice",
      key: "lineStyle",
      label: "Style",
      unset: "solid",
      isHalf: true,
      options: [
        { value: "solid", text: "Solid" },
        { value: "dashed", text: "Dashed" },
        { value: "dotted", text: "Dotted" },
      ],
    },
    { kind: "text", key: "thickness", label: "Thickness", placeholder: "1px", isHalf: true },
    colour("lineColor", "Line Color"),
    { kind: "text", key: "paddingTop", label: "Space around it", placeholder: "20px" },
  ],
  spacer: [{ kind: "text", key: "height", label: "Height", placeholder: "30px" }],
  "event-details": [{ kind: "switch", key: "showBanner", label: "Show the banner", unset: true }],
};

/**
 * Kept apart from the block fields because the subject belongs to the whole mail. The braces in
 * the hint reach the screen as they are, since Angular doesn't interpolate inside a string that it
 * is given as a value.
 */
export const subjectField: readonly PanelField[] = [
  { kind: "text", key: "subject", label: "Subject Line", hint: "{{webinar_name}} stands for the name of your webinar" },
];

/** Blocks that hosts add. */
export const addedBlocks: { type: EmailBlockType; name: string; icon: string; hint: string }[] = [
  { type: "text", name: "Text", icon: "title", hint: "Insert a new paragraph or heading text block." },
  { type: "image", name: "Image", icon: "image", hint: "Insert a new image upload block." },
  { type: "video", name: "Video", icon: "videocam", hint: "Insert a clickable video thumbnail block." },
  {
    type: "button",
    name: "Button",
    icon: "buttons_alt",
    hint: "Insert a clickable button to route users to external links.",
  },
  {
    type: "divider",
    name: "Divider",
    icon: "horizontal_rule",
    hint: "Insert a horizontal line to separate sections neatly.",
  },
  { type: "spacer", name: "Spacer", icon: "height", hint: "Insert empty space between sections." },
];

/**
 * The Record type makes the compiler ask for an entry here whenever a mail key is added. The order
 * of these entries has no effect, as the list below follows mailKeys.
 */
const mails: Record<MailKey, { name: string; when: string }> = {
  confirmation: { name: "Confirmation", when: "As soon as somebody registers" },
  reminder48: { name: "48h Reminder", when: "2 days before" },
  reminder24: { name: "24h Reminder", when: "1 day before" },
  reminder1: { name: "1h Reminder", when: "60 minutes before" },
  reminder10: { name: "10m Reminder", when: "10 minutes before" },
  followup: { name: "Follow-up", when: "Post-webinar" },
};
/** The mails that a host can switch, in the order in which people get them. */
export const rules = mailKeys.map((key) => ({ key, ...mails[key] }));
