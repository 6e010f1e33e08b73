import type { Page } from "@playwright/test";

/** A light colour, which is the first to go wrong on the way to the others. */
const mint = [188, 216, 211] as const;
const mintPicture = `<svg xmlns="http://www.w3.org/2000/svg" width="64" height="36"><rect width="64" height="36" fill="rgb(${String(mint)})"/></svg>`;

/** Puts the light background behind the person, in the panel that shows the backgrounds. */
export async function chooseMint(page: Page) {
  const choose = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Add a picture" }).click();
  await (await choose).setFiles({ name: "mint.svg", mimeType: "image/svg+xml", buffer: Buffer.from(mintPicture) });
  await page.getByRole("radio", { name: "mint.svg" }).click();
}

/** Whether a video shows the light background. */
export const isMint = async (page: Page, selector: string) => {
  const seen = await page.evaluate((selector) => {
    const video = document.querySelector<HTMLVideoElement>(selector);
    const context = new OffscreenCanvas(1, 1).getContext("2d");
    if (!video?.videoWidth || !context) return undefined;
    context.drawImage(video, 10, 10, 1, 1, 0, 0, 1, 1); // a corner, as what moves in the middle may pass for a person
    return [...context.getImageData(0, 0, 1, 1).data];
  }, selector);
  return seen && mint.every((part, index) => Math.abs(part - (seen[index] ?? 0)) <= 6);
};
