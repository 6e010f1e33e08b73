/*
 * Defines how a webinar's mails are stored and builds the ones that it starts with. Schemas read a
 * stored configuration, filling in missing settings and keeping blocks of unknown types, and the
 * types of the blocks are derived from them. Default templates are short lists of parts, which
 * become blocks with ids, titles and full data each time one is asked for. Webinar variables stand
 * in double braces and a person's own in single ones, as the mail writer expects.
 */
import * as v from "valibot";
import { blockBeside, blocksWith, kept, mark, markOr, text, textOr } from "./kept-fields.ts";

/** The mails of a webinar, in the order in which people get them, each with the rule that switches it. */
export const mailRules = {
  confirmation: "confirmationEmail",
  reminder48: "reminder48h",
  reminder24: "reminder24h",
  reminder1: "reminder1h",
  reminder10: "reminder10m",
  followup: "followUp",
} as const;
export type MailKey = keyof typeof mailRules;
/**
 * Names that aren't whole numbers keep their order in an object, so this is the order of sending.
 */
export const mailKeys = Object.keys(mailRules) as MailKey[];

/** Which mails are sent. */
export const emailRuleSettings = kept({
  confirmationEmail: markOr(true),
  reminder48h: markOr(true),
  reminder24h: markOr(true),
  reminder1h: markOr(true),
  reminder10m: markOr(true),
  followUp: markOr(false),
});
/**
 * The field names are the values of `mailRules`, which lead from a mail to its switch, so a
 * renamed field has to change in both places.
 */
export interface EmailRuleSettings extends v.InferOutput<typeof emailRuleSettings> {}

/**
 * Unlike title and width, `id` has no fallback: a block without a text as its id fits neither the
 * known nor the strange schema.
 */
const frame = {
  id: v.string(),
  title: textOr(""),
  width: v.fallback(v.optional(v.string(), "full"), "full"),
};
const block = blocksWith(frame);

/**
 * Null and a missing value both pass, and anything else that isn't a text becomes null.
 */
const picture = v.fallback(v.nullish(v.string()), null);

/**
 * The variant picks a schema by `type`. A type added here also needs an entry in `newData` and
 * `blockNames`, which the compiler demands, and a case in the mail writer, which it doesn't, as
 * the switch there has a default.
 */
const knownBlock = v.variant("type", [
  block("text", {
    content: text,
    color: text,
    fontSize: text,
    lineHeight: text,
    align: text,
    fontFamily: text,
    fontWeight: text,
  }),
  block("image", { src: picture, align: text, width: text, alt: text }),
  block("video", { thumbnailSrc: picture, videoUrl: text, altText: text, align: text, width: text }),
  block("button", {
    text,
    url: text,
    align: text,
    color: text,
    textColor: text,
    borderRadius: text,
    width: text,
    /** It leads into the webinar, and can be neither deleted nor sent elsewhere. */
    isLocked: mark,
  }),
  block("divider", { lineStyle: text, lineColor: text, thickness: text, paddingTop: text, paddingBottom: text }),
  block("spacer", { height: text, backgroundColor: text }),
  /** Banner, name, host and time of the webinar. */
  block("event-details", { showBanner: mark }),
]);

/** A block that only later versions know: it stays in the template, but not in the mail. */
const strangeBlock = blockBeside(knownBlock, frame);

const emailBlock = v.union([knownBlock, strangeBlock]);
/**
 * Strange blocks have the type never, so they add nothing to this union, though they can be in the
 * array at run time. That is why a switch over `type` still needs a default.
 */
export type EmailBlock = v.InferOutput<typeof emailBlock>;
export type EmailBlockType = EmailBlock["type"];
export type EmailBlockOf<Type extends EmailBlockType> = Extract<EmailBlock, { type: Type }>;

/**
 * The limit counts strange blocks too, and going over it fails the parse instead of falling back
 * to an empty list. The default is a function, so that each parse gets an array of its own.
 */
const blocks = v.optional(
  v.pipe(v.array(emailBlock), v.maxLength(200, "Use at most 200 blocks in an email")),
  () => [],
);

const emailTemplate = kept({ subject: textOr(""), blocks });
export interface EmailTemplate extends v.InferOutput<typeof emailTemplate> {}

/** Without `templates`, all six are as in `defaultTemplate`. */
export const emailTemplateConfig = kept({
  settings: v.optional(emailRuleSettings, {}),
  templates: v.optional(
    kept(
      Object.fromEntries(mailKeys.map((key) => [key, v.optional(emailTemplate)])) as Record<
        MailKey,
        v.OptionalSchema<typeof emailTemplate, undefined>
      >,
    ),
  ),
  /** The mail that is open in the editor. */
  templateKey: v.fallback(v.optional(v.picklist(mailKeys), "confirmation"), "confirmation"),
  subject: text,
  blocks,
});
/**
 * Parsed from an empty object, it has the follow-up switched off and the other five mails on, no
 * `templates`, "confirmation" as the open mail and an empty list of blocks.
 */
export interface EmailTemplateConfig extends v.InferOutput<typeof emailTemplateConfig> {}

/** The mails of a new webinar, until its host opens them. */
export const defaultMails = (): EmailTemplateConfig => v.parse(emailTemplateConfig, {});

/** What a new block holds. */
const newData: { [Type in EmailBlockType]: EmailBlockOf<Type>["data"] } = {
  text: {
    content: "",
    color: "#333333",
    fontSize: "16px",
    lineHeight: "1.6",
    align: "left",
    fontFamily: "Arial, sans-serif",
    fontWeight: "normal",
  },
  image: { src: "assets/image/picture-placeholder.png", align: "center", width: "100%", alt: "Image" },
  video: {
    thumbnailSrc: "assets/images/video-placeholder.jpg",
    videoUrl: "",
    altText: "Watch the video",
    align: "center",
    width: "100%",
  },
  button: {
    text: "Learn more",
    url: "",
    align: "center",
    color: "#7C4DFF",
    textColor: "#FFFFFF",
    borderRadius: "6px",
    width: "auto",
  },
  divider: { lineStyle: "solid", lineColor: "#E0E0E0", thickness: "1px", paddingTop: "20px", paddingBottom: "20px" },
  spacer: { height: "30px", backgroundColor: "transparent" },
  "event-details": { showBanner: true },
};

const blockNames: Record<EmailBlockType, string> = {
  text: "Text",
  image: "Image",
  video: "Video",
  button: "Button",
  divider: "Divider",
  spacer: "Spacer",
  "event-details": "Event details",
};

/**
 * Blocks of one template are often made within the same millisecond, so the random letters are
 * what tells them apart.
 */
const newId = () => `blk_${String(Date.now())}_${Math.random().toString(36).slice(2, 7)}`;

/** A new block. Its name has a number if others beside it have the same one. */
export function newEmailBlock<Type extends EmailBlockType>(
  type: Type,
  data: Partial<EmailBlockOf<Type>["data"]> = {},
  beside: readonly EmailBlock[] = [],
) {
  // The first block of its type is number 1; with two texts beside it, a new one is "Text 3".
  const number = beside.filter((other) => other.type === type).length + 1;
  const title = type === "event-details" ? blockNames[type] : `${blockNames[type]} ${String(number)}`;
  // Given data goes over the defaults field by field, in a new object, so editing a block leaves
  // `newData` alone. An image or video without a picture of its own keeps an address with
  // "placeholder" in it, by which the mail writer leaves the picture out.
  return { id: newId(), type, title, width: "full", data: { ...newData[type], ...data } } as EmailBlockOf<Type>;
}

const greeting = "Hi {first_name},";
const signature = "Best regards,<br>{{host_name}}";
/**
 * The mail writer keeps "{join_link}" as the address, since each person has their own.
 */
const join = (label: string) => ["button", { text: label, url: "{join_link}", isLocked: true }] as const;
/**
 * Each line break becomes a br tag in the mail, so two of them leave an empty line between
 * paragraphs.
 */
const words = (...paragraphs: string[]) => ["text", { content: paragraphs.join("\n\n") }] as const;

/**
 * A union with one pair for each type, so that the name in a pair decides the type of its data.
 */
type Part = { [Type in EmailBlockType]: readonly [Type, Partial<EmailBlockOf<Type>["data"]>] }[EmailBlockType];

const defaults: Record<MailKey, { subject: string; parts: Part[] }> = {
  confirmation: {
    subject: "Confirmation: Your registration for {{webinar_name}}",
    parts: [
      words(greeting, "Your seat is booked. Here is what you need to know:"),
      ["event-details", {}],
      ["spacer", { height: "20px" }],
      join("Join Webinar"),
      ["spacer", { height: "20px" }],
      words("See you there!", signature),
    ],
  },
  reminder48: {
    subject: "Reminder: {{webinar_name}} starts in 48 hours",
    parts: [
      words(greeting, "We meet in two days. Keep this email: its button brings you in."),
      ["event-details", {}],
      join("Join the Webinar"),
      words(signature),
    ],
  },
  reminder24: {
    subject: "Reminder: {{webinar_name}} starts in 24 hours",
    parts: [
      words(greeting, "We meet tomorrow. We look forward to seeing you."),
      ["event-details", {}],
      join("Join the Webinar"),
      words(signature),
    ],
  },
  reminder1: {
    subject: "Starting Soon: {{webinar_name}}",
    parts: [words(greeting, "We are starting in 1 hour! Get ready."), join("Join Now"), words(signature)],
  },
  reminder10: {
    subject: "Starts in 10 minutes: {{webinar_name}}",
    parts: [words(greeting, "We are starting in 10 minutes. Come in now."), join("Join Now"), words(signature)],
  },
  followup: {
    subject: "Thank you for attending {{webinar_name}}",
    parts: [words(greeting, "Thanks for joining us today. We hope you found it valuable."), words(signature)],
  },
};

export function defaultTemplate(key: MailKey): EmailTemplate {
  const { subject, parts } = defaults[key];
  const blocks: EmailBlock[] = [];
  // Passing the blocks made so far is what numbers the titles: the confirmation gets "Text 1",
  // "Event details", "Spacer 1", "Button 1", "Spacer 2" and "Text 2".
  for (const [type, data] of parts) blocks.push(newEmailBlock(type, data, blocks));
  return { subject, blocks };
}
