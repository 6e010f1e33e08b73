// Pictures that a worker can't paint, as it lacks the page's fonts: names, and initials for people without a camera.
import { nameInitial } from "../../core/look/name-initial.ts";
import type { Painting } from "../mix/painting.ts";
import type { CompositorSource } from "./stage-layout.ts";

/**
 * Their places in the list serve as gradient offsets, 0 and 1. A third colour would get offset 2,
 * which `addColorStop` refuses with an error.
 */
const backgroundColours = ["#121a24", "#06090d"] as const;
const placeholder = "#20242c";
const palette = ["#4136F1", "#8743FF", "#0ea5e9", "#0d9488", "#f59e0b", "#ef4444", "#ec4899", "#22c55e"];
// eslint-disable-next-line texts/words
const roles = { host: "Host", cohost: "Co-host", presenter: "Presenter", guest: "", share: "" };
const fontFamily = '"Figtree Variable", "Segoe UI", system-ui, "Noto Sans", sans-serif';
const labelFont = `600 15px ${fontFamily}`;

/** The colour beside a share of another shape. */
export const letterbox = "#0b1017";

export const backgroundPainting = (width: number, height: number): Painting => ({
  name: `background ${String(width)}x${String(height)}`,
  width,
  height,
  paint(context) {
    const gradient = context.createLinearGradient(0, 0, width, height);
    // `place` is the index, so the first colour sits in the top left corner and the second in the
    // bottom right one.
    backgroundColours.forEach((colour, place) => gradient.addColorStop(place, colour));
    context.fillStyle = gradient;
    context.fillRect(0, 0, width, height);
  },
});

/** Stands in place of a camera that is off. */
export const avatarPainting = (label: string, width: number, height: number): Painting => ({
  name: `avatar ${String(width)}x${String(height)} ${label}`,
  width,
  height,
  paint(context) {
    context.fillStyle = placeholder;
    context.fillRect(0, 0, width, height);
    // Follows the shorter side: 320x180 gives a radius of 36, and with it letters of 32 px (0.9 *
    // 36 = 32.4, rounded).
    const radius = 0.2 * Math.min(width, height);
    // From here on 0,0 is the middle of the tile, so the fill of the whole tile has to come before
    // this.
    context.translate(width / 2, height / 2);
    context.beginPath();
    context.arc(0, 0, radius, 0, 2 * Math.PI);
    context.fillStyle = colorFor(label);
    context.fill();
    context.fillStyle = "#fff";
    context.font = `600 ${String(Math.round(0.9 * radius))}px ${fontFamily}`;
    context.textAlign = "center";
    context.textBaseline = "middle";
    context.fillText(initials(label), 0, 0.04 * radius);
  },
});

/** A label with name, role and whether the microphone is off. `scale` makes it as large in every quality. */
export function labelPainting({ label, role, muted }: CompositorSource, scale: number): Painting {
  // `filter(Boolean)` drops an empty role along with its dash: "Ana" as a cohost reads "Ana -
  // Co-host", as a guest just "Ana".
  const text = [label, roles[role]].filter(Boolean).join(" - ");
  const length = lengthOf(text);
  // The size is in real pixels, after scaling. A muted text 100 wide at scale 2 makes (100 + 20 +
  // 24) * 2 = 288 by 56.
  return {
    name: `label ${String(scale)} ${muted ? "muted" : "open"} ${text}`,
    width: Math.round((length + 20 + (muted ? 24 : 0)) * scale),
    height: Math.round(28 * scale),
    paint(context) {
      context.scale(scale, scale);
      context.beginPath();
      // In unscaled units, as the context is scaled already. This sum must stay equal to the one
      // behind `width`, or the box is cut off or leaves a gap.
      context.roundRect(0, 0, length + 20 + (muted ? 24 : 0), 28, 8);
      context.fillStyle = "rgb(12 16 20 / 0.72)";
      context.fill();
      context.fillStyle = "#fff";
      context.font = labelFont;
      context.textBaseline = "middle";
      context.fillText(text, 10, 15);
      if (muted) drawMutedMic(context, 10 + length + 6, 14);
    },
  };
}

/**
 * Keyed by the text alone, since `lengthOf` measures in a single font, `labelFont`, and without
 * scale.
 */
const lengths = new Map<string, number>();
let ruler: OffscreenCanvasRenderingContext2D | null = null;

function lengthOf(text: string) {
  const known = lengths.get(text);
  if (known !== undefined) return known;
  ruler ??= new OffscreenCanvas(1, 1).getContext("2d");
  if (ruler) ruler.font = labelFont;
  // Rounded up, so that the box is not narrower than its text. Without a 2D context the length
  // counts as 0.
  const length = Math.ceil(ruler?.measureText(text).width ?? 0);
  lengths.set(text, length);
  return length;
}

function drawMutedMic(context: OffscreenCanvasRenderingContext2D, x: number, y: number) {
  // Starts a new path each time; otherwise every stroke would draw the earlier shapes again.
  const stroke = (draw: () => void) => {
    context.beginPath();
    draw();
    context.stroke();
  };
  context.strokeStyle = "#f87171";
  context.lineWidth = 2;
  context.beginPath();
  context.roundRect(x + 5, y - 8, 6, 10, 3);
  context.fillStyle = "#f87171";
  context.fill();
  // Angles run clockwise from the right, so this is the lower arc, open at the top, that holds the
  // capsule.
  stroke(() => context.arc(x + 8, y + 1, 6, 0.15 * Math.PI, 0.85 * Math.PI));
  stroke(() => {
    context.moveTo(x + 8, y + 7);
    context.lineTo(x + 8, y + 9);
  });
  stroke(() => {
    context.moveTo(x + 1, y - 8);
    context.lineTo(x + 15, y + 9);
  });
}

/** The first letters of a name's first two words; "?" without any. */
export const initials = (name: string) => nameInitial(name.trim().replace(/\s+/g, " ")).toUpperCase() || "?";

/** A name's colour, always the same. */
export function colorFor(name: string) {
  let sum = 0;
  // `| 0` keeps the sum a 32-bit integer, which may turn negative, hence `Math.abs` below. "Al"
  // gives 31 * 65 + 108 = 2123, and 2123 % 8 = 3 picks the fourth colour. An empty name gets the
  // first.
  for (let index = 0; index < name.length; index++) sum = (31 * sum + name.charCodeAt(index)) | 0;
  return palette[Math.abs(sum) % palette.length] as string;
}
