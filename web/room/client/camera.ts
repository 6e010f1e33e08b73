import { inject, Service } from "@angular/core";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import type { BackgroundEffect } from "../background/background-effect.ts";
import { BackgroundPipeline } from "../background/background-pipeline.ts";
import { cameraLayers } from "./camera-layers.ts";
import { Devices, firstId } from "./devices.ts";
import { ExternalVideo } from "./external-video.ts";
import { Producers } from "./producers.ts";
import { Session } from "./session.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";

interface KeptCamera {
  isCameraOn: boolean;
  background: { imageId: string; effect: BackgroundEffect<string> } | null;
}

/** My camera: its preview, its picture with the background behind it, and what of it the room gets. */
@Service()
export class Camera implements Topic<KeptCamera> {
  readonly #session = inject(Session);
  readonly #devices = inject(Devices);
  readonly #producers = inject(Producers);
  readonly #external = inject(ExternalVideo);
  readonly #stay = inject(Stay);
  readonly #toast = inject(ToastService);

  /** My camera as previews show it, and its raw track before any virtual background. */
  _realStream: MediaStream | null = null;
  webcamTrack: MediaStreamTrack | null = null;
  isMirrorMyVideo = true;
  _isPresentationProfile = false;

  /** My camera as the room sees it. */
  ME_videoTrack: MediaStreamTrack | null = null;
  ME_videoVisible = false;
  /** It is on, or being turned on. */
  isCameraWanted = false;

  selectedImageId = "id0";
  /** 1 blur, 2 strong blur. */
  blurIntensity = 1;
  bIsVBEnable = false;
  vbLoading = false;
  /** In how many the room gets my camera. */
  #sizes = 0;
  #effect: BackgroundEffect<string> = { blur: 5 };
  #background: BackgroundPipeline | null = null;
  /** Settled once the latest choice of background is what previews show. */
  #presented = Promise.resolve();
  /** Settled once the camera is open that previews or the room wait for. */
  #opening: Promise<void> | null = null;
  /** Counts the wishes for another camera, or for none: one that opens for an earlier wish is closed again. */
  #wish = 0;

  clear() {
    this.#release();
    this.ME_videoVisible = this.isCameraWanted = false;
  }

  /** Only my group sees it. */
  get ME_privateVideo() {
    return this.#session.ME_me?.isProducingPrivateVideo ?? false;
  }

  /** A picture of one's own ends with the page: the camera stays off, so that nobody sees the room behind. */
  keep() {
    const hasOwnPicture = "picture" in this.#effect && this.#effect.picture.startsWith("data:");
    const isLost = this.bIsVBEnable && hasOwnPicture;
    return {
      isCameraOn: this.#session.initialWebcamStatus && !isLost,
      background: this.bIsVBEnable && !isLost ? { imageId: this.selectedImageId, effect: this.#effect } : null,
    };
  }

  restore({ isCameraOn = false, background }: Partial<KeptCamera>) {
    this.#session.initialWebcamStatus = isCameraOn;
    if (!background) return;
    this.selectedImageId = background.imageId;
    void this.changeBackground(background.effect);
  }

  /** Opens the camera for a preview. Rejects when it cannot be opened, but not when it isn't wanted any more by then. */
  async InitWebcam() {
    if (this.webcamTrack?.readyState === "live") {
      await this.#presented.catch(() => {}); // told to who chose the background
      return;
    }
    const wish = this.#wish;
    const opening = (this.#opening ??= this.#open().then((raw) => this.#show(raw)));
    try {
      await opening;
    } catch (error) {
      if (wish === this.#wish) throw error;
    } finally {
      if (this.#opening === opening) this.#opening = null;
    }
  }

  /** Turns the camera on for the room. A problem is told to the user and does not reject. */
  async enableWebcam() {
    const me = this.#session.ME_me;
    if (!me || me.isWebinarVideoHide || this.#producers._webcamProducer || !this.#producers.canSend("video")) return;
    me.webcamInProgress = this.isCameraWanted = true;
    const { signal } = this.#stay;
    try {
      await this.InitWebcam();
      if (signal.aborted) return; // it is turned on from inside
      const [track] = this._realStream?.getVideoTracks() ?? [];
      if (!track) return;
      const producer = await this.#send(track);
      if (!this._realStream) return await this.#producers.endSending(producer); // given back meanwhile
      this.#producers._webcamProducer = producer;
      await this.#sendShown();
      this.ME_videoVisible = this.#producers._webcamProducer !== null; // else it was turned off meanwhile
    } catch (error) {
      this.#devices.tellProblem(error, "camera");
      await this.disableWebcam().catch((refusal: unknown) => this.#session.handleError(refusal));
    } finally {
      me.webcamInProgress = false;
      if (!signal.aborted) this.isCameraWanted = this.ME_videoVisible;
    }
  }

  /** Rejects with the room's refusal; the camera is off here all the same. `previewOnly` leaves a camera alone that the room sees, or is about to. */
  async disableWebcam(previewOnly = false) {
    const producer = this.#producers._webcamProducer;
    if (previewOnly) {
      const { _joinOrStartEventInProgress: joining, initialWebcamStatus, ME_me: me } = this.#session;
      const isAboutToBeSent = joining && initialWebcamStatus && !me?.isVideoDisabledByHost;
      if (!producer && !this.isCameraWanted && !isAboutToBeSent) this.#release();
      return;
    }
    this.#producers._webcamProducer = null;
    this.ME_videoVisible = this.isCameraWanted = false;
    this.#release();
    if (!producer) return;
    try {
      await this.#producers.stopSending(producer);
    } catch (error) {
      this.#toast.toast("The room could not be told that your camera is off.", ToastKind.Danger, 5000);
      throw error;
    }
  }

  /** Puts something else behind me: at once, or when the camera comes on. */
  async changeBackground(effect: BackgroundEffect<string>) {
    const former = this.#effect;
    this.#effect = effect;
    this.bIsVBEnable = true;
    try {
      await this.#background?.setEffect(effect);
    } catch (error) {
      if (this.#effect === effect) this.#effect = former;
      throw error;
    }
    if (this.#background || this.vbLoading) return; // what is being started takes the latest choice
    if (this.webcamTrack?.readyState === "live") await this.#present(this.webcamTrack);
  }

  async DisableVirtualBackground() {
    this.bIsVBEnable = false;
    if (!this.vbLoading && this.webcamTrack?.readyState === "live") await this.#present(this.webcamTrack);
  }

  /** Goes on with the chosen camera, or with the first when that is gone. */
  async changeWebcamDevice(skipPreview = false) {
    const { _webcams: known, selectedWebcamDeviceId: chosen } = this.#devices;
    if (!known.has(chosen ?? "")) this.#devices.selectedWebcamDeviceId = firstId(known);
    if (!this.#devices.selectedWebcamDeviceId) return;
    this.#devices._webcam.device = known.get(this.#devices.selectedWebcamDeviceId) ?? null;
    if (this.#producers._webcamProducer || !skipPreview) await this.#reopen();
  }

  /** Takes the next camera of the list. */
  async changeWebcam() {
    if (this.#session.isMobileBrowser()) return this.flipMobileBrowserCamera();
    await this.#whileInProgress(async () => {
      await this.#devices._updateWebcams();
      const ids = [...this.#devices._webcams.keys()];
      const next = ids[(ids.indexOf(this.#devices.selectedWebcamDeviceId ?? "") + 1) % ids.length];
      if (!next) return;
      this.#devices.selectedWebcamDeviceId = next;
      this.#devices._webcam = { device: this.#devices._webcams.get(next) ?? null, resolution: "hd" };
      await this.#reopen();
    });
  }

  /** From the phone's front camera to its back camera, or the other way. */
  async flipMobileBrowserCamera() {
    const track = this.#producers._webcamProducer?.track;
    if (!track || !this.#session.ME_me || this.#session.ME_me.webcamInProgress) return;
    await this.#whileInProgress(async () => {
      const now = this.webcamTrack?.getSettings().facingMode ?? this.#facing;
      this.#facing = now === "environment" ? "user" : "environment";
      await this.#reopen({ facingMode: { exact: this.#facing } });
      this.#chooseShown();
    });
  }
  #facing = "user";

  async changeWebcamResolution() {
    await this.#reopen();
  }

  async switchToPresentationProfile() {
    this._isPresentationProfile = true;
    this.#devices._webcam.resolution = "fhd";
    if (this.#producers._webcamProducer) await this.changeWebcamResolution();
  }

  async switchToNormalProfile() {
    if (!this._isPresentationProfile) return;
    this._isPresentationProfile = false;
    this.#devices._webcam.resolution = "hd";
    if (this.#producers._webcamProducer) await this.changeWebcamResolution();
  }

  async #open(which: MediaTrackConstraints = this.#chosenDevice()) {
    const { signal } = this.#stay;
    const wish = this.#wish;
    const track = (await this.#external.track("video")) ?? (await this.#openDevice(which));
    if (!track || signal.aborted || wish !== this.#wish) {
      track?.stop();
      throw new DOMException("The camera is not needed any more", "AbortError");
    }
    return track;
  }

  async #openDevice(which: MediaTrackConstraints) {
    const constraints = { ...this.#devices.VIDEO_CONSTRAINS[this.#devices._webcam.resolution], ...which };
    const stream = await navigator.mediaDevices.getUserMedia({ video: constraints });
    if (!this.#devices._webcams.size) await this.#devices._updateDevices(); // named only after the first permission
    return stream.getVideoTracks()[0];
  }

  #chosenDevice(): MediaTrackConstraints {
    const id = this.#devices.selectedWebcamDeviceId;
    return id ? { deviceId: { exact: id } } : {};
  }

  /** Opens the camera again, another one or in another size. The former one comes back when that fails. */
  async #reopen(which?: MediaTrackConstraints) {
    await this.#opening?.catch(() => {}); // told to who asked for it
    const wish = ++this.#wish;
    const before = this.webcamTrack?.getConstraints();
    this.webcamTrack?.stop(); // a camera keeps its size while it is open, and phones open only one
    try {
      await this.#show(await this.#open(which));
    } catch (error) {
      if (wish !== this.#wish) return;
      this.#devices.tellProblem(error, "camera");
      try {
        if (!before) throw error;
        await this.#show(await this.#open(before));
        this.#chooseShown();
      } catch {
        if (wish === this.#wish)
          await this.disableWebcam().catch((refusal: unknown) => this.#session.handleError(refusal));
      }
    }
  }

  /** The one that could not be opened isn't the chosen one. */
  #chooseShown() {
    const id = this.webcamTrack?.getSettings().deviceId;
    if (!id) return;
    this.#devices.selectedWebcamDeviceId = id;
    this.#devices._webcam.device = this.#devices._webcams.get(id) ?? null;
  }

  /** Puts a newly opened camera where the former one was. */
  async #show(raw: MediaStreamTrack) {
    raw.addEventListener("ended", () => void this.#unplugged(raw));
    this.webcamTrack = raw;
    try {
      await this.#present(raw);
    } catch (error) {
      raw.stop();
      throw error;
    }
  }

  /** Shows the camera's picture in previews, and to the room when it gets my picture. */
  #present(raw: MediaStreamTrack) {
    this.#presented = this.#changePicture(raw);
    return this.#presented;
  }

  async #changePicture(raw: MediaStreamTrack) {
    const former = this.#background;
    const background = this.bIsVBEnable ? await this.#startBackground(raw) : null;
    this.#background = background;
    void background?.failure.then((error) => this.#stoodStill(background, error));
    this._realStream = new MediaStream([background?.track ?? raw]);
    await this.#sendShown();
    former?.stop();
  }

  async #sendShown() {
    const [track] = this._realStream?.getVideoTracks() ?? [];
    const producer = this.#producers._webcamProducer;
    if (!track || !producer) return;
    const isAsBefore = cameraLayers(track.getSettings()).length === this.#sizes;
    const sent = isAsBefore ? producer : await this.#send(track);
    if (isAsBefore) await producer.replaceTrack({ track });
    if (this.#producers._webcamProducer !== producer) {
      if (!isAsBefore) await this.#producers.endSending(sent); // turned off meanwhile
      return;
    }
    if (!isAsBefore) producer.close(); // the room has ended it
    this.#producers._webcamProducer = sent;
    this.ME_videoTrack = track;
  }

  /** In the sizes that suit its picture, and at their rates: a sender keeps both. */
  async #send(track: MediaStreamTrack) {
    const encodings = cameraLayers(track.getSettings());
    const producer = await this.#producers.send(track, ProducerKind.Webcam, {
      encodings,
      codecOptions: { videoGoogleStartBitrate: 1000 },
      stopTracks: false, // the raw camera goes on behind a virtual background
    });
    this.#sizes = encodings.length;
    return producer;
  }

  /** The picture with another background; null when it can't be had while others see my room anyway. Else it rejects. */
  async #startBackground(raw: MediaStreamTrack) {
    const isRawShown = this._realStream?.getVideoTracks()[0] === raw;
    this.vbLoading = true;
    try {
      const effect = this.#effect;
      const background = await BackgroundPipeline.start(raw, effect);
      if (raw !== this.webcamTrack) {
        background.stop();
        throw new DOMException("The camera is not needed any more", "AbortError");
      }
      if (!this.bIsVBEnable) {
        background.stop(); // none was chosen meanwhile
        return null;
      }
      if (effect !== this.#effect) await background.setEffect(this.#effect);
      return background;
    } catch (error) {
      if (!isRawShown) throw error;
      this.#session.handleError(error);
      this.#toast.toast("Your background could not be changed. Try another one.", ToastKind.Danger, 5000);
      this.bIsVBEnable = false;
      this.selectedImageId = "id0";
      return null;
    } finally {
      this.vbLoading = false;
    }
  }

  /** Without its background nobody is to see the room behind me: the camera goes off. */
  async #stoodStill(background: BackgroundPipeline, error: Error) {
    if (background !== this.#background || this.webcamTrack?.readyState !== "live") return;
    this.#session.handleError(error);
    this.#toast.toast(
      "Your background stopped working, so your camera was turned off. Turn it on again.",
      ToastKind.Danger,
      6000,
    );
    await this.disableWebcam().catch((refusal: unknown) => this.#session.handleError(refusal));
  }

  async #unplugged(track: MediaStreamTrack) {
    if (track !== this.webcamTrack) return;
    await this.#devices._updateDevices();
    if (track !== this.webcamTrack) return; // turned off while the browser asked for a permission
    const other = this.#devices._webcams.size > 0;
    this.#toast.toast(
      other ? "Your camera was disconnected. You go on with another one." : "Your camera was disconnected.",
      ToastKind.Warning,
      5000,
    );
    if (other) await this.#reopen();
    else await this.disableWebcam().catch((refusal: unknown) => this.#session.handleError(refusal));
  }

  #release() {
    this.#wish++;
    this.#opening = null;
    this.#background?.stop();
    this.#background = null;
    this.webcamTrack?.stop();
    for (const track of this._realStream?.getTracks() ?? []) track.stop();
    this.webcamTrack = this._realStream = this.ME_videoTrack = null;
  }

  async #whileInProgress(run: () => Promise<void>) {
    const me = this.#session.ME_me;
    if (me) me.webcamInProgress = true;
    try {
      await run();
    } finally {
      if (me) me.webcamInProgress = false;
    }
  }
}
