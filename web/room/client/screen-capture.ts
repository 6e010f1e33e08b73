import { Service } from "@angular/core";

/** Lets the user choose a screen or window to show. */
@Service()
export class ScreenCapture {
  /** Null when the user cancels. */
  async choose({ withSound }: { withSound: boolean }) {
    try {
      const stream = await navigator.mediaDevices.getDisplayMedia({
        video: { frameRate: { ideal: 15, max: 30 } },
        audio: withSound,
      });
      for (const track of stream.getVideoTracks()) track.contentHint = "detail";
      return stream;
    } catch (error) {
      if (error instanceof DOMException && error.name === "NotAllowedError") return null;
      throw error;
    }
  }
}
