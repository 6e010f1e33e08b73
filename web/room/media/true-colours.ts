/** The colours that calls and players assume for a picture that doesn't say them. */
const untold: VideoColorSpaceInit = {
  matrix: "rgb",
  primaries: "smpte170m",
  transfer: "smpte170m",
  fullRange: false,
};

/**
 * Chromium encodes drawn pictures in colours that receivers don't expect: skin becomes orange, and light grey white.
 * This declares the same bytes differently, so that they arrive as they were drawn.
 */
export function inTrueColours() {
  let bytes = new Uint8Array(); // kept, as new memory for each picture takes longer than everything else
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
