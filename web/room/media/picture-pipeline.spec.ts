/*
 * Checks that `failure` still resolves once `start` has succeeded.
 */
import { expect, it } from "vitest";
import { PicturePipeline } from "./picture-pipeline.ts";

it("tells of a failure also after it has started", async () => {
  // One message brings both answers, "started" first, so the failure comes too late to reject
  // `start`.
  const script = `onmessage = () => [{ started: true }, { failure: "lost" }].forEach((answer) => postMessage(answer))`;
  const pictures = new PicturePipeline<null>(new Worker(URL.createObjectURL(new Blob([script]))));
  await pictures.start([], null);
  expect((await pictures.failure).message).toBe("lost");
  pictures.stop();
});
