/*
 * Gives the picture worker a pipeline that takes the green background out of each camera frame,
 * one after the other, and writes the results to its output.
 */
import { makePictures } from "../../room/media/picture-worker.ts";
import { withoutBackground } from "./chroma-key.ts";

makePictures<null>({
  order: () => {},
  prepare: async () => {
    const keying = new TransformStream<VideoFrame, VideoFrame>({
      async transform(frame, controller) {
        try {
          controller.enqueue(await withoutBackground(frame));
        } finally {
          // Runs even if keying throws, as an open frame holds on to its memory. The result is a
          // frame of its own and stays open.
          frame.close();
        }
      },
    });
    return async ({ pictures: [camera], made }) => camera?.pipeThrough(keying).pipeTo(made);
  },
});
