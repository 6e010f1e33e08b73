import * as v from "valibot";
import { clamp } from "../../core/clamp.ts";

/** The frame for which a design is made. Boxes are parts of it, and lengths inside an element are its pixels. */
export const designFrame = { width: 1920, height: 1080 };

/** Fields of a stored design. Unusable ones get their usual value. */
const text = (fallback = "") => v.fallback(v.string(), fallback);
const flag = (fallback = false) => v.fallback(v.boolean(), fallback);
const number = (fallback: number, least = -Infinity, most = Infinity) =>
  v.fallback(
    v.pipe(
      v.number(),
      v.transform((value) => clamp(value, least, most)),
    ),
    fallback,
  );
const oneOf = <const Options extends readonly [string, ...string[]]>(...options: Options) =>
  v.fallback(v.picklist(options), options[0]);

export const fontFamilies = [
  { value: "Figtree Variable", text: "Figtree" },
  ...["Arial", "Georgia", "Verdana", "Trebuchet MS", "Courier New", "Impact"].map((name) => ({
    value: name,
    text: name,
  })),
] as const;
const pageFont = fontFamilies[0].value;

const textData = v.object({
  text: text(),
  fontFamily: v.pipe(
    text(pageFont),
    v.transform((name) => name.replace(/["\\\r\n]/g, "").slice(0, 120) || pageFont),
  ),
  fontSize: number(56, 1, 400),
  /** Without it, bold decides. */
  fontWeight: v.fallback(v.optional(number(400, 100, 900)), undefined),
  bold: flag(),
  italic: flag(),
  underline: flag(),
  color: text("#ffffff"),
  align: oneOf("center", "left", "right"),
  verticalAlign: oneOf("middle", "top", "bottom"),
  /** Empty for none. */
  background: text(),
  backgroundOpacity: number(1, 0, 1),
  padding: number(16, 0, 400),
  radius: number(12, 0, 400),
  shadow: flag(),
  shadowColor: v.fallback(v.optional(v.string()), undefined),
  shadowBlur: number(8, 0, 100),
  shadowOffsetX: number(0, -200, 200),
  shadowOffsetY: number(2, -200, 200),
  letterSpacing: number(0, -20, 100),
  /** A multiple of the font's size. */
  lineHeight: number(1.25, 0.5, 3),
  textTransform: oneOf("none", "uppercase", "lowercase", "capitalize"),
  fillMode: oneOf("solid", "gradient"),
  gradientColor: text("#38bdf8"),
  /** In degrees: 0 is up, 90 to the right. */
  gradientAngle: number(90, -360, 360),
  strokeColor: text("#000000"),
  strokeWidth: number(0, 0, 30),
});
export type TextData = v.InferOutput<typeof textData>;

const badgeData = v.object({
  text: text("Live"),
  color: text("#ffffff"),
  background: text("#dc2430"),
  shape: oneOf("rounded", "pill", "square"),
  dot: flag(true),
  dotColor: text("#ffffff"),
});
export type BadgeData = v.InferOutput<typeof badgeData>;

const imageData = v.object({
  /** A data URL. */
  src: text(),
  fit: oneOf("contain", "cover"),
  radius: number(0),
});
export type ImageData = v.InferOutput<typeof imageData>;

const animationTiming = v.object({
  delaySeconds: number(0, 0, 3600),
  /** Seconds of the animation. A card has a cycle of its own, which counts. */
  cycleSeconds: number(10, 0.1, 3600),
  repeatDelaySeconds: number(0, 0, 3600),
  playOnce: flag(),
});

/** Times with their usual values for whatever is missing or unusable. */
export const normalizeAnimationTiming = (stored: unknown) => v.parse(animationTiming, Object(stored));

/** Joins markup with a separate style sheet. */
export const composeOverlaySource = ({ html, css }: { html: string; css: string }) =>
  css.trim() ? `<style>\n${css}\n</style>\n\n${html}` : html;

const htmlData = v.pipe(
  v.object({
    html: text(),
    css: text(),
    /** Without times, an animation simply runs from its start. */
    animationTiming: v.fallback(v.optional(animationTiming), undefined),
  }),
  v.transform(({ html, css, ...others }) => ({
    /** A snippet or document with its style sheets. It is cleaned where it is laid out. */
    html: composeOverlaySource({ html, css }),
    ...others,
  })),
);
export type HtmlData = v.InferOutput<typeof htmlData>;

const common = {
  id: v.pipe(v.string(), v.nonEmpty()),
  name: text("Layer"),
  x: number(0.35),
  y: number(0.4),
  w: number(0.3, 0, 8),
  h: number(0.12, 0, 8),
  /** Clockwise about the middle, in degrees. */
  rotation: number(0),
  opacity: number(1),
  /** The highest one is in front. */
  z: number(0),
  visible: flag(true),
  /** Whether it can't be moved. */
  locked: flag(),
};

/** An element over a stream's picture. Its `data` is another object after each change. */
const streamElement = v.variant("type", [
  v.object({ ...common, type: v.literal("text"), data: v.fallback(textData, v.parse(textData, {})) }),
  v.object({ ...common, type: v.literal("badge"), data: v.fallback(badgeData, v.parse(badgeData, {})) }),
  v.object({ ...common, type: v.literal("image"), data: v.fallback(imageData, v.parse(imageData, {})) }),
  v.object({ ...common, type: v.literal("html"), data: v.fallback(htmlData, v.parse(htmlData, {})) }),
]);
export type StreamElement = v.InferOutput<typeof streamElement>;
export type StreamElementType = StreamElement["type"];
export type ElementOf<Type extends StreamElementType> = Extract<StreamElement, { type: Type }>;
export type Design = readonly StreamElement[];

/** The usable elements of a stored design. */
export const designOf = (stored: unknown): Design =>
  Array.isArray(stored)
    ? stored.flatMap((entry) => {
        const element = v.safeParse(streamElement, entry);
        return element.success ? element.output : [];
      })
    : [];

let made = 0;

export const nextElementId = (type: string) => `${type}-${Date.now().toString(36)}-${(made++).toString(36)}`;

type Common = Omit<StreamElement, "type" | "data">;

export const createStreamElement = <Type extends StreamElementType>(
  type: Type,
  name: string,
  overrides: Partial<Common> = {},
): Common & { type: Type } => ({
  id: nextElementId(type),
  name,
  x: 0.35,
  y: 0.4,
  w: 0.3,
  h: 0.12,
  rotation: 0,
  opacity: 1,
  z: 0,
  visible: true,
  locked: false,
  ...overrides,
  type,
});

export const createTextElement = (): ElementOf<"text"> => ({
  ...createStreamElement("text", "Text", { x: 0.3, y: 0.42, w: 0.4 }),
  data: { ...v.parse(textData, {}), text: "Your text here", bold: true, shadow: true },
});

export const createBadgeElement = (): ElementOf<"badge"> => ({
  ...createStreamElement("badge", "Badge", { x: 0.04, y: 0.05, w: 0.1, h: 0.06 }),
  data: v.parse(badgeData, {}),
});

/** `aspect`: the picture's width divided by its height. */
export function createImageElement(src: string, aspect = 1): ElementOf<"image"> {
  const h = Math.min(0.6, (0.2 * designFrame.width) / designFrame.height / Math.max(0.1, aspect));
  return {
    ...createStreamElement("image", "Image", { x: 0.04, y: 0.05, w: 0.2, h }),
    data: { src, fit: "contain", radius: 0 },
  };
}

const welcomeCard = `<style>
.card { height: 100%; padding: 24px 32px; box-sizing: border-box; border-radius: 20px; background: linear-gradient(90deg, #625df5, #f77f00); color: #fff; font-family: "Figtree Variable", Inter, Arial, sans-serif; }
.card h2 { margin: 0 0 8px; font-size: 40px; }
.card p { margin: 0; font-size: 26px; opacity: 0.9; }
</style>

<div class="card">
  <h2>Welcome!</h2>
  <p>Thanks for joining the stream</p>
</div>`;

export const createHtmlCardElement = (): ElementOf<"html"> => ({
  ...createStreamElement("html", "HTML", { x: 0.3, y: 0.7, w: 0.4, h: 0.16 }),
  data: { html: welcomeCard },
});

/** Half the width and height that an element covers when it is turned, as parts of the frame. */
export function reachOf({ w, h, rotation }: Pick<StreamElement, "w" | "h" | "rotation">) {
  const angle = (rotation * Math.PI) / 180;
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  const shape = designFrame.width / designFrame.height;
  return { width: (cos * w + (sin * h) / shape) / 2, height: (sin * w * shape + cos * h) / 2 };
}

export const weightOf = ({ fontWeight, bold }: TextData) => Math.round(fontWeight ?? (bold ? 700 : 400));
