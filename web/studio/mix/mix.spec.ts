/*
 * Checks in a real browser how scenes are painted, how pictures of a track are kept and how a
 * mixer turns them into one track. The painting tests draw a two-coloured picture with
 * `paintScene` and read single pixels back. The others push frames or tracks through `Feed`,
 * `CanvasMixer` and `ShownScene` and mostly poll, since pictures arrive in their own time. Within
 * a test the steps build on each other, so their order matters.
 */
import { expect, it, vi } from "vitest";
import { colourTrack } from "../../room/tiles/track-fixture.ts";
import { CanvasMixer } from "./canvas-mixer.ts";
import { Feed } from "./feed.ts";
import { PictureMixer } from "./picture-mixer.ts";
import { paintScene, type PictureOf, wholeIn } from "./scene-painter.ts";
import type { Scene, SceneItem } from "./scene.ts";
import { ShownScene } from "./shown-scene.ts";

/**
 * By default the item covers the whole scene of 100 by 100; each test names only what differs.
 */
const item = (marks: Partial<SceneItem>): SceneItem => ({
  source: "left",
  box: { x: 0, y: 0, w: 100, h: 100 },
  fit: "cover",
  ...marks,
});

/** A picture of four by one, red on the left and blue on the right. */
function twoColours() {
  // Four times as wide as high, so the fits differ visibly in a square box: "cover" shows the
  // columns 150 to 250, half red and half blue, while "contain" gives a strip 25 high.
  const image = new OffscreenCanvas(400, 100);
  const context = image.getContext("2d");
  for (const [index, colour] of ["red", "blue"].entries()) {
    if (context) context.fillStyle = colour;
    context?.fillRect(index * 200, 0, 200, 100);
  }
  return { image, width: 400, height: 100 };
}

const pictureOf: PictureOf = (source) => (source === "left" || source === "name" ? twoColours() : undefined);

function paint(items: SceneItem[], size = 100) {
  // Without alpha, places that nothing has painted read as black.
  const context = new OffscreenCanvas(size, size).getContext("2d", { alpha: false });
  if (!context) throw new Error("No canvas here");
  // The scene stays 100 by 100 whatever `size` is, so a larger canvas tests the scaling.
  const scene: Scene = { width: 100, height: 100, items };
  paintScene(context, scene, pictureOf);
  const names: Record<string, string> = { "255,0,0": "red", "0,0,255": "blue", "0,0,0": "black", "0,128,0": "green" };
  return (x: number, y: number) => {
    const colour = [...context.getImageData(x, y, 1, 1).data.slice(0, 3)].join();
    return names[colour] ?? colour;
  };
}

it("crops a picture to its box, shows all of it, or stretches it", () => {
  const cropped = paint([item({})]);
  expect([cropped(5, 5), cropped(95, 95)]).toEqual(["red", "blue"]);
  const whole = paint([item({ fit: "contain", ground: "green" })]);
  // The strip reaches from 37.5 to 62.5, so the ground shows at height 5 and the picture at 50.
  expect([whole(5, 5), whole(5, 50), whole(95, 50)]).toEqual(["green", "red", "blue"]);
  // 937 / (16 / 9) is about 527, and the rest is halved: 12 + (696 - 527) / 2 = 96.5, rounded to
  // 97.
  expect(wholeIn({ x: 12, y: 12, w: 937, h: 696 }, 16 / 9)).toEqual({ x: 12, y: 97, w: 937, h: 527 });
});

it("paints a scene alike in any size, the last item on top", () => {
  const items = [
    item({ fit: "fill", radius: 20, line: { colour: "green", width: 10 } }),
    item({ box: { x: 40, y: 40, w: 20, h: 20 }, source: "nothing", standIn: "name", rotation: 180 }),
    item({ source: "nothing", ground: "green", opacity: 0 }),
  ];
  for (const scale of [1, 3]) {
    const at = paint(items, 100 * scale);
    const seen = [at(scale, scale), at(5 * scale, 50 * scale), at(20 * scale, 50 * scale), at(45 * scale, 50 * scale)];
    expect(seen).toEqual(["black", "green", "red", "blue"]);
  }
});

it("leaves out what can't be painted, and paints the others at their places", () => {
  const empty = new OffscreenCanvas(0, 0); // which browsers refuse to draw
  const context = new OffscreenCanvas(100, 100).getContext("2d");
  // The rounding and turning of the failing item must not carry over to the next: a corner cut at
  // radius 50 would leave the pixel at 1,1 unpainted.
  const items = [item({ source: "empty", radius: 50, rotation: 45 }), item({ source: "left" })];
  if (context)
    paintScene(context, { width: 100, height: 100, items }, (source) =>
      source === "empty" ? { image: empty, width: 1, height: 1 } : twoColours(),
    );
  expect([...(context?.getImageData(1, 1, 1, 1).data ?? [])]).toEqual([255, 0, 0, 255]);
});

it("keeps the last picture of a track that has ended until another one brings the next", async () => {
  const feed = new Feed();
  // RGBX takes four bytes per pixel, so a frame 160 wide needs 160 * 90 * 4 = 57,600 bytes.
  const frame = (codedWidth: number) =>
    new VideoFrame(new Uint8Array(codedWidth * 90 * 4), { format: "RGBX", codedWidth, codedHeight: 90, timestamp: 0 });
  const streamOf = (width: number) =>
    new ReadableStream<VideoFrame>({
      start(pictures) {
        pictures.enqueue(frame(width));
        // Ends the stream after its single frame, which lets `take` resolve.
        pictures.close();
      },
    });
  // Every call counts as a use of the picture, so the number of calls below matters. A frame of
  // 160 by 90 fits the box at half its size.
  const width = () => feed.pictureFor(item({ box: { x: 0, y: 0, w: 80, h: 45 }, fit: "contain" }))?.width;
  expect(width()).toBeUndefined();
  await feed.take(streamOf(160));
  expect(width()).toBe(160);
  // Not awaited, as this stream brings nothing and stays open. It displaces the former reader but
  // not the picture.
  const silent = feed.take(new ReadableStream());
  expect(width()).toBe(160);
  // `Feed` shrinks a picture from its fourth use on. Two calls came before, so the second poll at
  // the earliest sees 80.
  await expect.poll(() => width()).toBe(80); // used again and again, it is kept in that size
  // The new frame sets the uses back to zero, hence the full width again. Taking this stream also
  // cancels the silent one, so `silent` can resolve at the end.
  await feed.take(streamOf(320));
  expect(width()).toBe(320);
  feed.close();
  expect(width()).toBeUndefined();
  await silent;
});

it("makes one track of several, also where workers get no pictures", async () => {
  let [count, pictured]: [number, readonly string[]] = [0, []];
  const mixer = new CanvasMixer(({ made, seen }) => ([count, pictured] = [made, seen]));
  const half = (source: string, x: number) => item({ source, box: { x, y: 0, w: 160, h: 180 } });
  mixer.feed("left", colourTrack("red"));
  mixer.paint("right", await createImageBitmap(new ImageData(Uint8ClampedArray.from([0, 0, 255, 255]), 1, 1)));
  // The green ground lies beneath "left" and shows as soon as that has no picture.
  mixer.show(
    { width: 320, height: 180, items: [{ ...half("", 0), ground: "green" }, half("left", 0), half("right", 160)] },
    30,
  );
  await mixer.start(30);

  const video = Object.assign(document.createElement("video"), {
    muted: true,
    srcObject: new MediaStream([mixer.track]),
  });
  await video.play();
  const context = new OffscreenCanvas(320, 180).getContext("2d", { willReadFrequently: true });
  // Draws the video's current frame before reading, so each poll sees the latest one. The
  // thresholds leave room for colours that shift on their way through a video; green counts as
  // "neither".
  const reddest = (x: number) => {
    context?.drawImage(video, 0, 0, 320, 180);
    const [red = 0, , blue = 0] = context?.getImageData(x, 90, 1, 1).data ?? [];
    return red > 200 && blue < 60 ? "red" : blue > 200 && red < 60 ? "blue" : "neither";
  };
  await expect.poll(() => [reddest(40), reddest(280)]).toEqual(["red", "blue"]);
  expect(video.videoWidth).toBe(320);
  // `seen` lists videos only, so the painting "right" is missing from it.
  await expect.poll(() => pictured).toEqual(["left"]);
  // Uses a scene of its own, in which "right" moves to the left edge, while the track goes on with
  // the other scene.
  const snapshot = await mixer.snapshot({ width: 160, height: 180, items: [half("right", 0)] });
  expect([snapshot.width, snapshot.height]).toEqual([160, 180]);

  // Nothing is drawn on this canvas, so the new video waits for its first picture and the red one
  // stays.
  mixer.feed("left", document.createElement("canvas").captureStream().getVideoTracks()[0] as MediaStreamTrack);
  let before = count;
  // Lets further beats pass, so that the check below doesn't merely see a frame from before the
  // change.
  await expect.poll(() => count).toBeGreaterThan(before + 1);
  expect(reddest(40), "the last picture stays until the next one comes").toBe("red");
  mixer.feed("left", colourTrack("blue"));
  await expect.poll(() => reddest(40)).toBe("blue");

  before = count;
  mixer.drop("left");
  await expect.poll(() => [reddest(40), reddest(280)]).toEqual(["neither", "blue"]);
  await expect.poll(() => count).toBeGreaterThan(before); // counted once a second
  mixer.stop();
  expect(mixer.track.readyState).toBe("ended");
});

it("goes on with another track when making pictures fails, unless it fails again soon", async () => {
  const failures: PromiseWithResolvers<Error>[] = [];
  const fails = () => failures.at(-1)?.resolve(new Error("No more pictures"));
  // Makes `ShownScene` turn to `CanvasMixer`, whose failures the test can control.
  Object.assign(PictureMixer, { isSupported: false });
  // `CanvasMixer` has no such member itself. Each read makes a new promise, and `fails` resolves
  // the one read last, which belongs to the mixer in use.
  Object.defineProperty(CanvasMixer.prototype, "failure", {
    get: () => {
      const failure = Promise.withResolvers<Error>();
      failures.push(failure);
      return failure.promise;
    },
  });
  // Time stands still unless the test moves it, so it decides how far apart the failures are.
  const now = vi.spyOn(performance, "now").mockReturnValue(0);
  const renewed: (MediaStreamTrack | null)[] = [];
  const shown = new ShownScene(
    () => {},
    (track) => renewed.push(track),
  );
  const first = shown.track;
  await shown.start(30);
  // The first failure comes a minute after the start and is answered with a new track.
  now.mockReturnValue(60_000);
  fails();
  await expect.poll(() => renewed).toHaveLength(1);
  const [second] = renewed;
  expect([second === shown.track, second?.readyState, first.readyState]).toEqual([true, "live", "ended"]);
  // The clock hasn't moved since the last failure, so this one counts as soon after it, and the
  // listener gets null instead of a track.
  fails();
  await expect.poll(() => renewed.at(-1)).toBeNull();
  shown.stop();
});
