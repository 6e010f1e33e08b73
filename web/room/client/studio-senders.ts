import { inject, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { Devices } from "./devices.ts";
import { Microphone } from "./microphone.ts";
import { Producers } from "./producers.ts";
import { RoomSocket } from "./room-socket.ts";
import { Session } from "./session.ts";
import type { Topic } from "./topic.ts";

const layers = [
  { scaleResolutionDownBy: 2.6666666666, maxBitrate: 70_000 },
  { scaleResolutionDownBy: 1.3333333333, maxBitrate: 1_500_000 },
  { scaleResolutionDownBy: 1, maxBitrate: 3_000_000 },
];

/** What a studio's broadcaster sends: the composed picture, and one sound that is the microphone's or a clip's. */
@Service()
export class StudioSenders implements Topic {
  readonly #session = inject(Session);
  readonly #devices = inject(Devices);
  readonly #microphone = inject(Microphone);
  readonly #producers = inject(Producers);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);
  #video: types.Producer | null = null;
  #audio: types.Producer | null = null;

  clear() {
    this.#video?.close();
    this.#audio?.close();
    this.#video = this.#audio = null;
  }

  async shareStudioScreen(canvas: HTMLCanvasElement) {
    const [track] = canvas.captureStream().getVideoTracks();
    if (!track || this.#video || !this.#producers.canSend("video")) {
      track?.stop();
      return;
    }
    track.contentHint = "motion";
    try {
      const encodings = this.#devices.STUDIO_PARAMETERS?.encodings as RTCRtpEncodingParameters[] | undefined;
      this.#video = await this.#producers.send(track, ProducerKind.StudioVideo, {
        encodings: encodings ?? layers,
        codecOptions: { videoGoogleStartBitrate: 1000 },
        ...this.#producers.codec("video/h264"),
      });
    } catch (error) {
      this.#session.handleError(error);
    }
  }

  async shareNormalStudioAudio(track: MediaStreamTrack) {
    if (this.#audio || !this.#producers.canSend("audio")) return;
    try {
      this.#audio = await this.#sendSound(track);
      this.#audio.on("trackended", () => this.#toast.toast("Mic device disconnected!", ToastKind.Danger));
    } catch (error) {
      this.#toast.toast(`Error enabling microphone: ${String(error)}`, ToastKind.Danger);
    }
  }

  /** A playing clip speaks in place of the microphone. */
  async shareVideoClipsAudioOfStudio(track: MediaStreamTrack) {
    await this.#changeSound(async () => {
      if (!this.#audio) {
        this.#audio = await this.#sendSound(track);
        return;
      }
      await this.#audio.replaceTrack({ track });
      if (!this.#audio.paused) return;
      await this.#socket.request("resumeProducer", { producerId: this.#audio.id });
      this.#audio.resume();
    });
  }

  /** The microphone is back, muted if it was. */
  async stopVideoClipsAudioOfStudio() {
    const producer = this.#audio;
    if (!producer) return;
    await this.#changeSound(async () => {
      const track = await this.#microphone.openMicrophone();
      if (!track) return;
      await producer.replaceTrack({ track });
      this.#microphone.ME_audioTrack = track;
      if (this.#microphone.ME_audioUnmute) return;
      producer.pause();
      await this.#socket.request("pauseProducer", { producerId: producer.id });
    });
  }

  #sendSound(track: MediaStreamTrack) {
    return this.#producers.send(track, ProducerKind.StudioAudio, { codecOptions: this.#microphone.voiceOptions });
  }

  async #changeSound(change: () => Promise<void>) {
    const me = this.#session.ME_me;
    if (me) me.micInProgress = true;
    try {
      await change();
    } catch (error) {
      this.#session.handleError(error);
      this.#toast.toast(`The studio's sound could not be changed: ${String(error)}`, ToastKind.Danger);
    } finally {
      if (me) me.micInProgress = false;
    }
  }
}
