import { noBanner } from "../../../protocol/rest/event-calls.ts";
import {
  bannerBlockId,
  type BlockOf,
  eventTextBlockIds as ids,
  formBlockId,
  pageColour,
  type RegistrationBlock,
  type RegistrationPageConfig,
  type SyncField,
} from "../../../protocol/webinar/registration-page.ts";
import type { Box } from "../../core/boxes.ts";
import { withHeights } from "./block-heights.ts";

/** What a page shows of its event: the address of the banner, and the texts. */
export interface ShownEvent extends Record<SyncField, string> {
  banner: string;
}

/** The banner of an event without one. */
export const noEventPicture = `assets/image/${noBanner}`;

const upright = { rotation: 0, scale: 1 };
const bannerHeight = (width: number) => Math.round((9 * width) / 16);
const gap = 28;

const isBanner = (block: RegistrationBlock): block is BlockOf<"image"> =>
  block.type === "image" && block.id === bannerBlockId;

function bannerBlock(src: string, { x, y, width }: Omit<Box, "height">): BlockOf<"image"> {
  const height = bannerHeight(width);
  return {
    id: bannerBlockId,
    type: "image",
    title: "Event Banner Image",
    data: { src, refWidth: width, refHeight: height, imgScale: 1, imgPosX: 50, imgPosY: 50, syncWithEventBanner: true },
    position: { x, y, width, height },
    transform: upright,
    zIndex: 0,
    locked: false,
  };
}

/** Place and look of title, day, host and description, one below the other. */
const texts = {
  eventName: { id: ids.name, title: "Event Name", below: 0, height: 58, fontSize: "32px", color: "#16202A" },
  eventDateTime: {
    id: ids.dateTime,
    title: "Event Date & Time",
    below: 58,
    height: 42,
    fontSize: "14px",
    color: "#16202A",
  },
  eventHost: { id: ids.host, title: "Event Host", below: 104, height: 42, fontSize: "14px", color: "#666666" },
  eventDescription: {
    id: ids.description,
    title: "Event Description",
    below: 150,
    height: 96,
    fontSize: "15px",
    color: "#444444",
  },
} as const;
const weights: Partial<Record<SyncField, string>> = { eventName: "bold", eventDateTime: "500" };

function textBlock(
  syncField: SyncField,
  content: string,
  anchor: Omit<Box, "height">,
  zIndex: number,
): BlockOf<"text"> {
  const { id, title, below, height, fontSize, color } = texts[syncField];
  return {
    id,
    type: "text",
    title,
    data: {
      content,
      syncField,
      syncWithEvent: true,
      compactEventText: true,
      fontSize,
      color,
      align: "left",
      fontWeight: weights[syncField] ?? "normal",
      fontStyle: "normal",
    },
    position: { x: anchor.x, y: anchor.y + below, width: anchor.width, height },
    transform: upright,
    zIndex,
    locked: false,
  };
}

/** The event's texts as blocks, without an empty description. */
const textBlocks = (event: ShownEvent, anchor: Omit<Box, "height">, zIndex: number) =>
  (["eventName", "eventDateTime", "eventHost", "eventDescription"] as const)
    .filter((field) => field !== "eventDescription" || event[field].trim())
    .map((field, index) => textBlock(field, event[field], anchor, zIndex + index));

/** The page of a webinar whose host has made none. */
export function defaultPage(event: ShownEvent): RegistrationPageConfig {
  const banner = bannerBlock(event.banner, { x: 40, y: 40, width: 580 });
  const { x, y, width, height } = banner.position;
  const form: BlockOf<"form"> = {
    id: formBlockId,
    type: "form",
    title: "Registration Form",
    data: {
      ctaText: "Register Now",
      fields: [
        { type: "text", label: "Full Name", placeholder: "Jane Doe", required: true, isName: true, isSystem: false },
        {
          type: "email",
          label: "Email Address",
          placeholder: "jane@example.com",
          required: true,
          isSystem: true,
          readonlyRequired: true,
          readonlyType: true,
        },
      ],
    },
    position: { x: x + width + 40, y, width: 400, height: 480 },
    transform: upright,
    zIndex: 2,
    locked: false,
  };
  return {
    backgroundType: "color",
    backgroundColor: pageColour,
    backgroundImage: null,
    blocks: [banner, ...textBlocks(event, { x, y: y + height + gap, width }, 1), form],
    hiddenSyncedFields: [],
    settings: {},
  };
}

/**
 * The page with the event's current texts and banner. What the host has changed stays. A new text gets the height of a
 * short one until it is drawn.
 */
export function inStep(page: RegistrationPageConfig, event: ShownEvent): RegistrationPageConfig {
  const isDeleted = page.hiddenSyncedFields.includes("eventDescription");
  const isShown = !isDeleted && event.eventDescription.trim() !== "";
  const before = withoutOldBanner(page.blocks, event).filter(
    (block) => isShown || block.id !== ids.description || (!isDeleted && !followsEvent(block)),
  );
  const heights = new Map<string, number>();
  if (isShown && !before.some(({ id }) => id === ids.description)) {
    before.push(descriptionBelow(before, event));
    heights.set(ids.description, texts.eventDescription.height);
  }
  const blocks = before.map((block) => followed(block, event));
  for (const [index, { id, type, data, position }] of blocks.entries())
    if (type === "text" && data.syncField && data.content !== (before[index]?.data as typeof data).content)
      heights.set(id, Math.min(position.height, texts[data.syncField].height));
  return { ...page, blocks: withHeights(blocks, heights) };
}

/** Whether a block tells a day of its own, which doesn't follow when the webinar is moved. */
export const tellsOwnDay = ({ type, data }: RegistrationBlock) =>
  (type === "text" && data.syncField === "eventDateTime" && data.syncWithEvent === false) ||
  (type === "countdown" && !!data.targetDate);

/** Whether these fields of such a block write its day, and not only how it looks. */
export const writesOwnDay = (fields: object) => "content" in fields || "targetDate" in fields;

/** The page with the host's current name, as a stored one has that of its time. */
export const namingHost = (page: RegistrationPageConfig, hostName: string): RegistrationPageConfig => ({
  ...page,
  blocks: page.blocks.map((block) =>
    followsEvent(block) && block.data.syncField === "eventHost"
      ? { ...block, data: { ...block.data, content: hostText(hostName) } }
      : block,
  ),
});

export const hostText = (hostName: string) => `Hosted by: ${hostName || "Host Name"}`;

const followsEvent = (block: RegistrationBlock): block is BlockOf<"text"> & { data: { syncField: SyncField } } =>
  block.type === "text" && !!block.data.syncField && block.data.syncWithEvent !== false;

function followed(block: RegistrationBlock, event: ShownEvent): RegistrationBlock {
  if (isBanner(block) && block.data.syncWithEventBanner !== false)
    return { ...block, data: { ...block.data, src: event.banner, syncWithEventBanner: true } };
  if (!followsEvent(block)) return block;
  const content = event[block.data.syncField];
  return { ...block, data: { ...block.data, content, syncWithEvent: true, compactEventText: true } };
}

/** A block for the description below the host's name, without a height until it is drawn. */
function descriptionBelow(blocks: readonly RegistrationBlock[], event: ShownEvent) {
  const host = blocks.find(({ id }) => id === ids.host);
  const { x, y, width, height } = host?.position ?? { x: 40, y: 499, width: 580, height: 42 };
  const anchor = { x, y: y + height + 4 - texts.eventDescription.below, width };
  const block = textBlock("eventDescription", event.eventDescription, anchor, (host?.zIndex ?? 1) + 1);
  return { ...block, position: { ...block.position, height: 0 } };
}

/** Splits the block that held banner and texts together in pages of earlier versions. */
function withoutOldBanner(blocks: readonly RegistrationBlock[], event: ShownEvent): RegistrationBlock[] {
  const old = blocks.find((block) => block.type === "banner-info");
  if (!old) return [...blocks];
  const { bannerSrc } = old.data;
  const place = old.position.width ? old.position : { x: 40, y: 40, width: 580 };
  const banner = bannerSrc && !blocks.some(isBanner) ? bannerBlock(bannerSrc, place) : null;
  if (banner) banner.data.syncWithEventBanner = false; // it has a picture of its own
  const below = banner ? banner.position.y + banner.position.height + gap : place.y;
  const hasTexts = blocks.some(({ id }) => Object.values<string>(ids).includes(id));
  const made = [
    ...(banner ? [banner] : []),
    ...(hasTexts ? [] : textBlocks(event, { ...place, y: below }, Math.max(1, old.zIndex))),
  ];
  return blocks.flatMap((block) => (block === old ? made : block.type === "banner-info" ? [] : block));
}
