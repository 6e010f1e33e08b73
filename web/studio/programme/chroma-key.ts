/** A colour as its two colour differences in a video picture. Both are 128 for grey. */
type Chroma = readonly [u: number, v: number];

/** The green of a usual screen. */
const keyColour = [0x00, 0xb1, 0x40] as const;
/** How similar to the key a colour must be to go, how gradually others stay, and how much tint these lose. */
const similarity = 0.4;
const smoothness = 0.08;
const spill = 0.1;

const part = (value: number) => Math.min(1, Math.max(0, value));

const chromaOf = (red: number, green: number, blue: number): Chroma => [
  128 - 0.168736 * red - 0.331264 * green + 0.5 * blue,
  128 + 0.5 * red - 0.418688 * green - 0.081312 * blue,
];

/** How far a colour is from the key: 0 for green, 1 for grey, and more for other colours. Screens differ in hue. */
function distanceToKey(u: number, v: number) {
  const [keyU, keyV] = chromaOf(...keyColour).map((value) => value - 128) as [number, number];
  const strength = keyU * keyU + keyV * keyV;
  const along = (u * keyU + v * keyV) / strength;
  const across = Math.abs(u * keyV - v * keyU) / strength;
  return Math.hypot(Math.max(0, 1 - along), (0.8 * across) / Math.max(1, along));
}

/** For each pair of colour differences: how visible the colour stays, and its pair without the key's tint. */
function makeTable() {
  const table = { seen: new Uint8Array(65_536), u: new Uint8Array(65_536), v: new Uint8Array(65_536) };
  for (let pair = 0; pair < 65_536; pair++) {
    const [u, v] = [(pair >> 8) - 128, (pair & 255) - 128];
    const beyond = distanceToKey(u, v) - similarity;
    const colour = part(beyond / spill);
    table.seen[pair] = Math.round(255 * part(beyond / smoothness) ** 1.5);
    table.u[pair] = Math.round(128 + u * colour);
    table.v[pair] = Math.round(128 + v * colour);
  }
  return table;
}
const table = makeTable();

/** Memory that is used again for each picture, as taking new memory is slower than everything else. */
let kept = new Uint8Array();
const bytesFor = (size: number) => (kept.length === size ? kept : (kept = new Uint8Array(size)));

/** A picture without its green background. Call it for one at a time. */
export async function withoutBackground(frame: VideoFrame) {
  const { format, visibleRect } = frame;
  if (!visibleRect) return frame.clone();
  const { width, height } = visibleRect;
  return format === "I420" || format === "NV12" ? inPlanes(frame, width, height) : inDots(frame, width, height);
}

/** Handles pictures of cameras, which have one colour for four dots. */
async function inPlanes(frame: VideoFrame, width: number, height: number) {
  const size = frame.allocationSize();
  const [across, down] = [Math.ceil(width / 2), Math.ceil(height / 2)];
  const count = across * down;
  const bytes = bytesFor(size + 2 * count + width * height);
  const [light, first, second] = await frame.copyTo(bytes.subarray(0, size));
  if (!light || !first) return frame.clone();
  const [u, v, alpha] = [size, size + count, size + 2 * count];
  for (let y = 0; y < down; y++)
    for (let x = 0; x < across; x++) {
      const from = first.offset + y * first.stride + (second ? x : 2 * x);
      const pair = ((bytes[from] ?? 0) << 8) | (bytes[second ? second.offset + y * second.stride + x : from + 1] ?? 0);
      const at = y * across + x;
      bytes[u + at] = table.u[pair] ?? 0;
      bytes[v + at] = table.v[pair] ?? 0;
      const upper = alpha + 2 * y * width + 2 * x;
      const opacity = table.seen[pair] ?? 0;
      bytes[upper] = opacity;
      if (2 * x + 1 < width) bytes[upper + 1] = opacity;
      if (2 * y + 1 >= height) continue;
      bytes[upper + width] = opacity;
      if (2 * x + 1 < width) bytes[upper + width + 1] = opacity;
    }
  const layout = [
    light,
    { offset: u, stride: across },
    { offset: v, stride: across },
    { offset: alpha, stride: width },
  ];
  return pictureOf(bytes, "I420A", frame, layout);
}

/** Handles drawn pictures, such as a virtual background, which have a colour for each dot. */
async function inDots(frame: VideoFrame, width: number, height: number) {
  const bytes = bytesFor(4 * width * height);
  await frame.copyTo(bytes, { format: "RGBA" });
  for (let at = 0; at < bytes.length; at += 4) {
    const [u, v] = chromaOf(bytes[at] ?? 0, bytes[at + 1] ?? 0, bytes[at + 2] ?? 0);
    bytes[at + 3] = table.seen[((part(u / 255) * 255) << 8) | (part(v / 255) * 255)] ?? 0;
  }
  return pictureOf(bytes, "RGBA", frame);
}

const pictureOf = (
  bytes: Uint8Array<ArrayBuffer>,
  format: VideoPixelFormat,
  frame: VideoFrame,
  layout?: PlaneLayout[],
) =>
  new VideoFrame(bytes, {
    format,
    codedWidth: frame.visibleRect?.width ?? 0,
    codedHeight: frame.visibleRect?.height ?? 0,
    timestamp: frame.timestamp,
    colorSpace: frame.colorSpace.toJSON(),
    ...(layout && { layout }),
  });
