/*
 * Sends a red track through both pairs of port functions and looks at the colour that comes out.
 * Everything runs in the page, without a worker.
 */
import { expect, it } from "vitest";
import { colourTrack } from "../tiles/track-fixture.ts";
import { givePictures, picturesFrom, picturesTo, takePictures } from "./picture-ports.ts";

it("brings a track's pictures over and back until it ends", async () => {
  const red = colourTrack("red");
  const { track, port } = takePictures();
  // Joins the two ways: pictures from the track go straight into the port that feeds the new one.
  const sent = picturesFrom(givePictures(red, new AbortController().signal)).pipeTo(picturesTo(port));
  const video = Object.assign(document.createElement("video"), { muted: true, srcObject: new MediaStream([track]) });
  await video.play();
  const context = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true });
  await expect
    .poll(() => {
      // Shrinks the picture to a single pixel. The limits leave room for colours that shift a
      // little on the way.
      context?.drawImage(video, 0, 0, 1, 1);
      const [red = 0, green = 0] = context?.getImageData(0, 0, 1, 1).data ?? [];
      return red > 200 && green < 60;
    })
    .toBe(true);
  // At the next request `givePictures` sees the ended track and sends `null`, which closes the
  // stream and lets `sent` resolve.
  red.stop();
  await sent;
});
