import type { types } from "mediasoup-client";
import { ProducerKind } from "../../../protocol/enumerations.ts";

/**
 * The smallest pictures, in dots, of which browsers send three sizes and two. Of others they leave out the larger ones.
 */
const threeSizesFrom = 960 * 540;
const twoSizesFrom = 640 * 360;

/** Each size is half as wide as the next. */
const sizes = (count: number, rates: number[]): RTCRtpEncodingParameters[] =>
  rates.map((maxBitrate, size) => ({ scaleResolutionDownBy: 2 ** Math.max(0, count - 1 - size), maxBitrate }));

/**
 * The sizes in which a camera is sent, the smallest first. Each viewer gets the one that fits their tile. Four of the
 * smallest pass a line of 1 Mbit/s together with the smallest size of a screen.
 */
export function cameraLayers({ width = 640, height = 360 }: MediaTrackSettings) {
  return width * height >= threeSizesFrom ? sizes(3, [150_000, 700_000, 2_500_000]) : sizes(2, [150_000, 900_000]);
}

/**
 * Names the sizes of a camera in points. A computer that is too slow shrinks its picture, and would otherwise shrink each
 * size with it, and then leave out the largest. Browsers that can't do it pass over it.
 */
export async function holdCameraSizes({ rtpSender }: types.Producer) {
  const parameters = rtpSender?.getParameters();
  if (!parameters) return;
  const longerSides = parameters.encodings.length > 2 ? [320, 640, 1920] : [320, 1920];
  parameters.encodings.forEach((encoding, size) => {
    const side = longerSides[size];
    Object.assign(encoding, { scaleResolutionDownTo: { maxWidth: side, maxHeight: side } });
  });
  await rtpSender?.setParameters(parameters);
}

/** What has the sizes of a screen. */
export const screenKinds: readonly ProducerKind[] = [
  ProducerKind.ShareScreen,
  ProducerKind.PresentationVideo,
  ProducerKind.WatchPartyVideo,
  ProducerKind.TriviaVideo,
];

/** The same for a screen or a film. The largest size that a browser sends is always the whole picture. */
export function screenLayers({ width = 1920, height = 1080 }: MediaTrackSettings) {
  const dots = width * height;
  return sizes(dots >= threeSizesFrom ? 3 : dots >= twoSizesFrom ? 2 : 1, [200_000, 700_000, 4_000_000]);
}

/** Sends a shared window in the sizes that suit it by now. */
export async function fitScreen({ rtpSender, track }: types.Producer) {
  const parameters = rtpSender?.getParameters();
  const fitting = screenLayers(track?.getSettings() ?? {});
  const isFitting = parameters?.encodings.every(
    ({ scaleResolutionDownBy }, size) => scaleResolutionDownBy === fitting[size]?.scaleResolutionDownBy,
  );
  if (!parameters || isFitting) return;
  parameters.encodings.forEach((encoding, size) => Object.assign(encoding, fitting[size]));
  await rtpSender?.setParameters(parameters);
}
