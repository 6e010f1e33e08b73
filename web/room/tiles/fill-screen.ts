/** Some phones have full screen for videos alone. */
type PhoneVideo = HTMLVideoElement & { webkitEnterFullscreen?: () => void };

/** `place` with all that lies over its video, where the browser can. */
export function fillScreen(place: HTMLElement, video: PhoneVideo | null) {
  if (!document.fullscreenEnabled) video?.webkitEnterFullscreen?.();
  else if (place === video || !("popover" in place)) void place.requestFullscreen();
  else void fillPage(place);
}

export const fillsScreen = (place: HTMLElement) =>
  document.fullscreenElement === place || place.classList.contains("fillsScreen");

/** The whole page goes into full screen: above one of the place's own, a toast could be read and not pressed. */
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
