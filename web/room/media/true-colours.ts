/** What calls and players take a picture for that doesn't tell its colours. */
const untold: VideoColorSpaceInit = {
  matrix: "rgb",
  primaries: "smpte170m",
  transfer: "smpte170m",
  fullRange: false,
};

/**
 * Chromium encodes a drawn picture in other colours than those that receive it know of: skin turns orange, and light
 * grey white. The same bytes under another name arrive as they were drawn.
 */
export function inTrueColours() {
  let bytes = new Uint8Array(); // kept: a new one for each picture takes longer than all the rest
  return new TransformStream<VideoFrame, VideoFrame>({
    async transform(frame, controller) {
      const { format, visibleRect, timestamp } = frame;
      if (!visibleRect || !format || !/^(RGB|BGR)/.test(format)) {
        controller.enqueue(frame);
        return;
      }
      try {
        const size = frame.allocationSize();
        if (bytes.length !== size) bytes = new Uint8Array(size);
        const layout = await frame.copyTo(bytes);
        const { width: codedWidth, height: codedHeight } = visibleRect;
        controller.enqueue(
          new VideoFrame(bytes, { format, codedWidth, codedHeight, layout, timestamp, colorSpace: untold }),
        );
      } finally {
        frame.close();
      }
    },
  });
}
