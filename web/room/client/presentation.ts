import { inject, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { addLoss } from "../../core/losses.ts";
import { refusalOf } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { playedBy } from "../media/played-by.ts";
import { screenLayers } from "./camera-layers.ts";
import { Devices } from "./devices.ts";
import { Producers } from "./producers.ts";
import { ScreenCapture } from "./screen-capture.ts";
import { ScreenShare } from "./screen-share.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

class PresentationFields {
  /** The room's one presentation, mine or received. */
  ME_presentationVideoTrack: MediaStreamTrack | null = null;
  ME_presentationAudioTrack: MediaStreamTrack | null = null;
  /** Who presented and lost the connection: the last picture stays until they are back with the next. */
  awaitedPresenter: string | null = null;
}

/** What is shown on the stage for everyone: a screen, or a video file. */
@Service()
export class Presentation extends PresentationFields implements Topic {
  readonly #session = inject(RoomSession);
  readonly #devices = inject(Devices);
  readonly #producers = inject(Producers);
  readonly #share = inject(ScreenShare);
  readonly #capture = inject(ScreenCapture);
  readonly #toast = inject(ToastService);
  #video: types.Producer | null = null;
  #audio: types.Producer | null = null;
  #sound: AudioContext | null = null;
  /** What I present, from the moment on when it begins to be sent. */
  #presented: MediaStream | null = null;
  /** What was presented when the connection got lost. */
  #kept: MediaStreamTrack[] = [];

  /** The address of a video that I present. It plays on this page, and after a lost connection it goes on. */
  presentedFile: string | null = null;

  /** The sound of a shared video is sent at a tenth, so that voices stay above it. */
  KaraokeLowGainSettings = true;

  constructor() {
    super();
    this.#session.woke.subscribe(() => {
      this.forget();
      this.keepPresentation(); // nothing is left to keep
    });
    const text = "The video that you play will end for everyone.";
    addLoss({ text: () => (this.ME_sharingPresentationVideo ? text : null), asks: ["page", "leave"] });
  }

  clear() {
    for (const producer of [this.#audio, this.#video]) producer?.close();
    this.#audio = this.#video = null;
    this.#drop();
    if (this.#session.ME_me) this.#session.ME_me.isProducingPresentation = false;
    Object.assign(this, new PresentationFields());
  }

  forget() {
    this.presentedFile = null;
    void this.#sound?.close();
    this.#sound = null;
  }

  /** The user has chosen a screen once: after a lost connection it is presented again without asking. */
  keepPresentation() {
    for (const track of this.#kept) track.stop();
    this.#kept = this.#presented?.getTracks().map((track) => track.clone()) ?? [];
  }

  async resumePresentation() {
    const tracks = this.#kept;
    this.#kept = [];
    if (tracks[0]?.readyState !== "live") return;
    if (this.ME_sharingPresentationVideo) return this.#presentFile(() => tracks);
    try {
      await this.#present(new MediaStream(tracks));
      this.#share.ME_shareState = this.#video !== null;
    } catch (error) {
      this.#devices.tellProblem(error, "screen");
    }
  }

  /** Shows the presentation as the room sends it, or sends it no more. */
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

  get ME_sharingPresentationVideo() {
    return this.presentedFile !== null;
  }

  /** Something is presented, or about to be. */
  get hasPresentation() {
    return this.ME_presentationVideoTrack !== null || this.ME_sharingPresentationVideo;
  }

  async enablePresentation() {
    if (this.#video || this.#share.shareInProgress || !this.#producers.canSend("video")) return;
    this.#share.shareInProgress = true;
    try {
      const stream = await this.#capture.choose({ withSound: true });
      if (!stream) return;
      await this.#present(stream);
      this.#share.ME_shareState = this.#video !== null;
    } catch (error) {
      this.#devices.tellProblem(error, "screen");
    } finally {
      this.#share.shareInProgress = false;
    }
  }

  async disablePresentation(keepShareState = false) {
    const producers = [this.#audio, this.#video];
    const { ME_me: me } = this.#session;
    this.#audio = this.#video = null;
    this.#drop();
    if (me?.isProducingPresentation) this.ME_presentationAudioTrack = this.ME_presentationVideoTrack = null; // else it is another's
    if (me) me.isProducingPresentation = false;
    if (!keepShareState) this.#share.ME_shareState = false;
    for (const producer of producers) if (producer) await this.#producers.endSending(producer);
  }

  /** Presents a video: the stage shows a player for it, which calls `presentPlayer` once it plays. */
  SharePresentationVideo(source: string) {
    if (!this.hasPresentation && this.#producers.canSend("video")) this.presentedFile = source;
  }

  /** What the player shows and plays goes out, with each pause and jump. */
  async presentPlayer(video: HTMLVideoElement) {
    if (this.#video || this.#share.shareInProgress || !this.#producers.canSend("video")) return;
    this.#share.shareInProgress = true;
    await this.#presentFile(() => {
      const played = playedBy(video);
      return [...played.getVideoTracks(), ...this.#softer(played)];
    });
    this.#share.shareInProgress = false;
  }

  async #presentFile(play: () => MediaStreamTrack[]) {
    try {
      // As VP8 its colours would arrive too bright.
      await this.#present(new MediaStream(play()), this.#producers.codec("video/h264"));
    } catch (error) {
      this.#session.handleError(error);
      const { code, message } = refusalOf(error);
      if (code !== "LEFT") await this.refusePresentedFile(message); // else it goes on from inside
    }
  }

  async refusePresentedFile(reason = "This video could not be presented.") {
    await this.disablePresentationShareVideo();
    this.#toast.toast(reason, ToastKind.Danger, 5000);
  }

  async disablePresentationShareVideo() {
    this.forget();
    await this.disablePresentation(true);
  }

  /** Ends what I present, whether a screen or a video, if I do. */
  async endPresentation() {
    if (this.ME_sharingPresentationVideo) await this.disablePresentationShareVideo();
    else if (this.#presented) await this.disablePresentation();
  }

  async #present(stream: MediaStream, options: types.ProducerOptions = {}) {
    const [video] = stream.getVideoTracks();
    const [audio] = stream.getAudioTracks();
    if (!video) return;
    this.#presented = stream;
    const sent = await this.#producers
      .send(video, ProducerKind.PresentationVideo, {
        encodings: screenLayers,
        codecOptions: { videoGoogleStartBitrate: 1000 },
        ...options,
      })
      .catch((error: unknown) => {
        if (this.#presented === stream) this.#drop();
        throw error;
      });
    if (this.#presented !== stream) return this.#producers.endSending(sent); // it was ended while it began
    this.#video = sent;
    this.#video.on("trackended", () => void this.endPresentation());
    this.ME_presentationVideoTrack = video;
    this.awaitedPresenter = null;
    if (this.#session.ME_me) this.#session.ME_me.isProducingPresentation = true;
    if (!audio) return;
    try {
      const sound = await this.#producers.send(audio, ProducerKind.PresentationAudio, {
        codecOptions: { opusStereo: true, opusDtx: true },
      });
      if (this.#presented !== stream) return await this.#producers.endSending(sound);
      this.#audio = sound;
    } catch (error) {
      if (this.#presented === stream) await this.disablePresentation(); // its picture is out already
      throw error;
    }
    this.ME_presentationAudioTrack = audio;
  }

  /** Its sound too, which may not be sent yet: until all of it ends the browser says that something is shared. */
  #drop() {
    for (const track of this.#presented?.getTracks() ?? []) track.stop();
    this.#presented = null;
  }

  #softer(played: MediaStream) {
    if (!played.getAudioTracks().length) return [];
    this.#sound = new AudioContext();
    const gain = new GainNode(this.#sound, { gain: this.KaraokeLowGainSettings ? 0.1 : 1 });
    const out = this.#sound.createMediaStreamDestination();
    this.#sound.createMediaStreamSource(played).connect(gain).connect(out);
    return out.stream.getAudioTracks();
  }
}
