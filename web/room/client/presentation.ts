import { inject, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { addLoss } from "../../core/losses.ts";
import { refusalOf } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { playedBy } from "../media/played-by.ts";
import { Devices } from "./devices.ts";
import { copyOf, Producers } from "./producers.ts";
import { ScreenCapture } from "./screen-capture.ts";
import { ScreenShare } from "./screen-share.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

class PresentationFields {
  /** The room's one presentation, my own or another's. */
  ME_presentationVideoTrack: MediaStreamTrack | null = null;
  ME_presentationAudioTrack: MediaStreamTrack | null = null;
  /** The id of a presenter whose connection was lost. Their last picture stays until they are back. */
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
  /** What I present, from the moment on in which sending begins. */
  #presented: MediaStream | null = null;
  /** Copies of what I presented when the connection was lost. */
  #kept: MediaStreamTrack[] = [];

  /** The address of a video that I present. It plays on this page, and goes on after a lost connection. */
  presentedFile: string | null = null;

  /** Whether a shared video's sound is sent at a tenth, so that voices stay louder. */
  KaraokeLowGainSettings = true;

  constructor() {
    super();
    this.#session.woke.subscribe(() => {
      this.forget();
      this.keepPresentation(); // clears what was kept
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

  /** Keeps a presented screen over a lost connection, so that the user isn't asked for it again. */
  keepPresentation() {
    for (const track of this.#kept) track.stop();
    this.#kept = this.#presented?.getTracks().map(copyOf) ?? [];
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

  /** Shows the presentation that the room sends; null when it ends. */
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

  /** Whether something is presented, or about to be. */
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
    if (me?.isProducingPresentation) this.ME_presentationAudioTrack = this.ME_presentationVideoTrack = null; // otherwise it is somebody else's
    if (me) me.isProducingPresentation = false;
    if (!keepShareState) this.#share.ME_shareState = false;
    for (const producer of producers) if (producer) await this.#producers.endSending(producer);
  }

  /** Presents a video: the stage shows a player, which calls `presentPlayer` once it plays. */
  SharePresentationVideo(source: string) {
    if (!this.hasPresentation && this.#producers.canSend("video")) this.presentedFile = source;
  }

  /** Sends what the player shows and plays, with each pause and jump. */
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
      await this.#present(new MediaStream(play()));
    } catch (error) {
      this.#session.handleError(error);
      const { code, message } = refusalOf(error);
      if (code !== "LEFT") await this.refusePresentedFile(message); // after a reconnect it goes on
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

  /** Ends my presentation, if any, whether a screen or a video. */
  async endPresentation() {
    if (this.ME_sharingPresentationVideo) await this.disablePresentationShareVideo();
    else if (this.#presented) await this.disablePresentation();
  }

  async #present(stream: MediaStream) {
    const [video] = stream.getVideoTracks();
    const [audio] = stream.getAudioTracks();
    if (!video) return;
    this.#presented = stream;
    const sent = await this.#producers.send(video, ProducerKind.PresentationVideo).catch((error: unknown) => {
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
        codecOptions: { opusDtx: true },
      });
      if (this.#presented !== stream) return await this.#producers.endSending(sound);
      this.#audio = sound;
    } catch (error) {
      if (this.#presented === stream) await this.disablePresentation(); // its picture was sent already
      throw error;
    }
    this.ME_presentationAudioTrack = audio;
  }

  /** Stops all its tracks, even unsent ones: until then the browser says that something is shared. */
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
