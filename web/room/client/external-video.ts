import { Service } from "@angular/core";
import { playedBy } from "../media/played-by.ts";

/** A video element that replaces microphone and camera. */
@Service()
export class ExternalVideo {
  _externalVideo: HTMLVideoElement | null = null;
  _externalVideoStream: MediaStream | null = null;

  async getExternalVideoStream() {
    if (this._externalVideoStream) return this._externalVideoStream;
    const video = this._externalVideo;
    if (!video) throw new Error("No external video is set");
    if (video.readyState < HTMLMediaElement.HAVE_FUTURE_DATA)
      await new Promise((ready) => video.addEventListener("canplay", ready, { once: true }));
    return (this._externalVideoStream = playedBy(video));
  }

  /** A copy of its track, so that it may be stopped. */
  async track(kind: "audio" | "video") {
    if (!this._externalVideo) return null;
    const stream = await this.getExternalVideoStream();
    return (
      stream
        .getTracks()
        .find((track) => track.kind === kind)
        ?.clone() ?? null
    );
  }
}
