import { escapeMarkup, shownText } from "../markup.ts";
import type { EventRecord } from "../event-record.ts";
import { mailedTimes } from "../mailed-times.ts";
import { linkTo } from "./host-links.ts";
import type { EmailBlock, EmailBlockOf, EmailTemplate } from "./mail-template.ts";

/** What mails say about their webinar, the same for everybody. */
export interface MailedWebinar {
  name: string;
  host: string;
  /** "Thursday, May 21, 2026", or "Thursday, May 21 – Friday, May 22, 2026" */
  date: string;
  startTime: string;
  /** "10:00 AM - 11:00 AM" */
  time: string;
  /** "CET (UTC +01:00)" */
  zone: string;
  /** The picture's address, or empty. */
  banner: string;
  recording: string;
}

/** What each person is told, by the name in braces. */
export interface MailedPerson {
  first_name: string;
  join_link: string;
  calendar_link: string;
  reminders_link: string;
  access_code: string;
}

const examplePerson: MailedPerson = {
  first_name: "Attendee",
  join_link: "",
  calendar_link: "",
  reminders_link: "",
  access_code: "XXXXXXXXX",
};

/** A text as in the preview, with examples for people's own words. */
export const withExamples = (text: string) =>
  text.replace(/\{(\w+)\}/g, (name, key: string) =>
    Object.hasOwn(examplePerson, key) ? examplePerson[key as keyof MailedPerson] : name,
  );

type Source = Pick<EventRecord, "eventName" | "hostName" | "vodLink"> & Parameters<typeof mailedTimes>[0];

/** The webinar for its mails, with times in the host's zone as on its page. */
export function mailedWebinar(event: Source, banner = ""): MailedWebinar {
  return {
    ...mailedTimes(event),
    name: event.eventName?.trim() || "Webinar Title",
    host: event.hostName?.trim() || "The Host",
    banner,
    recording: linkTo(event.vodLink ?? ""),
  };
}

/** Links that texts name, with their words. */
const namedLinks: Record<string, string> = {
  "{join_link}": "Join the webinar",
  "{calendar_link}": "Add to your calendar",
  "{recording_link}": "View Recording",
};

/** The address of a button. "{join_link}" stays, as each person has their own. */
const targetOf = (typed: string, { recording }: MailedWebinar) => {
  const name = typed.trim();
  return name === "{recording_link}" ? recording : name in namedLinks ? name : linkTo(typed);
};

/** The first button in a mail that would do nothing. */
export const deadButtonIn = ({ blocks }: EmailTemplate) =>
  blocks.find(
    (block): block is EmailBlockOf<"button"> =>
      block.type === "button" && !((block.data.url ?? "").trim() in namedLinks || linkTo(block.data.url ?? "")),
  );

const commonWords = ({ name, date, startTime, host }: MailedWebinar): [string, string][] => [
  ["{{webinar_name}}", name],
  ["{{webinar_date}}", date],
  ["{{start_time}}", startTime],
  ["{{host_name}}", host],
];

/** Replaces all variables at once, so that a title with another variable's name in it stays as it is. */
function withWords(text: string, webinar: MailedWebinar) {
  const words = new Map(commonWords(webinar));
  return text.replace(/\{\{\w+\}\}/g, (name) => words.get(name) ?? name);
}

const formatting = new Set("a b blockquote br em h1 h2 h3 i li ol p s small span strong sub sup u ul".split(" "));
/** Open tags at a time. No mail needs more of them around a word. */
const mostOpen = 50;
const unseen = /<(script|style)\b[\s\S]*?(<\/\1\s*>|$)|<!--[\s\S]*?(-->|$)/gi;

/** A host's text as markup. Ordinary formatting stays, with every tag closed, and anything else is left out. */
function formatted(content: string, webinar: MailedWebinar) {
  const open: string[] = [];
  const markup = content
    .replace(unseen, "")
    .split(/(<\/?[a-z][^<>]*>)/i)
    .map((part, index) => {
      if (index % 2 === 0) return textMarkup(part, webinar, open.includes("a"));
      const [, slash, name = ""] = /^<(\/?)(\w+)/.exec(part.toLowerCase()) ?? [];
      if (!formatting.has(name)) return "";
      if (name === "br") return "<br>";
      if (!slash) {
        if (open.length >= mostOpen) return "";
        open.push(name);
        if (name !== "a") return `<${name}>`;
        const [, ...found] = /\shref\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>]+))/i.exec(part) ?? [];
        return `<a${hrefOf(found.find(Boolean) ?? "", webinar)}>`;
      }
      const closed = open.lastIndexOf(name);
      return closed < 0 ? "" : closing(open.splice(closed));
    })
    .join("");
  return markup + closing(open);
}

const closing = (names: string[]) =>
  [...names]
    .reverse()
    .map((name) => `</${name}>`)
    .join("");

const hrefOf = (typed: string, webinar: MailedWebinar) => {
  const target = targetOf(typed, webinar);
  return target && ` href="${escapeMarkup(target)}"`;
};

function textMarkup(text: string, webinar: MailedWebinar, isInLink: boolean) {
  const markup = escapeMarkup(text)
    .replace(/&amp;(?=#?\w{1,20};)/g, "&") // what was typed as a reference stays one
    .replace(/\r?\n/g, "<br>");
  const words = new Map(commonWords(webinar));
  return markup.replace(/\{\{\w+\}\}|\{\w+_link\}/g, (name) => {
    const word = words.get(name);
    if (word !== undefined) return escapeMarkup(word);
    const caption = namedLinks[name];
    if (!caption) return name;
    const href = hrefOf(name, webinar);
    return isInLink || !href ? caption : `<a${href}>${caption}</a>`;
  });
}

/** One value of a style, as the editor writes it, without anything that could end the style or load something. */
const styled = (value: string | null | undefined, unset: string) =>
  value && /^[\w#%.,\s-]{1,100}$/.test(value) && !/url/i.test(value) ? value : unset;
const sideOf = (align: string | undefined, unset: string) =>
  ["left", "center", "right"].includes(align ?? "") ? (align ?? unset) : unset;

/** A table: mail programs go by attributes more than by styles, so tables and real widths make the layout. */
const table = (attributes: string, content: string) =>
  `<table ${attributes} border="0" cellpadding="0" cellspacing="0" role="presentation"><tbody>${content}</tbody></table>`;

const mailWidth = 600;
const sidePadding = 24;
const roomIn = (isHalf: boolean) => (isHalf ? mailWidth / 2 : mailWidth) - 2 * sidePadding;

const hasPicture = (address: string | null | undefined) => !!address && !address.includes("placeholder");

/** A width such as "100%", "50%" or "240px", in pixels. */
function widthOf(width: string | undefined, room: number) {
  const [, number = "100", unit = "%"] = /^(\d{1,4})(%|px)$/.exec(width ?? "") ?? [];
  return Math.min(room, Math.round(unit === "px" ? Number(number) : (room * Number(number)) / 100));
}

const picture = (address: string, words: string, width: number) =>
  `<img src="${escapeMarkup(address)}" alt="${escapeMarkup(words)}" width="${String(width)}" style="display: block; width: 100%; max-width: ${String(width)}px; height: auto; border: 0">`;

/** A block without the place around it. Pictures and banner are left out unless `withPictures`. */
export function blockMarkup(block: EmailBlock, webinar: MailedWebinar, withPictures = true): string {
  const room = roomIn(block.width === "half");
  switch (block.type) {
    case "text": {
      const { content, color, fontSize, lineHeight, align, fontFamily, fontWeight } = block.data;
      const style = [
        `color: ${styled(color, "#333333")}`,
        `font-family: ${styled(fontFamily, "Arial, sans-serif")}`,
        `font-size: ${styled(fontSize, "16px")}`,
        `font-weight: ${styled(fontWeight, "normal")}`,
        `line-height: ${styled(lineHeight, "1.6")}`,
        `text-align: ${sideOf(align, "left")}`,
      ];
      return `<div dir="auto" style="${style.join("; ")}">${formatted(content ?? "", webinar)}</div>`;
    }
    case "image": {
      const { src, align, width, alt } = block.data;
      if (!withPictures || !src || !hasPicture(src)) return "";
      return inLine(align, picture(src, alt ?? "", widthOf(width, room)));
    }
    case "video": {
      const { thumbnailSrc, videoUrl, altText, align, width } = block.data;
      const words = altText?.trim() || "Watch the video";
      const cover =
        withPictures && thumbnailSrc && hasPicture(thumbnailSrc)
          ? picture(thumbnailSrc, words, widthOf(width, room))
          : "";
      const href = hrefOf(videoUrl ?? "", webinar);
      if (!cover && !href) return "";
      return inLine(
        align,
        `<a${href} style="color: #7C4DFF; font-family: Arial, sans-serif; font-size: 15px">${cover}&#9654; ${escapeMarkup(words)}</a>`,
      );
    }
    case "button": {
      const { text, url, align, color, textColor, borderRadius, width } = block.data;
      const background = styled(color, "#7C4DFF");
      const link = `color: ${styled(textColor, "#FFFFFF")}; display: block; font-family: Arial, sans-serif; font-size: 16px; font-weight: bold; text-decoration: none`;
      const cell = `<td align="center" bgcolor="${background}" style="border-radius: ${styled(borderRadius, "6px")}; padding: 12px 24px"><a${hrefOf(url ?? "", webinar)} style="${link}">${escapeMarkup(text ?? "")}</a></td>`;
      return table(`align="${sideOf(align, "center")}"${width === "full" ? ' width="100%"' : ""}`, `<tr>${cell}</tr>`);
    }
    case "divider": {
      const { lineStyle, lineColor, thickness, paddingTop, paddingBottom } = block.data;
      const line = [thickness, lineStyle, lineColor].map((value, index) =>
        styled(value, ["1px", "solid", "#E0E0E0"][index] ?? ""),
      );
      const padding = `${styled(paddingTop, "20px")} 0 ${styled(paddingBottom, "20px")}`;
      return table(
        'width="100%"',
        `<tr><td style="padding: ${padding}"><div style="border-top: ${line.join(" ")}; font-size: 1px; line-height: 1px">&nbsp;</div></td></tr>`,
      );
    }
    case "spacer": {
      const height = styled(block.data.height, "30px");
      const background = styled(block.data.backgroundColor, "transparent");
      return `<div style="background-color: ${background}; font-size: 1px; height: ${height}; line-height: ${height}">&nbsp;</div>`;
    }
    case "event-details":
      return detailsMarkup(webinar, withPictures && block.data.showBanner !== false, room);
    default:
      return ""; // written by a later version
  }
}

const inLine = (align: string | undefined, content: string) =>
  table(`align="${sideOf(align, "center")}"`, `<tr><td>${content}</td></tr>`);

function detailsMarkup({ name, host, date, time, zone, banner }: MailedWebinar, hasBanner: boolean, room: number) {
  const head = banner
    ? picture(banner, "Banner", room)
    : '<div style="background-color: #5E5BFF; font-size: 1px; height: 8px; line-height: 8px">&nbsp;</div>';
  const line = (style: string, text: string) =>
    `<div dir="auto" style="font-family: Arial, sans-serif; ${style}">${text}</div>`;
  return table(
    'width="100%"',
    [
      hasBanner ? `<tr><td>${head}</td></tr>` : "",
      `<tr><td align="center" style="border: 1px solid #E6E6EE; padding: 20px">`,
      line("color: #16202A; font-size: 22px; font-weight: bold; line-height: 28px", escapeMarkup(name)),
      line("color: #5B6472; font-size: 14px; margin: 6px 0 16px", `Hosted by <strong>${escapeMarkup(host)}</strong>`),
      table(
        'width="100%" bgcolor="#F4F2FA"',
        [
          '<tr><td style="padding: 14px">',
          line("color: #16202A; font-size: 15px; font-weight: bold", escapeMarkup(date)),
          line("color: #16202A; font-size: 15px; margin: 4px 0 0", `${escapeMarkup(time)} <small>${zone}</small>`),
          "</td></tr>",
        ].join(""),
      ),
      line("color: #5B6472; font-size: 12px; margin: 16px 0 4px", "YOUR ACCESS CODE"),
      '<div style="color: #16202A; font-family: Courier, monospace; font-size: 22px; letter-spacing: 3px">{access_code}</div>',
      "</td></tr>",
    ].join(""),
  );
}

/** Blocks by line: two half-width ones after each other share one. */
function linesOf(blocks: readonly EmailBlock[]) {
  const lines: EmailBlock[][] = [];
  for (const block of blocks) {
    const last = lines.at(-1);
    if (block.width === "half" && last?.length === 1 && last[0]?.width === "half") last.push(block);
    else lines.push([block]);
  }
  return lines;
}

const longestSubject = 500;

/** Letters of a mail's markup. A short text can name its webinar, or link its recording, a thousand times. */
const longestMail = 500_000;

/** Letters of a person's name, as markup. */
const longestName = 1000;

/** The first blocks, as many as a mail has room for once their words are filled in. */
function fittingBlocks(blocks: readonly EmailBlock[], webinar: MailedWebinar) {
  const longestWord = Math.max(...commonWords(webinar).map(([, word]) => escapeMarkup(word).length));
  const recording = escapeMarkup(webinar.recording).length;
  let left = longestMail;
  return blocks.filter((block) => {
    const text = JSON.stringify(block);
    const times = (name: string) => text.split(name).length - 1;
    left -= 2000 + text.length + times("{{") * longestWord;
    left -= times("{recording_link}") * recording + times("{first_name}") * longestName;
    return left >= 0;
  });
}

/** A subject on one line. */
export const subjectText = (subject: string, webinar: MailedWebinar) =>
  withWords(subject.slice(0, longestSubject), webinar).replace(/\s+/g, " ").trim();

export interface WrittenMail {
  subject: string;
  html: string;
  /** The text for programs that show no markup. */
  text: string;
}

/** What stands below every mail. */
export const rights = () => `© ${String(new Date().getFullYear())} Vimo`;
export const footerWords = ({ name }: MailedWebinar) => `You get this email because you are on the list for ${name}.`;

/** A mail to everybody, with each person's own words still in braces. */
export function writtenMail({ subject, blocks: written }: EmailTemplate, webinar: MailedWebinar): WrittenMail {
  const blocks = fittingBlocks(written, webinar);
  const padding = `padding: 12px ${String(sidePadding)}px`;
  const rows = linesOf(blocks).map(([first, second]) => {
    if (!first) return "";
    const isHalf = first.width === "half";
    const cell = (block: EmailBlock | undefined) =>
      `<td valign="top"${isHalf ? ' width="50%"' : ' colspan="2"'} style="${padding}">${block ? blockMarkup(block, webinar) : "&nbsp;"}</td>`;
    return `<tr>${cell(first)}${isHalf ? cell(second) : ""}</tr>`;
  });
  const footer = [
    `<tr><td colspan="2" align="center" style="color: #5B6472; font-family: Arial, sans-serif; font-size: 12px; ${padding}">`,
    `${escapeMarkup(footerWords(webinar))}<br>${rights()} &middot; <a href="{reminders_link}" style="color: #5B6472">Unsubscribe</a></td></tr>`,
  ].join("");
  const width = String(mailWidth);
  const card = [
    // Outlook doesn't know `max-width`, so there the card stands in a table of its own.
    `<!--[if mso]><table width="${width}" align="center"><tr><td><![endif]-->`,
    table(`width="100%" bgcolor="#FFFFFF" style="max-width: ${width}px"`, rows.join("") + footer),
    "<!--[if mso]></td></tr></table><![endif]-->",
  ].join("");
  return {
    subject: subjectText(subject, webinar),
    html: table('width="100%" bgcolor="#F4F2FA"', `<tr><td align="center">${card}</td></tr>`),
    text: [
      ...blocks.flatMap((block) => blockText(block, webinar) || []),
      `${footerWords(webinar)}\nUnsubscribe: {reminders_link}`,
    ].join("\n\n"),
  };
}

function blockText(block: EmailBlock, webinar: MailedWebinar) {
  const { name, host, date, time, zone } = webinar;
  const link = (words: string, url: string | undefined) => {
    const target = targetOf(url ?? "", webinar);
    return target ? `${words}: ${target}` : words;
  };
  switch (block.type) {
    case "text":
      return plainText(formatted(block.data.content ?? "", webinar));
    case "button":
      return link(block.data.text ?? "", block.data.url);
    case "video":
      return block.data.videoUrl ? link(block.data.altText?.trim() || "Watch the video", block.data.videoUrl) : "";
    case "image":
      return hasPicture(block.data.src) && block.data.alt !== "Image" ? (block.data.alt ?? "") : "";
    case "event-details":
      return `${name}\nHosted by ${host}\n${date}\n${time} ${zone}\nYour access code: {access_code}`;
    default:
      return "";
  }
}

const plainText = (markup: string) =>
  shownText(
    markup
      .replace(/<a href="([^"]*)">([^]*?)<\/a>/g, "$2: $1")
      .replace(/<br>|<\/(p|li|h\d|blockquote)>/g, "\n")
      .replace(/<[^<>]*>/g, ""),
  ).trim();
