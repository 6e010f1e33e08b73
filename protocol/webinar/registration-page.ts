import * as v from "valibot";
import { blockBeside, blocksWith, kept, mark, markOr, number, numberOr, text, textOr } from "./kept-fields.ts";

/** The page's width, and its least height. All lengths are in its pixels. */
export const canvas = { width: 1100, minHeight: 1400 };

export const pageColour = "#F4F2FA";

/** The ids of blocks that are made by themselves, the same in every page. */
export const bannerBlockId = "event_banner_image";
export const formBlockId = "form_default";
export const eventTextBlockIds = {
  name: "event_name_text",
  dateTime: "event_datetime_text",
  host: "event_host_text",
  description: "event_description_text",
} as const;

/** What a text block shows of the event, until the host writes into it. */
const syncFields = ["eventName", "eventDateTime", "eventHost", "eventDescription"] as const;
export type SyncField = (typeof syncFields)[number];

export const fieldTypes = [
  "text",
  "email",
  "number",
  "tel",
  "textarea",
  "date",
  "select",
  "checkbox",
  "radio",
] as const;

/** A question of the registration form. The one for the email address always exists, and belongs to the system. */
const registrationFormField = kept({
  /** One of `fieldTypes`. Of any other kind only the label shows. */
  type: textOr("text"),
  label: textOr(""),
  placeholder: text,
  required: markOr(false),
  options: v.fallback(v.optional(v.array(v.string())), undefined),
  /** Whether a date may lie in the past. */
  allowPastDates: mark,
  /** Whether people are greeted by the answer. Pages of earlier versions don't say it. */
  isName: mark,
  isSystem: mark,
  readonlyRequired: mark,
  readonlyType: mark,
});
export interface RegistrationFormField extends v.InferOutput<typeof registrationFormField> {}

const speaker = kept({ name: textOr(""), role: textOr(""), avatar: textOr("") });
export interface Speaker extends v.InferOutput<typeof speaker> {}

const box = kept({ x: v.number(), y: v.number(), width: v.number(), height: v.number() });

/** The place of a block that has none yet. */
const unplaced = () => ({ x: 0, y: 0, width: 0, height: 0 });
const upright = () => ({ rotation: 0, scale: 1 });

const frame = {
  id: v.string(),
  /** Its name in the list of blocks. */
  title: textOr(""),
  position: v.fallback(v.optional(box, unplaced), unplaced),
  /** In degrees, clockwise. */
  transform: v.fallback(v.optional(kept({ rotation: numberOr(0), scale: numberOr(1) }), upright), upright),
  /** Higher ones lie in front. */
  zIndex: numberOr(0),
  locked: markOr(false),
  /** Only from templates. */
  animation: v.fallback(v.optional(kept({ type: text, duration: number, delay: number })), undefined),
};
const block = blocksWith(frame);

const written = { fontSize: text, color: text, align: text, fontWeight: text };

const knownBlock = v.variant("type", [
  block("text", {
    ...written,
    content: text,
    fontStyle: text,
    syncField: v.fallback(v.optional(v.picklist(syncFields)), undefined),
    /** False once the host has written into it. */
    syncWithEvent: mark,
    compactEventText: mark,
  }),
  block("image", {
    src: text,
    caption: text,
    /** The size at which the picture is laid out before it is scaled, and its place in per cent: 50 is the middle. */
    refWidth: number,
    refHeight: number,
    imgScale: number,
    imgPosX: number,
    imgPosY: number,
    /** Whether the banner is the event's; false once the block has a picture of its own. */
    syncWithEventBanner: mark,
  }),
  block("video", { sourceType: text, url: text, videoUrl: text, thumbnailSrc: text, fileName: text }),
  block("countdown", {
    title: text,
    /** "2026-05-21T10:00" in the event's zone. Without one, the webinar's start. */
    targetDate: v.fallback(v.nullish(v.string()), null),
    color: text,
    textColor: text,
  }),
  block("speakers", { title: text, speakers: v.fallback(v.optional(v.array(speaker)), undefined) }),
  block("logo", { src: text, align: text, width: text, pxWidth: number, alt: text }),
  block("button", {
    text,
    url: text,
    align: text,
    backgroundColor: text,
    textColor: text,
    fontSize: text,
    borderRadius: text,
    width: text,
  }),
  block("list", { ...written, itemsText: text, style: text, markerColor: text }),
  block("table", {
    rows: number,
    cols: number,
    header: mark,
    colHeader: mark,
    cells: v.fallback(v.optional(v.array(v.array(v.nullish(v.string(), "")))), undefined),
    fontSize: text,
    textColor: text,
    headerTextColor: text,
    headerBgColor: text,
    cellBgColor: text,
    borderColor: text,
    borderWidth: text,
    borderRadius: text,
    padding: text,
    align: text,
  }),
  /** The host's own markup. Show it only in a frame where nothing runs. */
  block("html", { html: text }),
  block("form", { ctaText: text, fields: v.fallback(v.optional(v.array(registrationFormField)), undefined) }),
  /** Only in pages from templates: a picture, and a path. */
  block("graphic", { src: text, opacity: number }),
  block("shape", { svgPath: text, viewBox: text, fill: text, opacity: number }),
  /** Only in pages of earlier versions: banner, title, times and host in one. */
  block("banner-info", {
    webinarName: text,
    hostName: text,
    dateText: text,
    date: v.fallback(v.nullish(v.union([v.string(), v.number()])), null),
    startTime: text,
    endTime: text,
    dateTimeFontSize: text,
    dateTimeFontStyle: text,
    price: v.fallback(v.nullish(v.union([v.string(), v.number()])), null),
    currency: text,
    description: text,
    bannerSrc: text,
    showBanner: mark,
  }),
]);

/** A block that only later versions know: it keeps its place, and is drawn as an empty frame. */
const strangeBlock = blockBeside(knownBlock, frame);

const registrationBlock = v.union([knownBlock, strangeBlock]);
export type RegistrationBlock = v.InferOutput<typeof registrationBlock>;
export type BlockType = RegistrationBlock["type"];
export type BlockOf<Type extends BlockType> = Extract<RegistrationBlock, { type: Type }>;

/** The page on which people register for a webinar. */
export const registrationPageConfig = kept({
  backgroundType: v.fallback(v.optional(v.picklist(["color", "image"]), "color"), "color"),
  backgroundColor: textOr(pageColour),
  backgroundImage: v.fallback(v.nullish(v.string(), null), null),
  /** In the order of their list, which is also that of a phone's page. */
  blocks: v.optional(v.pipe(v.array(registrationBlock), v.maxLength(500, "Use at most 500 blocks")), () => []),
  /** Blocks that the host has deleted. They stay away, though the event has what they show. */
  hiddenSyncedFields: v.fallback(
    v.optional(v.array(v.string()), () => []),
    () => [],
  ),
  settings: v.fallback(
    v.optional(v.record(v.string(), v.unknown()), () => ({})),
    () => ({}),
  ),
});
export interface RegistrationPageConfig extends v.InferOutput<typeof registrationPageConfig> {}

/** The questions of a page's form. */
export const formFieldsOf = ({ blocks }: Pick<RegistrationPageConfig, "blocks">) =>
  blocks.find((candidate) => candidate.type === "form")?.data.fields ?? [];
