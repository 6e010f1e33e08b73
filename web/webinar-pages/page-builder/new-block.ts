/*
 * Describes the kinds of blocks and makes new ones. The list addedTypes also yields the type
 * AddedType, so a kind added to it makes the compiler ask for starting contents as well. To make a
 * block, newBlock joins the name and size from kinds with a copy of those contents. It only
 * returns the block: putting it into the page and giving it a place is left to the caller.
 */
import type { BlockOf, BlockType, RegistrationBlock } from "../../../protocol/webinar/registration-page.ts";
import { clock } from "../../core/dates/clock.ts";

/** Kinds that hosts add, in the order of the palette. */
export const addedTypes = [
  "logo",
  "text",
  "button",
  "list",
  "table",
  "html",
  "image",
  "video",
  "speakers",
  "countdown",
] as const;
export type AddedType = (typeof addedTypes)[number];

interface Kind {
  name: string;
  icon: string;
  /** What adding it does, on hover. */
  hint: string;
  /**
   * The size of a new block, in pixels of the canvas before it is scaled to the screen.
   */
  size: readonly [width: number, height: number];
  /**
   * The smallest size that resizing allows. For a block already lower than this, the canvas takes
   * its present height as the limit instead, unless its content needs more: a button 40 high may
   * stay at 40 and isn't forced up to 52.
   */
  least: readonly [width: number, height: number];
}

const add = (what: string) => `Click or Drag: Add ${what}`;

/**
 * The form has a name and sizes for its place on the canvas, but no hint, as it is missing from
 * addedTypes and so never gets into the palette. The satisfies clause checks the keys against the
 * block types while each entry keeps its exact values.
 */
export const kinds = {
  logo: {
    name: "Logo",
    icon: "shapes",
    hint: add("your company or event logo"),
    size: [300, 100],
    least: [100, 50],
  },
  text: { name: "Text", icon: "title", hint: add("a heading or a paragraph"), size: [450, 150], least: [200, 80] },
  button: {
    name: "Button",
    icon: "buttons_alt",
    hint: add("a button that opens a link"),
    size: [260, 72],
    least: [140, 52],
  },
  list: {
    name: "List",
    icon: "format_list_bulleted",
    hint: add("a list of points"),
    size: [420, 180],
    least: [220, 120],
  },
  table: { name: "Table", icon: "table", hint: add("a customizable table"), size: [560, 260], least: [320, 180] },
  html: { name: "HTML", icon: "code", hint: add("custom HTML"), size: [460, 220], least: [240, 120] },
  image: { name: "Image", icon: "image", hint: add("a picture"), size: [400, 250], least: [10, 10] },
  video: {
    name: "Video",
    icon: "videocam",
    hint: add("an embedded video player"),
    size: [560, 315],
    least: [300, 170],
  },
  speakers: {
    name: "Speaker",
    icon: "groups",
    hint: add("a block showcasing your event speakers"),
    size: [500, 300],
    least: [250, 180],
  },
  countdown: {
    name: "Timer",
    icon: "timer",
    hint: add("an urgency countdown timer"),
    size: [600, 200],
    least: [480, 150],
  },
  form: { name: "Registration Form", icon: "assignment", hint: "", size: [400, 480], least: [300, 350] },
} as const satisfies Partial<Record<BlockType, Kind>>;

/** Blocks of other kinds, from templates and earlier versions, can be moved and layered. */
const strange: Kind = { name: "Block", icon: "crop_square", hint: "", size: [300, 200], least: [10, 10] };
/**
 * The cast allows a lookup with whatever type a stored block has. One without an entry gets the
 * general kind, so callers need no check for undefined.
 */
export const kindOf = (type: string): Kind => (kinds as Partial<Record<string, Kind>>)[type] ?? strange;

/**
 * Turns the pair into named sides: a video gives { width: 300, height: 170 }.
 */
export const leastSizeOf = ({ type }: Pick<RegistrationBlock, "type">) => {
  const [width, height] = kindOf(type).least;
  return { width, height };
};

/**
 * The mapped type ties each entry to the data of its own kind. These objects are shared patterns
 * and must not be changed or handed out directly.
 */
const contents: { [Type in AddedType]: BlockOf<Type>["data"] } = {
  logo: { src: "", align: "center", width: "150px", pxWidth: 150, alt: "Logo" },
  text: {
    content: "",
    fontSize: "16px",
    color: "#333333",
    align: "left",
    fontWeight: "normal",
    fontStyle: "normal",
  },
  button: {
    text: "Learn More",
    url: "",
    align: "center",
    backgroundColor: "#7C4DFF",
    textColor: "#FFFFFF",
    fontSize: "15px",
    borderRadius: "8px",
    width: "auto",
  },
  list: {
    itemsText: "Key benefit one\nKey benefit two\nKey benefit three",
    style: "disc",
    fontSize: "16px",
    color: "#333333",
    markerColor: "#7C4DFF",
    align: "left",
    fontWeight: "normal",
  },
  table: {
    rows: 3,
    cols: 3,
    header: true,
    cells: [
      ["Feature", "Basic", "Premium"],
      ["Seats", "100", "500"],
      ["Recording", "No", "Yes"],
    ],
    fontSize: "14px",
    textColor: "#333333",
    headerTextColor: "#FFFFFF",
    headerBgColor: "#2B2D42",
    cellBgColor: "#FFFFFF",
    borderColor: "#D9DCE5",
    borderWidth: "1px",
    borderRadius: "8px",
    padding: "10px",
    align: "left",
  },
  html: { html: "<h3>Your own content</h3>\n<p>Paste a player, a map or any other markup here.</p>" },
  image: { src: "", caption: "" },
  video: { sourceType: "url", url: "", videoUrl: "", fileName: "" },
  speakers: { title: "Meet our speakers", speakers: [] },
  countdown: { title: "Webinar begins in", targetDate: null, color: "#151521" },
};

/** A new block, not yet in its place. */
export function newBlock(type: AddedType, blocks: readonly RegistrationBlock[]): RegistrationBlock {
  const { name, size } = kindOf(type);
  // Counts the blocks of this type that are there now, so with two texts on the page the next is
  // "Text 3". It serves as a label, while the id tells blocks apart.
  const number = blocks.filter((block) => block.type === type).length + 1;
  // The contents are cloned deeply, or two tables would share the same cells and an edit in one
  // could show in the other. The new block goes on top: with layers 1 and 4 it gets 5, and the 0
  // in Math.max makes it 1 on an empty page. The cast is needed as the compiler can't tell that
  // type and data belong together.
  return {
    id: `block_${String(clock.now())}`,
    type,
    title: `${name} ${String(number)}`,
    data: structuredClone(contents[type]),
    position: { x: 0, y: 0, width: size[0], height: size[1] },
    transform: { rotation: 0, scale: 1 },
    zIndex: Math.max(0, ...blocks.map(({ zIndex }) => zIndex)) + 1,
    locked: false,
  } as RegistrationBlock;
}
