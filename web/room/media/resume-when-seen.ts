/** Resumes a page's sounds when it is seen again, as a phone stops them for a call or another app. */
export function resumeWhenSeen(context: AudioContext) {
  const resume = () => {
    if (!document.hidden && context.state !== "closed") context.resume().catch(() => {}); // closed meanwhile
  };
  document.addEventListener("visibilitychange", resume);
  context.addEventListener("statechange", () => {
    if (context.state === "closed") document.removeEventListener("visibilitychange", resume);
  });
}
