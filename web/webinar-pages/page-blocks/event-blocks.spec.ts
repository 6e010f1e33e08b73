/*
 * Checks how a registration page is made from its event, kept in step with it and laid out again
 * when heights change. Most expectations compare places, as one changed height can move several
 * blocks. inStep passes its result through withHeights, so its cases cover both.
 */
import { expect, it } from "vitest";
import { readDocument } from "../../../protocol/webinar/kept-fields.ts";
import { registrationPageConfig } from "../../../protocol/webinar/registration-page.ts";
import { withHeights } from "./block-heights.ts";
import { defaultPage, inStep } from "./event-blocks.ts";

const event = {
  eventName: "Design systems",
  eventDateTime: "Date: 14/01/2027   Time: 04:00 PM - 05:00 PM CET",
  eventHost: "Hosted by: Maya",
  eventDescription: "",
  banner: "/event/getImageByEventId/1/a.png",
};
const placesOf = ({ blocks }: ReturnType<typeof inStep>) =>
  blocks.map(({ id, position: { x, y, width, height } }) => [id, x, y, width, height]);

it("makes a page that can be stored and read again", () => {
  const page = defaultPage(event);
  // The banner is 580 × 9 / 16 high, rounded to 326, so the texts begin at 40 + 326 + 28 = 394.
  // The empty description gets no block.
  expect(placesOf(page)).toEqual([
    ["event_banner_image", 40, 40, 580, 326],
    ["event_name_text", 40, 394, 580, 58],
    ["event_datetime_text", 40, 452, 580, 42],
    ["event_host_text", 40, 498, 580, 42],
    ["form_default", 660, 40, 400, 480],
  ]);
  expect(readDocument(registrationPageConfig, JSON.stringify(page))).toEqual(page);
});

it("follows the event, but for what the host has written or deleted", () => {
  const page = defaultPage(event);
  const [banner, name] = page.blocks;
  // Also narrows both types, which the next line needs to write the text's data.
  if (banner?.type !== "image" || name?.type !== "text") throw new Error("Other blocks");
  name.data = { ...name.data, content: "Mine", syncWithEvent: false };
  const later = { ...event, eventDescription: " Forty screens ", eventHost: "Hosted by: Grace", banner: "new.png" };
  const followed = inStep(page, later);
  // The form has neither content nor src and gives false; the new description comes last because
  // inStep appends it.
  expect(followed.blocks.map(({ data }) => ("content" in data ? data.content : "src" in data && data.src))).toEqual([
    "new.png",
    "Mine",
    event.eventDateTime,
    "Hosted by: Grace",
    false,
    " Forty screens ",
  ]);
  // The host's text ends at 498 + 42 = 540, and the description follows 4 below.
  expect(placesOf(followed).at(-1)).toEqual(["event_description_text", 40, 544, 580, 96]);
  // A description that follows the event goes when the event's is empty.
  expect(inStep(followed, event).blocks).toHaveLength(5);
  expect(inStep({ ...followed, hiddenSyncedFields: ["eventDescription"] }, later).blocks).toHaveLength(5);
  const rewritten = followed.blocks.map((block) =>
    block.type === "text" ? { ...block, data: { ...block.data, syncWithEvent: false } } : block,
  );
  // Texts that no longer follow the event stay as they are, even the description that the event
  // has lost.
  expect(inStep({ ...followed, blocks: rewritten }, { ...later, eventDescription: "" }).blocks).toEqual(rewritten);
});

it("moves what a higher block would cover, and brings it back", () => {
  const page = defaultPage(event);
  const form = page.blocks.at(-1);
  if (!form) throw new Error("No form");
  const far = { ...form, id: "far", position: { x: 0, y: 700, width: 600, height: 100 } };
  // Beside the column of texts, which ends at x = 620, so their growth never moves it.
  const aside = { ...form, id: "aside", position: { x: 700, y: 600, width: 300, height: 100 } };
  const blocks = [far, aside, ...page.blocks];
  const topsWith = (height: number, from = blocks) => {
    const grown = withHeights(from, new Map([["event_name_text", height]]));
    return { grown, tops: grown.map(({ position }) => position.y) };
  };
  const { tops, grown } = topsWith(178);
  // The name now ends at 394 + 178 = 572. The texts below keep their distances of 0 and 4; the far
  // block stays, as the last text ends at 660.
  expect(tops).toEqual([700, 600, 40, 394, 572, 618, 40]);
  // The last text now ends at 860 and would cover the far block, which moves to 40 below it, at
  // 900.
  expect(topsWith(378, grown).tops).toEqual([900, 600, 40, 394, 772, 818, 40]);
  // Starts from the grown page, so the way back must give the very places of the beginning.
  expect(topsWith(58, grown).grown).toEqual(blocks);

  // A changed name takes its block from 178 back to the 58 of a short text, and those below move
  // up.
  const named = inStep({ ...page, blocks: grown }, { ...event, eventName: "Tea" });
  expect(named.blocks.map(({ position }) => position.y)).toEqual([700, 600, 40, 394, 452, 498, 40]);
});

it("parts the banner of an earlier version from its texts", () => {
  const old = {
    id: "banner",
    type: "banner-info",
    position: { x: 40, y: 40, width: 580, height: 230 },
    data: { bannerSrc: "old.png", showBanner: true },
  };
  const page = readDocument(registrationPageConfig, { blocks: [old, { ...old, id: "left over" }] });
  if (!page) throw new Error("Unreadable");
  const parted = inStep(page, event);
  // The second old block is dropped. The texts start below the new banner's height of 326, not the
  // old block's 230.
  expect(placesOf(parted).map(([id, , y]) => [id, y])).toEqual([
    ["event_banner_image", 40],
    ["event_name_text", 394],
    ["event_datetime_text", 452],
    ["event_host_text", 498],
  ]);
  // The old picture stays instead of the event's, as the new banner block doesn't follow the
  // event.
  expect(parted.blocks[0]?.data).toMatchObject({ src: "old.png" });
});
