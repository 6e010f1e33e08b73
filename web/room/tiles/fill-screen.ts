/** Some phones have full screen only for videos. */
type PhoneVideo = HTMLVideoElement & { webkitEnterFullscreen?: () => void };

/** Shows `place` in full screen, with everything that lies over its video if the browser can. */
export function fillScreen(place: HTMLElement, video: PhoneVideo | null) {
  if (!document.fullscreenEnabled) video?.webkitEnterFullscreen?.();
  else if (place === video || !("popover" in place)) void place.requestFullscreen();
  else void fillPage(place);
}

export const fillsScreen = (place: HTMLElement) =>
  document.fullscreenElement === place || place.classList.contains("fillsScreen");

/** Shows an element above the place that fills the screen, while that covers it. */
export function liftOverFilm(element: HTMLElement, isCovered: boolean) {
  if (element.classList.contains("overFilm") === isCovered) return;
  element.classList.toggle("overFilm", isCovered);
  element.popover = isCovered ? "manual" : null;
  if (isCovered) element.showPopover();
}

/** Shows the whole page in full screen, as toasts couldn't be pressed over a single element. */
async function fillPage(place: HTMLElement) {
  const end = () => {
    if (document.fullscreenElement) return;
    document.removeEventListener("fullscreenchange", end);
    place.classList.remove("fillsScreen");
    place.popover = null;
  };
  place.classList.add("fillsScreen");
  place.popover = "manual";
  place.showPopover();
  document.addEventListener("fullscreenchange", end);
  await document.documentElement.requestFullscreen().catch(end);
}
