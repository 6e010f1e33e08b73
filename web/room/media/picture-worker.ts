import type { PictureAnswer, PictureMessage, SentPictures } from "./picture-pipeline.ts";
import { picturesFrom, picturesTo } from "./picture-ports.ts";
import { inTrueColours } from "./true-colours.ts";

interface PictureStreams {
  pictures: ReadableStream<VideoFrame>[];
  made: WritableStream<VideoFrame>;
}

interface Maker<Order> {
  order: (order: Order) => void;
  /** Loads what is needed. Returns a function that works until the pictures end. */
  prepare: () => Promise<(streams: PictureStreams) => Promise<void>>;
}

export const received = (pictures: SentPictures) =>
  pictures instanceof MessagePort ? picturesFrom(pictures) : pictures;

/** Runs in the worker of a `PicturePipeline`. */
export function makePictures<Order>({ order, prepare }: Maker<Order>) {
  const answer = (message: PictureAnswer) => postMessage(message);
  const run = async ({ pictures, made }: Required<PictureMessage<Order>>["streams"]) => {
    const make = await prepare();
    // Tells of the first picture, which takes longest. Until then something else is shown.
    const firstTold = tellingFirst(() => answer({ started: true }));
    await Promise.all([
      make({ pictures: pictures.map(received), made: firstTold.writable }),
      made instanceof MessagePort
        ? firstTold.readable.pipeTo(picturesTo(made))
        : firstTold.readable.pipeThrough(inTrueColours()).pipeTo(made),
    ]);
    close();
  };
  addEventListener("message", ({ data }: MessageEvent<PictureMessage<Order>>) => {
    order(data.order);
    if (data.streams) void run(data.streams).catch((error: unknown) => answer({ failure: String(error) }));
  });
}

function tellingFirst(tell: () => void) {
  let isFirst = true;
  return new TransformStream<VideoFrame, VideoFrame>({
    transform(frame, controller) {
      controller.enqueue(frame);
      if (isFirst) tell();
      isFirst = false;
    },
  });
}

/** Changes each picture of a stream. */
export const repainted = (paint: (frame: VideoFrame) => VideoFrame) =>
  new TransformStream<VideoFrame, VideoFrame>({
    transform(frame, controller) {
      try {
        controller.enqueue(paint(frame));
      } finally {
        frame.close();
      }
    },
  });
