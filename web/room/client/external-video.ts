import { Service } from "@angular/core";

type Capturable = HTMLVideoElement & { captureStream?: () => MediaStream; mozCaptureStream?: () => MediaStream };

/** A video element that stands in for microphone and camera. */
@Service()
export class ExternalVideo {
  _externalVideo: HTMLVideoElement | null = null;
  _externalVideoStream: MediaStream | null = null;

  async getExternalVideoStream() {
    if (this._externalVideoStream) return this._externalVideoStream;
    const video = this._externalVideo as Capturable | null;
    if (!video) throw new Error("No external video is set");
    if (video.readyState < HTMLMediaElement.HAVE_FUTURE_DATA)
      await new Promise((ready) => video.addEventListener("canplay", ready, { once: true }));
    const stream = video.captureStream?.() ?? video.mozCaptureStream?.();
    if (!stream) throw new Error("This browser cannot capture a video element");
    return (this._externalVideoStream = stream);
  }

  /** A copy, so that whoever gets it may stop it. */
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
