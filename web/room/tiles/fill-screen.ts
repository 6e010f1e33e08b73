/** Some phones have full screen for videos alone. */
type PhoneVideo = HTMLVideoElement & { webkitEnterFullscreen?: () => void };

/** `place` with all that lies over its video, where the browser can. */
export function fillScreen(place: HTMLElement, video: PhoneVideo | null) {
  if (document.fullscreenEnabled) void place.requestFullscreen();
  else video?.webkitEnterFullscreen?.();
}
