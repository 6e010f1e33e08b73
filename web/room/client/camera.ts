import { inject, Service } from "@angular/core";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { codeOf } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import type { BackgroundEffect } from "../background/background-effect.ts";
import type { BackgroundPipeline } from "../background/background-pipeline.ts";
import { cameraLayers } from "./camera-layers.ts";
import { Devices, firstId } from "./devices.ts";
import { ExternalVideo } from "./external-video.ts";
import { OwnBackground } from "./own-background.ts";
import { OwnDevice } from "./own-device.ts";
import { Producers } from "./producers.ts";
import { RoomSession } from "./session.ts";
import { whenTaken } from "./taken-track.ts";
import type { Topic } from "./topic.ts";

interface KeptCamera {
  isCameraOn: boolean;
}

/** My camera: its preview, its picture with the background behind it, and what of it the room gets. */
@Service()
export class Camera implements Topic<KeptCamera> {
  readonly #session = inject(RoomSession);
  readonly #devices = inject(Devices);
  readonly #producers = inject(Producers);
  readonly #external = inject(ExternalVideo);
  readonly #background = inject(OwnBackground);
  readonly #toast = inject(ToastService);

  /** My camera as previews show it, and its raw track before any virtual background. */
  _realStream: MediaStream | null = null;
  webcamTrack: MediaStreamTrack | null = null;
  isMirrorMyVideo = true;
  _isPresentationProfile = false;

  /** My camera as the room sees it. */
  ME_videoTrack: MediaStreamTrack | null = null;
  ME_videoVisible = false;

  readonly ownCamera: OwnDevice = new OwnDevice(
    () => this.#next(),
    (isInProgress) => {
      if (this.#session.ME_me) this.#session.ME_me.webcamInProgress = isInProgress;
    },
  );
  /** Settings show it, whether it is on or off. */
  #isPreviewed = false;
  /** Another one is chosen than is open, or another size. */
  #isOther = false;
  /** The phone's camera that is wanted next, by the side where it is. */
  #nextSide: string | null = null;

  #isAtBack = false;
  /** In how many the room gets my camera. */
  #sizes = 0;
  /** Makes the pictures that have another background. */
  #pipeline: BackgroundPipeline | null = null;
  /** Settled once the latest choice of background is what previews show. */
  #presented = Promise.resolve();

  constructor() {
    this.#devices.chosenIsBack.subscribe((kind) => {
      if (kind === "camera") void this.changeWebcamDevice();
    });
  }

  /** While a lost line comes back, the camera stays open: a live stream of mine, and Settings, go on with it. */
  clear() {
    this.ME_videoVisible = false;
    if (this.#session.status !== "reconnecting" || !this.#isNeeded) this.#release();
  }

  forget() {
    this.ownCamera.problem = "";
  }

  /** The back camera shows texts: nobody reads them in a mirror. */
  get isMirrored() {
    return this.isMirrorMyVideo && !this.#isAtBack;
  }

  /** Only my group sees it. */
  get ME_privateVideo() {
    return this.#session.ME_me?.isProducingPrivateVideo ?? false;
  }

  /** Without the background that ends with the page it stays off, so that nobody sees the room behind. */
  keep() {
    return { isCameraOn: this.ownCamera.isWanted && !this.#background.endsWithPage };
  }

  restore({ isCameraOn = false }: Partial<KeptCamera>) {
    this.ownCamera.isWanted = isCameraOn;
  }

  /** Whether it is, or will be, on in the room. */
  get initialWebcamStatus() {
    return this.ownCamera.isWanted;
  }
  set initialWebcamStatus(isOn) {
    if (isOn) this.ownCamera.isWanted = true;
    else this.disableWebcam().catch((error: unknown) => this.#session.handleError(error));
  }

  /** Opens the camera for a preview, on or off. Why it can't be opened stands in `ownCamera.problem`. */
  async InitWebcam() {
    this.#isPreviewed = true;
    this.ownCamera.problem = "";
    await this.ownCamera.look();
    await this.#presented.catch(() => {}); // told to who chose the background
  }

  /** Turns the camera on, in the device check too. A problem is told to the user and does not reject. */
  async enableWebcam() {
    if (this.#session.ME_me?.isWebinarVideoHide) return;
    this.#isOther ||= this.ownCamera.isTaken; // it may not come back by itself
    await this.ownCamera.switchOn();
  }

  /** Rejects with the room's refusal; the camera is off here all the same. `previewOnly` leaves a camera alone that is on. */
  async disableWebcam(previewOnly = false) {
    this.#isPreviewed = false;
    if (previewOnly) {
      if (!this.ownCamera.isWanted) this.#release();
      return;
    }
    this.ownCamera.isWanted = false;
    this.#release();
    await this.#endSending();
  }

  async #endSending() {
    const producer = this.#producers._webcamProducer;
    this.#producers._webcamProducer = null;
    this.ME_videoVisible = false;
    this.ME_videoTrack = null;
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
    await this.#background.chooseEffect(effect, this.#pipeline);
    if (!this.#pipeline) await this.#presentAnew();
  }

  async DisableVirtualBackground() {
    this.#background.bIsVBEnable = false;
    await this.#presentAnew();
  }

  /** What is being started takes the latest choice by itself. */
  async #presentAnew() {
    const isStarting = this.#background.vbLoading;
    if (!isStarting && this.webcamTrack?.readyState === "live") await this.#present(this.webcamTrack);
  }

  /** Goes on with the chosen camera, or with the first when that is gone: at once, or when it is on again. */
  async changeWebcamDevice() {
    const { _webcams: known, selectedWebcamDeviceId: chosen } = this.#devices;
    if (known.size && !known.has(chosen ?? "")) this.#devices.selectedWebcamDeviceId = firstId(known);
    this.#devices._webcam.device = known.get(this.#devices.selectedWebcamDeviceId ?? "") ?? null;
    await this.#reopen();
  }

  /** Takes the next camera of the list. */
  async changeWebcam() {
    if (this.#session.isMobileBrowser()) return this.flipMobileBrowserCamera();
    await this.#devices._updateWebcams();
    const ids = [...this.#devices._webcams.keys()];
    const next = ids[(ids.indexOf(this.#devices.selectedWebcamDeviceId ?? "") + 1) % ids.length];
    if (!next) return;
    this.#devices.chooseDevice("camera", next);
    this.#devices._webcam.resolution = "hd";
    await this.#reopen();
  }

  /** From the phone's front camera to its back camera, or the other way. */
  async flipMobileBrowserCamera() {
    if (!this.#producers._webcamProducer || this.#session.ME_me?.webcamInProgress) return;
    this.#nextSide = this.#isAtBack ? "user" : "environment";
    await this.#reopen();
  }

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

  /** A camera that is off is opened when it is on again. */
  #reopen() {
    this.#isOther = true;
    return this.ownCamera.look();
  }

  get #isNeeded() {
    return this.ownCamera.isWanted || this.#isPreviewed;
  }

  #next() {
    const [picture] = this._realStream?.getVideoTracks() ?? [];
    if (!this.#isNeeded) return null;
    if (this.webcamTrack?.readyState !== "live" || !picture || this.#isOther) return () => this.#open();
    const isSent = this.#producers._webcamProducer !== null;
    if (this.ownCamera.isTaken) return isSent ? () => this.#rest() : null;
    const isToBeSent = this.ownCamera.isWanted && !isSent && this.#producers.canSend("video");
    return isToBeSent ? () => this.#begin(picture) : null;
  }

  /** Opens the chosen camera, or the same one in another size. The former one comes back when that fails. */
  async #open() {
    const side = this.#nextSide;
    this.#isOther = false;
    this.#nextSide = null;
    const before = this.webcamTrack?.readyState === "live" && this.webcamTrack.getConstraints();
    this.webcamTrack?.stop(); // a camera keeps its size while it is open, and phones open only one
    try {
      await this.#take(side ? { facingMode: { exact: side } } : this.#devices.constraintOf("camera"));
      if (!side) return;
      this.#isAtBack = side === "environment"; // not every phone says so
      this.#chooseShown();
    } catch (error) {
      if (!this.#isNeeded) return;
      const problem = this.#devices.tellProblem(error, "camera", this.#isPreviewed || undefined);
      const isBack = before && (await this.#takeAgain(before));
      if (!isBack) await this.disableWebcam().catch((refusal: unknown) => this.#session.handleError(refusal));
      this.ownCamera.problem = problem;
    }
  }

  async #takeAgain(before: MediaTrackConstraints) {
    try {
      await this.#take(before);
      this.#chooseShown();
      return true;
    } catch {
      return false;
    }
  }

  async #take(which: MediaTrackConstraints) {
    const raw = (await this.#external.track("video")) ?? (await this.#openDevice(which));
    if (this.#isNeeded && !this.#isOther) await this.#show(raw);
    else raw.stop();
  }

  async #openDevice(which: MediaTrackConstraints) {
    const constraints = { ...this.#devices.VIDEO_CONSTRAINS[this.#devices._webcam.resolution], ...which };
    const stream = await navigator.mediaDevices.getUserMedia({ video: constraints });
    if (!this.#devices._webcams.size) await this.#devices._updateDevices(); // named only after the first permission
    const [track] = stream.getVideoTracks();
    if (track?.readyState !== "live") throw new DOMException("The camera has no picture", "NotReadableError");
    return track;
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
    this.ownCamera.isTaken = false;
    whenTaken(raw, (isTaken) => {
      if (raw !== this.webcamTrack) return;
      this.ownCamera.isTaken = isTaken;
      void this.ownCamera.look();
    });
    this.#isAtBack = raw.getSettings().facingMode === "environment";
    try {
      await this.#present(raw);
    } catch (error) {
      raw.stop();
      throw error;
    }
  }

  async #begin(picture: MediaStreamTrack) {
    try {
      const producer = await this.#send(picture);
      if (!this.ownCamera.isWanted || !this._realStream) return await this.#producers.endSending(producer); // turned off meanwhile
      this.#producers._webcamProducer = producer;
      await this.#sendShown();
      this.ME_videoVisible = this.#producers._webcamProducer !== null; // else it was turned off meanwhile
    } catch (error) {
      if (codeOf(error) === "LEFT" || !this.ownCamera.isWanted) return; // it is on again from inside
      await this.disableWebcam().catch((refusal: unknown) => this.#session.handleError(refusal));
      this.ownCamera.problem = this.#devices.tellProblem(error, "camera");
    }
  }

  /** While it is taken away. */
  async #rest() {
    await this.#endSending().catch((error: unknown) => this.#session.handleError(error));
  }

  /** Shows the camera's picture in previews, and to the room when it gets my picture. */
  #present(raw: MediaStreamTrack) {
    this.#presented = this.#changePicture(raw);
    return this.#presented;
  }

  async #changePicture(raw: MediaStreamTrack) {
    const former = this.#pipeline;
    const isRoomSeen = this._realStream?.getVideoTracks()[0] === raw;
    const pipeline = await this.#background.startBehind(raw, isRoomSeen);
    if (raw !== this.webcamTrack) {
      pipeline?.stop(); // turned off meanwhile
      return;
    }
    this.#pipeline = pipeline;
    void pipeline?.failure.then((error) => this.#stoodStill(pipeline, error));
    this._realStream = new MediaStream([pipeline?.track ?? raw]);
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

  /** Without its background nobody is to see the room behind me: the camera goes off. */
  async #stoodStill(pipeline: BackgroundPipeline, error: Error) {
    if (pipeline !== this.#pipeline || this.webcamTrack?.readyState !== "live") return;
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
    if (other) await this.ownCamera.look();
    else await this.disableWebcam().catch((refusal: unknown) => this.#session.handleError(refusal));
  }

  #release() {
    this.#pipeline?.stop();
    this.#pipeline = null;
    this.webcamTrack?.stop();
    for (const track of this._realStream?.getTracks() ?? []) track.stop();
    this.webcamTrack = this._realStream = this.ME_videoTrack = null;
    this.ownCamera.isTaken = false;
  }
}
