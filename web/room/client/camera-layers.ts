/** The smallest picture of which browsers send three sizes. */
const threeLayersFrom = 960 * 540;

/** The sizes in which a camera is sent, the smallest first. Each viewer gets the one that fits their tile. */
export function cameraLayers({ width = 640, height = 360 }: MediaTrackSettings): RTCRtpEncodingParameters[] {
  const isLarge = width * height >= threeLayersFrom;
  const scales = isLarge ? [4, 2, 1] : [2, 1];
  return scales.map((scaleResolutionDownBy) => ({
    scaleResolutionDownBy,
    maxBitrate: Math.round((isLarge ? 2_500_000 : 900_000) / scaleResolutionDownBy ** 1.5),
  }));
}

/** Screens and films come in two sizes: phones read the smaller one as well. */
export const screenLayers: RTCRtpEncodingParameters[] = [
  { scaleResolutionDownBy: 2, maxBitrate: 1_000_000 },
  { scaleResolutionDownBy: 1, maxBitrate: 4_000_000 },
];
