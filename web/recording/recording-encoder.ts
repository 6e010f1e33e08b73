interface RecordingFormat {
  /** Empty where the encoder chooses. */
  mimeType: string;
  extension: string;
}

/**
 * The best first. "avc3" and Matroska allow the window to change its size meanwhile; "avc1" in MP4 doesn't. Where the
 * browser can't make AAC, the app does when it finishes the file.
 */
const RECORDING_FORMATS: readonly RecordingFormat[] = [
  { mimeType: "video/mp4;codecs=avc3,mp4a.40.2", extension: "mp4" },
  { mimeType: "video/mp4;codecs=avc3,opus", extension: "mp4" },
  { mimeType: "video/x-matroska;codecs=avc1,opus", extension: "mkv" },
  { mimeType: "video/webm;codecs=h264,opus", extension: "webm" },
  { mimeType: "video/webm;codecs=vp8,opus", extension: "webm" },
  { mimeType: "video/webm;codecs=vp9,opus", extension: "webm" },
  { mimeType: "video/webm", extension: "webm" },
];

export const getRecordingFormat = (): RecordingFormat =>
  RECORDING_FORMATS.find(({ mimeType }) => MediaRecorder.isTypeSupported(mimeType)) ?? {
    mimeType: "",
    extension: "webm",
  };

/** The video's bits per second. */
export function getVideoBitrate(track: MediaStreamTrack | undefined) {
  const { width, height, frameRate } = track?.getSettings() ?? {};
  const wanted = (width || 1920) * (height || 1080) * (frameRate || 30) * 0.2;
  return Math.round(Math.min(Math.max(wanted, 4_000_000), 16_000_000));
}

export function createEncoder(stream: MediaStream, { mimeType }: RecordingFormat) {
  const wishes = {
    mimeType,
    videoBitsPerSecond: getVideoBitrate(stream.getVideoTracks()[0]),
    audioBitsPerSecond: 192_000,
    // Milliseconds between key frames: an MP4 is written up to the last one, so a crash loses what comes after it.
    videoKeyFrameIntervalDuration: 1000,
  };
  return new MediaRecorder(stream, mimeType ? wishes : {});
}

let encoderWarm: Promise<void> | undefined;

/** Makes a first encoder before the user presses Record, as that takes a while. */
export const prewarmEncoder = () =>
  (encoderWarm ??= encodeColours().catch((error: unknown) => {
    console.warn("Recording encoder warm-up failed; the first recording may start slowly", error);
  }));

async function encodeColours() {
  const format = getRecordingFormat();
  if (!format.mimeType) return;
  const canvas = document.createElement("canvas");
  canvas.width = 320;
  canvas.height = 180;
  const context = canvas.getContext("2d");
  const stream = canvas.captureStream(15);
  let hue = 0;
  const painting = setInterval(() => {
    if (!context) return;
    context.fillStyle = `hsl(${String((hue += 24) % 360)} 50% 50%)`;
    context.fillRect(0, 0, canvas.width, canvas.height);
  }, 66);
  try {
    const encoder = new MediaRecorder(stream, { mimeType: format.mimeType });
    await new Promise<void>((encoded) => {
      encoder.ondataavailable = ({ data }) => {
        if (data.size) encoded();
      };
      encoder.start(100);
      setTimeout(encoded, 10_000);
    });
    encoder.stop();
  } finally {
    clearInterval(painting);
    for (const track of stream.getTracks()) track.stop();
  }
}
