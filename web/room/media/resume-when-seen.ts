/** A phone stops a page's sounds for a call, or for another app, and leaves them so. */
export function resumeWhenSeen(context: AudioContext) {
  const resume = () => {
    if (!document.hidden && context.state !== "closed") context.resume().catch(() => {}); // closed meanwhile
  };
  document.addEventListener("visibilitychange", resume);
  context.addEventListener("statechange", () => {
    if (context.state === "closed") document.removeEventListener("visibilitychange", resume);
  });
}
