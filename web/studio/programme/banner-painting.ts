/*
 * Measures a banner's text and turns it into a box on the stage with a painting to fill it. The
 * size worked out from the text is the basis for both, and it is then shrunk and moved to fit the
 * stage. Measuring and painting take their font from the same function, as otherwise the text
 * would not fit the box made for it.
 */
import type { BannerConfig } from "../../../protocol/brand-record.ts";
import type { Painting } from "../mix/painting.ts";
import { studioFrame } from "./studio-frame.ts";

const padding = 10;
const corner = 15;

const fontOf = ({ fontSize, fontStyle }: BannerConfig) => `${String(fontSize)}px ${fontStyle}, sans-serif`;

/**
 * Made at first use and then shared, so its font has to be set again before each measurement.
 */
let ruler: OffscreenCanvasRenderingContext2D | null = null;

/** The banner with the size that its text needs. */
export function measuredBanner(config: BannerConfig) {
  ruler ??= new OffscreenCanvas(1, 1).getContext("2d");
  if (ruler) ruler.font = fontOf(config);
  const lines = config.text.split("\n");
  const widest = Math.max(...lines.map((line) => ruler?.measureText(line).width ?? 0));
  const lineHeight = Math.round(1.2 * config.fontSize);
  // At least one font size wide, so an empty text still has a box: at font size 40 it is 40 + 20 =
  // 60 wide and 48 + 20 = 68 high.
  const width = Math.ceil(Math.max(widest, config.fontSize)) + 2 * padding;
  const height = lines.length * lineHeight + 2 * padding;
  return { ...config, width, height, lineHeight, lineSpace: 0, textX: padding, textY: padding };
}

/** The banner as large as its text, and always whole: smaller if the stage is, and moved in when it grows. */
export function bannerOnStage(config: BannerConfig, scale: number) {
  const banner = measuredBanner(config);
  // A banner twice as wide as the stage gets at most 0.5; one that fits keeps 1, as banners are
  // never enlarged here.
  const shrink = Math.min(1, studioFrame.width / banner.width, studioFrame.height / banner.height);
  const [width, height] = [banner.width * shrink, banner.height * shrink];
  const x = Math.min(config.x, studioFrame.width - width);
  const y = Math.min(config.y, studioFrame.height - height);
  const box = { x, y, width, height };
  const size = scale * shrink;
  // The name leaves out the position, so moving a banner keeps its name, while another text,
  // colour or size gives a new one.
  const painting: Painting = {
    name: `banner ${JSON.stringify([{ ...config, x: 0, y: 0 }, size])}`,
    width: Math.ceil(banner.width * size),
    height: Math.ceil(banner.height * size),
    paint(context) {
      context.scale(size, size);
      context.beginPath();
      context.roundRect(0, 0, banner.width, banner.height, corner);
      context.fillStyle = config.backgroundColor;
      context.fill();
      context.font = fontOf(config);
      context.textBaseline = "middle";
      context.fillStyle = config.textColor;
      // Lines are placed by their middle: at font size 40 the first is at 10 + 0.5 * 48 = 34, the
      // second at 82.
      for (const [index, line] of config.text.split("\n").entries())
        context.fillText(line, banner.textX, banner.textY + (index + 0.5) * banner.lineHeight);
    },
  };
  return { box, painting };
}
