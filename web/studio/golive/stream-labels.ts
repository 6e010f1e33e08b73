// How a stream's figures are written.

const megabyte = 1024 ** 2;

export const uploadLabel = (kbps: number) => {
  if (!kbps) return "--";
  return kbps < 1000 ? `${String(kbps)} kbps` : `${(kbps / 1000).toFixed(1)} Mbps`;
};

export const sentLabel = (bytes: number) =>
  bytes < 1024 * megabyte ? `${(bytes / megabyte).toFixed(1)} MB` : `${(bytes / megabyte / 1024).toFixed(2)} GB`;

/** "04:07". Minutes go on beyond an hour. */
export const elapsedLabel = (seconds: number) =>
  [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, "0")).join(":");
