/** Pictures that the platform takes. Browsers can read more. */
const isTaken = /^image\/(png|jpeg|gif|webp|bmp)$/;
/** Bytes from which a picture is drawn again. SVGs always are, as they can hold more than a picture. */
const light = 500_000;

export interface SmallPicture {
  file: Blob;
  /** The width before it was made smaller. */
  width: number;
  height: number;
}

/**
 * A picture to send, with at most `most` pixels a side. One that may be transparent becomes `clearType`. Rejects files
 * without a picture. A GIF would stand still after that, so one of up to `heaviestGif` stays as it is.
 */
export async function smallerPicture(
  original: Blob,
  most = 2048,
  clearType: "image/png" | "image/webp" = "image/png",
  heaviestGif = light,
): Promise<SmallPicture> {
  const image = new Image();
  image.src = URL.createObjectURL(original);
  try {
    await image.decode();
    const isLines = original.type.startsWith("image/svg");
    const { width, height } = { width: image.naturalWidth || most, height: image.naturalHeight || most };
    const scale = isLines ? most / Math.max(width, height) : Math.min(1, most / Math.max(width, height));
    const heaviest = original.type === "image/gif" ? heaviestGif : light;
    if (scale === 1 && original.size <= heaviest && isTaken.test(original.type))
      return { file: original, width, height };
    const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale));
    canvas.getContext("2d")?.drawImage(image, 0, 0, canvas.width, canvas.height);
    const type = original.type === "image/jpeg" ? "image/jpeg" : clearType; // only photos are never transparent
    const file = await canvas.convertToBlob({ type, quality: 0.85 });
    if (file.type === type || hasClearPlaces(canvas)) return { file, width, height };
    // Safari makes a PNG instead of a WebP, which is several times as large for a photo.
    const photo = await canvas.convertToBlob({ type: "image/jpeg", quality: 0.85 });
    return { file: photo.size < file.size ? photo : file, width, height };
  } finally {
    URL.revokeObjectURL(image.src);
  }
}

function hasClearPlaces(canvas: OffscreenCanvas) {
  const dots = canvas.getContext("2d")?.getImageData(0, 0, canvas.width, canvas.height).data ?? [];
  for (let alpha = 3; alpha < dots.length; alpha += 4) if (dots[alpha] !== 255) return true;
  return false;
}
