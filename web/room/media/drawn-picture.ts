import { PicturePipeline, picturesOf } from "./picture-pipeline.ts";
import { inTrueColours } from "./true-colours.ts";

/** What a canvas shows, as a track whose colours arrive. */
export function drawnPicture(canvas: HTMLCanvasElement) {
  const drawn = canvas.captureStream().getVideoTracks()[0] as MediaStreamTrack;
  if (!PicturePipeline.isSupported) return drawn;
  const made = new MediaStreamTrackGenerator({ kind: "video" });
  const sending = picturesOf(drawn).pipeThrough(inTrueColours()).pipeTo(made.writable);
  sending.catch(() => {}).finally(() => drawn.stop()); // `made` was stopped
  return made;
}
