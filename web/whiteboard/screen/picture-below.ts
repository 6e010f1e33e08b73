import type { Box } from "../../core/boxes.ts";

/**
 * The film, screen or presentation that the room shows. Its `<video>` says `takesMarks`. One in full screen comes last.
 */
export const videoBelow = () =>
  [...document.querySelectorAll<HTMLVideoElement>("video[takesMarks]")].findLast(
    (candidate) => candidate.offsetParent && candidate.videoWidth,
  );

/** Where its picture lies in the window, magnified or not. */
export function pictureIn(video: HTMLVideoElement): Box {
  const { x, y, width, height } = video.getBoundingClientRect();
  const scale = Math.min(width / video.videoWidth, height / video.videoHeight);
  const size = { width: video.videoWidth * scale, height: video.videoHeight * scale };
  return { x: x + (width - size.width) / 2, y: y + (height - size.height) / 2, ...size };
}

/** The screen that this window stands on, from the window's own view. */
export function screenAround(): Box {
  const { width, height, availLeft = 0, availTop = 0 } = screen as Screen & { availLeft?: number; availTop?: number };
  const scale = innerWidth / outerWidth; // the page may be magnified
  return {
    x: (availLeft - screenX) * scale,
    y: innerHeight - (screenY - availTop + outerHeight) * scale,
    width: width * scale,
    height: height * scale,
  };
}
