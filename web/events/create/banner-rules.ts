export const largestBanner = 5 * 1024 * 1024;

const extensions = ["jpg", "jpeg", "png", "bmp"];
const types = ["image/jpeg", "image/png", "image/bmp"];

export const acceptedBanners = extensions.map((extension) => `.${extension}`).join(",");

/** Whether a file can be a banner, by its name and its type. */
export const isBannerFile = ({ name, type }: Pick<File, "name" | "type">) =>
  extensions.includes(name.slice(name.lastIndexOf(".") + 1).toLowerCase()) && types.includes(type);

/** What a host should know about a poor banner; null for a good one. */
export function warningAbout(width: number, height: number) {
  if (width < 800)
    return { text: `Warning: Image is small (${String(width)} px wide). Use one of 1280 px or more.`, ms: 7000 };
  if (Math.abs(width / height - 16 / 9) <= 0.2) return null;
  return {
    text: "Warning: Image ratio is not standard 16:9. Parts may be cropped. Recommended: 1280x720 or 1920x1080.",
    ms: 8000,
  };
}
