/*
 * Repaints a camera's frames in a worker: each passes through the painter, which asks the finder
 * where the person is, and goes on to `made`.
 */
import { makePictures, repainted } from "../media/picture-worker.ts";
import type { BackgroundEffect } from "./background-effect.ts";
import { BackgroundPainter } from "./background-painter.ts";
import { PersonFinder } from "./person-finder.ts";

/**
 * Shared by `order` and `prepare`, so a new effect reaches the frames painted after it.
 */
const painter = new BackgroundPainter();

makePictures<BackgroundEffect<ImageBitmap>>({
  order: (effect) => painter.setEffect(effect),
  prepare: async () => {
    const finder = await PersonFinder.load();
    return async ({ pictures: [camera], made }) => {
      const changed = repainted((frame) => painter.paint(frame, (picture) => finder.find(picture)));
      await camera?.pipeThrough(changed).pipeTo(made);
    };
  },
});
