/*
 * Sends one drawn picture through inTrueColours, a VP8 encoder and a decoder, and compares the
 * colour that comes out with the one painted. The encoder's chunks go straight to the decoder
 * without their metadata, so the decoder has to assume the colours, as a receiver in a call does.
 */
import { expect, it } from "vitest";
import { inTrueColours } from "./true-colours.ts";

/** The colour that somebody in a call sees, as the encoder doesn't say how colours are meant. */
async function colourReceived(pictures: ReadableStream<VideoFrame>) {
  const reader = pictures.getReader();
  const { value: sent } = await reader.read();
  const seen = Promise.withResolvers<number[]>();
  const decoder = new VideoDecoder({
    output: (picture) => {
      const context = new OffscreenCanvas(1, 1).getContext("2d");
      context?.drawImage(picture, 0, 0, 1, 1);
      picture.close();
      seen.resolve([...(context?.getImageData(0, 0, 1, 1).data ?? [])]);
    },
    error: seen.reject,
  });
  decoder.configure({ codec: "vp8" });
  const encoder = new VideoEncoder({ output: (chunk) => decoder.decode(chunk), error: seen.reject });
  encoder.configure({ codec: "vp8", width: 320, height: 180 });
  if (sent) encoder.encode(sent, { keyFrame: true });
  sent?.close();
  // The encoder is flushed first, as its chunk must have reached the decoder before that one is
  // told to finish.
  await encoder.flush();
  await decoder.flush();
  await reader.cancel();
  return seen.promise;
}

it("brings what is drawn to the others in its own colours", async () => {
  const canvas = Object.assign(document.createElement("canvas"), { width: 320, height: 180 });
  const context = canvas.getContext("2d");
  const draw = () => {
    if (context) context.fillStyle = "rgb(188, 216, 211)";
    context?.fillRect(0, 0, 320, 180);
  };
  // Painted again and again, as the captured stream gives a picture only when the canvas changes.
  const drawing = setInterval(draw, 50);
  const [track] = canvas.captureStream().getVideoTracks() as [MediaStreamVideoTrack];
  const { readable: pictures } = new MediaStreamTrackProcessor({ track });
  const [red = 0, green = 0, blue = 0] = await colourReceived(pictures.pipeThrough(inTrueColours()));
  // VP8 loses detail, so each channel may be off by up to 6. If no pixel was read, the zeros fail
  // here.
  expect(Math.max(Math.abs(red - 188), Math.abs(green - 216), Math.abs(blue - 211))).toBeLessThan(7);
  track.stop();
  clearInterval(drawing);
});
