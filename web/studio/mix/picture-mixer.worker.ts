/*
 * Runs the mixer's loop in a worker. Orders from the page change the module's shared state, which
 * holds the scene, the rate, the feeds and the painted pictures. Apart from that, a timed loop
 * paints this state on one canvas and writes a video frame from it on each turn. Painting is
 * skipped while nothing looks different, but the frame is still written. Snapshots use the same
 * pictures on a canvas of their own.
 */
import { makePictures, received } from "../../room/media/picture-worker.ts";
import { Feed } from "./feed.ts";
import type { MovingPicture } from "./moving-picture.ts";
import { closePainting, pictureOfPainting } from "./painting.ts";
import type { MixerOrder, PictureCount } from "./picture-mixer.ts";
import { paintScene, type PictureOf } from "./scene-painter.ts";
import { pageTime, scheduleAnimationFrame } from "./schedule.ts";
import type { Scene, SceneItem } from "./scene.ts";

const tellEvery = 100;

const feeds = new Map<string, Feed>();
const paintings = new Map<string, ImageBitmap | MovingPicture>();
const canvas = new OffscreenCanvas(1, 1);
const context = canvas.getContext("2d", { alpha: false, desynchronized: true }) as OffscreenCanvasRenderingContext2D;
let scene: Scene = { width: 1, height: 1, items: [] };
let rate = 30;
let told: MessagePort | undefined;
const count = { made: 0, painted: 0 };
let shownMoment = "";
/** Whether something other than a feed has changed the picture. */
let isChanged = true;

makePictures<MixerOrder>({
  order: follow,
  prepare:
    async () =>
    ({ made }) =>
      mix(made),
});

/**
 * Fields that an order leaves out keep their former values. Names are dropped before new feeds and
 * paintings are taken in, so a name that is in both ends up with its new picture. The snapshot
 * comes last and so sees what the same order has brought.
 */
function follow(order: MixerOrder) {
  told = order.told ?? told;
  rate = order.rate ?? rate;
  scene = order.scene ?? scene;
  for (const name of order.dropped ?? []) {
    feeds.get(name)?.close();
    feeds.delete(name);
    closePainting(paintings.get(name));
    paintings.delete(name);
  }
  for (const [name, pictures] of Object.entries(order.feeds ?? {})) {
    // A new track under a known name goes to the same Feed. Taking it isn't awaited, and a failure
    // is logged without stopping the loop.
    const feed = feeds.get(name) ?? new Feed();
    feeds.set(name, feed);
    feed.take(received(pictures)).catch((error: unknown) => console.warn("[mixer]", name, error));
  }
  for (const [name, painting] of Object.entries(order.paintings ?? {})) {
    closePainting(paintings.get(name));
    paintings.set(name, painting);
  }
  if (order.snapshot) takeSnapshot(order.snapshot.scene, order.snapshot.to);
  // `momentOf` only looks at schedules, so a new box, opacity or painting would go unnoticed
  // without this.
  isChanged = true;
}

/** Makes pictures at their own pace, whatever the page does. One that would come late is left out. */
async function mix(made: WritableStream<VideoFrame>) {
  const writer = made.getWriter();
  let next = performance.now();
  let toldAt = 0;
  for (;;) {
    paint();
    // Frame timestamps are in microseconds, hence the factor. Waiting for the write holds the loop
    // back when the receiver is slow.
    await writer.write(new VideoFrame(canvas, { timestamp: performance.now() * 1000 }));
    count.made++;
    const now = performance.now();
    // A sampled scene needs the page's drawing for each picture, so the page is told after every
    // one.
    if (now - toldAt >= tellEvery || scene.isSampled) {
      const seen = [...feeds].flatMap(([name, { hasPicture }]) => (hasPicture ? name : []));
      told?.postMessage({ ...count, seen } satisfies PictureCount);
      toldAt = now;
    }
    // Counts from the time that was due, not from now, so that the work's own time doesn't add up.
    // At 25 a second, after 1000 comes 1040: at 1015 it waits 25 ms. At 1100 it goes on at once
    // from 1100, without a burst to catch up.
    next = Math.max(next + 1000 / rate, now);
    await new Promise((due) => setTimeout(due, next - now));
  }
}

/** Paints the next picture. Encoders need a steady pace, so without a change they get the same one again. */
function paint() {
  // One time serves both the comparison and the painting, so that `shownMoment` matches what is on
  // the canvas.
  const now = pageTime();
  const hasNews = scene.items.some(({ source }) => feeds.get(source)?.isNew);
  const moment = scene.items.map((item) => momentOf(item, now)).join();
  if (!hasNews && !isChanged && moment === shownMoment) return;
  shownMoment = moment;
  isChanged = false;
  count.painted++;
  const { width, height } = scene;
  // Setting a canvas's size clears it and resets its context, even if the size is the same.
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  paintScene(context, scene, pictureOf, now);
}

/** A value that changes whenever an item looks different. */
function momentOf({ source, schedule }: SceneItem, now: number) {
  if (!schedule) return "";
  const { active, elapsedMs } = scheduleAnimationFrame(schedule, now);
  const painting = paintings.get(source);
  // For a moving picture that ends at 2000, this grows up to 2000 and then stays, so repainting
  // stops with the movement. Anything else gives 0 while it is shown, and so only its coming and
  // going count here.
  return active ? Math.min(elapsedMs, painting && "end" in painting ? painting.end : 0) : "unseen";
}

const pictureOf: PictureOf = (source, item, elapsed) => {
  // A painting goes before a feed of the same name.
  const painting = paintings.get(source);
  return painting ? pictureOfPainting(painting, elapsed) : feeds.get(source)?.pictureFor(item);
};

function takeSnapshot(scene: Scene, to: MessagePort) {
  const own = new OffscreenCanvas(scene.width, scene.height);
  const context = own.getContext("2d", { alpha: false });
  if (context) paintScene(context, scene, pictureOf);
  const picture = own.transferToImageBitmap();
  to.postMessage(picture, [picture]);
}
