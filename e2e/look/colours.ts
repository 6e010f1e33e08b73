// What colour something has, and what lies behind it. Runs in the browser.
import { styleOf } from "./scene.ts";

interface Colour {
  red: number;
  green: number;
  blue: number;
  alpha: number;
}

const brush = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true });
const known = new Map<string, Colour>();

/** The colour written in any notation that the browser reads. */
export function colourOf(notation: string): Colour {
  const found = known.get(notation);
  if (found) return found;
  let colour = { red: 0, green: 0, blue: 0, alpha: 0 };
  if (brush) {
    brush.clearRect(0, 0, 1, 1);
    brush.fillStyle = notation;
    brush.fillRect(0, 0, 1, 1);
    const [red = 0, green = 0, blue = 0, alpha = 0] = brush.getImageData(0, 0, 1, 1).data;
    colour = { red, green, blue, alpha: alpha / 255 };
  }
  known.set(notation, colour);
  return colour;
}

const pictures = "img, video, canvas, iframe, object, embed, svg, svg *";

function opacityOf(element: Element) {
  let opacity = 1;
  for (let part: Element | null = element; part; part = part.parentElement) opacity *= Number(styleOf(part).opacity);
  return opacity;
}

/** Whether an element hides what lies below it. */
export function paints(element: Element) {
  if (opacityOf(element) < 0.7) return false;
  return element.matches("img, video, canvas, iframe") || colourOf(styleOf(element).backgroundColor).alpha > 0.7;
}

/** Whether an element has no single colour, as pictures and gradients. */
function isUnknown(element: Element) {
  const { backgroundImage, backdropFilter, mixBlendMode, filter } = styleOf(element);
  if (element.matches(pictures) || backgroundImage !== "none" || backdropFilter !== "none") return true;
  if (mixBlendMode !== "normal" || filter !== "none") return true;
  return ["::before", "::after"].some((part) => {
    const style = getComputedStyle(element, part);
    if (style.content === "none" || style.content === "normal") return false;
    return style.backgroundImage !== "none" || colourOf(style.backgroundColor).alpha > 0.05;
  });
}

const over = (upper: Colour, lower: Colour): Colour => {
  const mix = (name: "red" | "green" | "blue") => upper[name] * upper.alpha + lower[name] * (1 - upper.alpha);
  return { red: mix("red"), green: mix("green"), blue: mix("blue"), alpha: 1 };
};

/** The colour behind the first of the elements at a place, from the top down, or undefined if nobody can say. */
export function groundAt(stack: Element[]): Colour | undefined {
  const layers: Colour[] = [];
  for (const element of stack) {
    if (isUnknown(element)) return;
    const colour = colourOf(styleOf(element).backgroundColor);
    const layer = { ...colour, alpha: colour.alpha * opacityOf(element) };
    layers.push(layer);
    if (layer.alpha > 0.99) break;
  }
  return layers.reduceRight((ground, layer) => over(layer, ground), { red: 255, green: 255, blue: 255, alpha: 1 });
}

const lightOf = ({ red, green, blue }: Colour) => {
  const [r = 0, g = 0, b = 0] = [red, green, blue]
    .map((value) => value / 255)
    .map((value) => (value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4));
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
};

const hex = ({ red, green, blue }: Colour) =>
  `#${[red, green, blue].map((value) => Math.round(value).toString(16).padStart(2, "0")).join("")}`;

/** The contrast of an element's words with their ground, from 1 to 21. */
export function contrast(element: Element, ground: Colour) {
  const { color, textShadow } = styleOf(element);
  const own = colourOf(color);
  const seen = over({ ...own, alpha: own.alpha * opacityOf(element) }, ground);
  const [dark = 0, light = 0] = [lightOf(seen), lightOf(ground)].toSorted((a, b) => a - b);
  const ratio = textShadow === "none" ? (light + 0.05) / (dark + 0.05) : 21;
  return { ratio, colours: `${hex(seen)} on ${hex(ground)}` };
}
