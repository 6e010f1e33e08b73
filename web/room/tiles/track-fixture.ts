/** A video track with one colour. */
export function colourTrack(colour = "teal") {
  // An unsized canvas is 300 by 150 pixels, all of it filled here.
  const canvas = document.createElement("canvas");
  const context = canvas.getContext("2d");
  if (context) {
    context.fillStyle = colour;
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  // A stream without video tracks leaves `track` undefined.
  const [track] = canvas.captureStream().getVideoTracks();
  if (!track) throw new Error("This browser captures no canvas");
  return track;
}
