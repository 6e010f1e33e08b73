import { inject, NgZone, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { drawnPicture } from "../media/drawn-picture.ts";
import { screenLayers } from "./camera-layers.ts";
import { deviceProblem } from "./device-problem.ts";
import { Producers } from "./producers.ts";
import { ScreenCapture } from "./screen-capture.ts";
import { ScreenShare } from "./screen-share.ts";
import { Session } from "./session.ts";
import type { Topic } from "./topic.ts";
import { View } from "./view.ts";

class PresentationFields {
  /** The room's one presentation, mine or received. */
  ME_presentationVideoTrack: MediaStreamTrack | null = null;
  ME_presentationAudioTrack: MediaStreamTrack | null = null;
  /** Who presented and lost the connection: the last picture stays until they are back with the next. */
  awaitedPresenter: string | null = null;
  /** I present a video file, drawn onto a canvas. */
  ME_sharingPresentationVideo = false;
  ME_presentationVideoInterval: ReturnType<typeof setInterval> | null = null;
  ME_presentationVideoCanvas: HTMLCanvasElement | null = null;
}

/** What is shown on the stage for everyone: a screen, or a video file. */
@Service()
export class Presentation extends PresentationFields implements Topic {
  readonly #session = inject(Session);
  readonly #view = inject(View);
  readonly #producers = inject(Producers);
  readonly #share = inject(ScreenShare);
  readonly #capture = inject(ScreenCapture);
  readonly #toast = inject(ToastService);
  readonly #zone = inject(NgZone);
  #video: types.Producer | null = null;
  #audio: types.Producer | null = null;
  #sound: AudioContext | null = null;
  /** What was presented when the connection got lost. */
  #kept: MediaStreamTrack[] = [];

  /** The sound of a shared video is sent at a tenth, so that voices stay above it. */
  KaraokeLowGainSettings = true;

  clear() {
    this.#stopDrawing();
    for (const producer of [this.#audio, this.#video]) producer?.close();
    this.#audio = this.#video = null;
    if (this.#session.ME_me) this.#session.ME_me.isProducingPresentation = false;
    Object.assign(this, new PresentationFields());
  }

  /** The user has chosen a screen once: after a lost connection it is presented again without asking. */
  keepPresentation() {
    for (const track of this.#kept) track.stop();
    const isScreen = this.#session.ME_me?.isProducingPresentation && !this.ME_sharingPresentationVideo;
    const tracks = isScreen ? [this.ME_presentationVideoTrack, this.ME_presentationAudioTrack] : [];
    this.#kept = tracks.flatMap((track) => track?.clone() ?? []);
  }

  async resumePresentation() {
    const tracks = this.#kept;
    this.#kept = [];
    if (tracks[0]?.readyState !== "live") return;
    try {
      await this.#present(new MediaStream(tracks));
      this.#share.ME_shareState = true;
    } catch (error) {
      this.#session.handleError(error);
    }
  }

  /** As the room sends it, or sends it no more. */
  receivePresentation(track: MediaStreamTrack | null) {
    if (track || !this.awaitedPresenter) this.ME_presentationVideoTrack = track;
    if (track) this.awaitedPresenter = null;
  }

  stopAwaitingPresenter(peerId: string) {
    if (this.awaitedPresenter !== peerId) return;
    this.awaitedPresenter = null;
    if (!this.hasLivePresentation) this.ME_presentationVideoTrack = null;
  }

  get hasLivePresentation() {
    return this.ME_presentationVideoTrack?.readyState === "live";
  }

  async enablePresentation() {
    if (this.#video || this.#share.shareInProgress || !this.#producers.canSend("video")) return;
    this.#share.shareInProgress = true;
    try {
      const stream = await this.#capture.choose({ withSound: true });
      if (!stream) return;
      await this.#present(stream);
      this.#share.ME_shareState = true;
    } catch (error) {
      this.#session.handleError(error);
      this.#toast.toast(deviceProblem(error, "screen"), ToastKind.Danger, 6000);
    } finally {
      this.#share.shareInProgress = false;
    }
  }

  async disablePresentation(keepShareState = false) {
    const producers = [this.#audio, this.#video];
    this.#audio = this.#video = null;
    this.ME_presentationAudioTrack = this.ME_presentationVideoTrack = null;
    if (this.#session.ME_me) this.#session.ME_me.isProducingPresentation = false;
    if (!keepShareState) this.#share.ME_shareState = false;
    for (const producer of producers) {
      if (producer)
        await this.#producers.stopSending(producer).catch((error: unknown) => this.#session.handleError(error));
    }
  }

  /** Plays a video in the stage's own element and presents what it shows. */
  async SharePresentationVideo(source: string) {
    const video = document.getElementById("presentationShareVideo");
    if (!(video instanceof HTMLVideoElement)) return;
    try {
      this.#stopDrawing();
      Object.assign(video, { crossOrigin: "anonymous", controls: true, volume: 0.2, src: source });
      await video.play();
      const canvas = Object.assign(document.createElement("canvas"), { width: 1280, height: 720 });
      const context = canvas.getContext("2d");
      this.ME_presentationVideoCanvas = canvas;
      this.ME_presentationVideoInterval = this.#zone.runOutsideAngular(() =>
        setInterval(() => context?.drawImage(video, 0, 0, canvas.width, canvas.height), 40),
      );
      await this.#present(new MediaStream([drawnPicture(canvas), ...this.#soundOf(video)]));
      this.ME_sharingPresentationVideo = true;
      this.#view._conforenceLayoutSubject.next();
    } catch (error) {
      this.#stopDrawing();
      this.#session.handleError(error);
      this.#toast.toast("This video could not be presented.", ToastKind.Danger, 5000);
    }
  }

  async disablePresentationShareVideo() {
    this.#stopDrawing();
    this.ME_sharingPresentationVideo = false;
    await this.disablePresentation(true);
  }

  async #present(stream: MediaStream) {
    const [video] = stream.getVideoTracks();
    const [audio] = stream.getAudioTracks();
    if (!video) return;
    this.#video = await this.#producers.send(video, ProducerKind.PresentationVideo, {
      encodings: screenLayers,
      codecOptions: { videoGoogleStartBitrate: 1000 },
    });
    this.#video.on("trackended", () => void this.disablePresentation());
    this.ME_presentationVideoTrack = video;
    this.awaitedPresenter = null;
    if (this.#session.ME_me) this.#session.ME_me.isProducingPresentation = true;
    if (!audio) return;
    this.#audio = await this.#producers.send(audio, ProducerKind.PresentationAudio, {
      codecOptions: { opusStereo: true, opusDtx: true },
    });
    this.ME_presentationAudioTrack = audio;
  }

  #soundOf(video: HTMLVideoElement & { captureStream?: () => MediaStream }) {
    const [track] = video.captureStream?.().getAudioTracks() ?? [];
    if (!track) return [];
    this.#sound = new AudioContext();
    const gain = new GainNode(this.#sound, { gain: this.KaraokeLowGainSettings ? 0.1 : 1 });
    const out = this.#sound.createMediaStreamDestination();
    this.#sound
      .createMediaStreamSource(new MediaStream([track]))
      .connect(gain)
      .connect(out);
    return out.stream.getAudioTracks();
  }

  #stopDrawing() {
    if (this.ME_presentationVideoInterval) clearInterval(this.ME_presentationVideoInterval);
    this.ME_presentationVideoInterval = this.ME_presentationVideoCanvas = null;
    void this.#sound?.close();
    this.#sound = null;
  }
}
