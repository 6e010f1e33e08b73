import type { Page } from "@playwright/test";

interface Shown {
  /** The position in the film, in milliseconds. */
  position: number;
  /** The film's position less the computer's clock, which is equal on two pages that show the same picture at once. */
  offset: number;
  speed: number;
}

/** The picture that a page shows, once its film has one. */
const shownIn = (page: Page, videoId = "partyVideo") =>
  page.locator(`#${videoId}`).evaluate(async (video: HTMLVideoElement) => {
    const position = video.currentTime * 1000;
    if (video.paused) return { position, offset: position, speed: 0 };
    return new Promise<Shown>((seen) =>
      video.requestVideoFrameCallback((_, { mediaTime, expectedDisplayTime }) => {
        const position = mediaTime * 1000;
        const offset = position - (performance.timeOrigin + expectedDisplayTime);
        seen({ position, offset, speed: video.playbackRate });
      }),
    );
  });

/** How far apart pages are in their film, in milliseconds, or Infinity if some play and others don't. */
export async function filmsApart(pages: readonly Page[], videoId?: string) {
  const shown = await Promise.all(pages.map((page) => shownIn(page, videoId)));
  const offsets = shown.map(({ offset }) => offset);
  return {
    apart: Math.max(...offsets) - Math.min(...offsets),
    position: Math.min(...shown.map(({ position }) => position)) / 1000,
    speeds: shown.map(({ speed }) => speed),
  };
}

/** When a page first shows a picture after a second of the film, by the computer's clock. */
export const firstPictureBeyond = (page: Page, position: number) =>
  page.locator("#partyVideo").evaluate(async (video: HTMLVideoElement, place) => {
    for (;;) {
      const shown = await new Promise<VideoFrameCallbackMetadata>((seen) =>
        video.requestVideoFrameCallback((_, frame) => seen(frame)),
      );
      if (shown.mediaTime >= place) return performance.timeOrigin + shown.expectedDisplayTime;
    }
  }, position);

/** Moves the film for everybody by a press on the host's bar, to a place or a little beyond. */
export async function jump(host: Page, seconds: number) {
  const bar = host.getByRole("slider", { name: "Position" });
  const { width = 0 } = (await bar.boundingBox()) ?? {};
  const thumb = 12;
  const share = (seconds + 1) / Number(await bar.getAttribute("max"));
  await bar.click({ position: { x: thumb / 2 + share * (width - thumb), y: 2 }, delay: 100 });
}
