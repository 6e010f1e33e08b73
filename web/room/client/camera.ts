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

/** My camera: its preview, its background, and what the room gets of it. */
@Service()
export class Camera implements Topic<KeptCamera> {
  readonly #session = inject(RoomSession);
  readonly #devices = inject(Devices);
  readonly #producers = inject(Producers);
  readonly #external = inject(ExternalVideo);
  readonly #background = inject(OwnBackground);
  readonly #toast = inject(ToastService);

  /** My camera as previews show it, and its own track without a virtual background. */
  _realStream: MediaStream | null = null;
  webcamTrack: MediaStreamTrack | null = null;
  isMirrorMyVideo = true;
  _isPresentationProfile = false;

  /** My camera as the room gets it. */
  ME_videoTrack: MediaStreamTrack | null = null;
  ME_videoVisible = false;

  readonly ownCamera: OwnDevice = new OwnDevice(
    () => this.#next(),
    (isInProgress) => {
      if (this.#session.ME_me) this.#session.ME_me.webcamInProgress = isInProgress;
    },
  );
  /** Whether the settings show it, even if it is off. */
  #isPreviewed = false;
  /** Whether another camera or size is chosen than the open one. */
  #isOther = false;
  /** The size in which the camera was opened last. */
  #size = "";
  /** The side of the phone's next camera. */
  #nextSide: string | null = null;

  #isAtBack = false;
  /** The number of sizes in which the room gets my camera. */
  #sizes = 0;
  /** Gives the camera another background. */
  #pipeline: BackgroundPipeline | null = null;
  /** Settles once previews show the last chosen background. */
  #presented = Promise.resolve();

  constructor() {
    this.#devices.selectedAnew.subscribe((kind) => {
      if (kind === "camera") void this.changeWebcamDevice();
    });
  }

  /** Keeps the camera open while a lost connection comes back, for a live stream of mine and the settings. */
  clear() {
    this.ME_videoVisible = false;
    if (this.#session.status !== "reconnecting" || !this.#isNeeded) this.#release();
  }

  forget() {
    this.ownCamera.problem = "";
  }

  /** Whether my preview is mirrored. The back camera's isn't, as it often shows text. */
  get isMirrored() {
    return this.isMirrorMyVideo && !this.#isAtBack;
  }

  /** Whether only my group sees it. */
  get ME_privateVideo() {
    return this.#session.ME_me?.isProducingPrivateVideo ?? false;
  }

  /** Leaves the camera off after a reload that loses its background, so that nobody sees the room behind me. */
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

  /** Opens the camera for a preview, whether it is on or off. If that fails, `ownCamera.problem` says why. */
  async InitWebcam() {
    this.#isPreviewed = true;
    this.ownCamera.problem = "";
    await this.ownCamera.look();
    await this.#presented.catch(() => {}); // whoever chose the background was told
  }

  /** Turns the camera on, also in the device check. Never rejects, but tells the user of a problem. */
  async enableWebcam() {
    if (this.#session.ME_me?.isWebinarVideoHide) return;
    this.#isOther ||= this.ownCamera.isTaken; // opens it again, as it may not come back by itself
    await this.ownCamera.switchOn();
  }

  /** Turns the camera off. Rejects with the room's refusal, though it is off. `previewOnly` only ends a preview. */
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

  /** Chooses another background, for now or for when the camera is turned on. */
  async changeBackground(effect: BackgroundEffect<string>) {
    await this.#background.chooseEffect(effect, this.#pipeline);
    if (!this.#pipeline) await this.#presentAnew();
  }

  async DisableVirtualBackground() {
    this.#background.bIsVBEnable = false;
    await this.#presentAnew();
  }

  /** Shows the camera with the chosen background, unless it is just starting, and takes that anyway. */
  async #presentAnew() {
    const isStarting = this.#background.vbLoading;
    if (!isStarting && this.webcamTrack?.readyState === "live") await this.#present(this.webcamTrack);
  }

  /** Changes to the chosen camera or, if that is gone, the first: now, or when it is turned on. */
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

  /** Changes from a phone's front camera to its back camera, or back. */
  async flipMobileBrowserCamera() {
    if (!this.#producers._webcamProducer || this.#session.ME_me?.webcamInProgress) return;
    this.#nextSide = this.#isAtBack ? "user" : "environment";
    await this.#reopen();
  }

  /** Opens the camera again if it has another size than is wanted now. Everybody sees it freeze meanwhile. */
  async changeWebcamResolution() {
    if (this.#size !== this.#wantedSize) await this.#reopen();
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

  /** Opens the camera again. One that is off waits until it is turned on. */
  #reopen() {
    this.#isOther = true;
    return this.ownCamera.look();
  }

  get #wantedSize() {
    return JSON.stringify(this.#devices.VIDEO_CONSTRAINS[this.#devices._webcam.resolution]);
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

  /** Opens the chosen camera, or the same one in another size. If that fails, the former one comes back. */
  async #open() {
    const side = this.#nextSide;
    this.#isOther = false;
    this.#nextSide = null;
    const before = this.webcamTrack?.readyState === "live" && this.webcamTrack.getConstraints();
    this.webcamTrack?.stop(); // a camera keeps its size while it is open, and phones open only one
    try {
      await this.#take(side ? { facingMode: { exact: side } } : this.#devices.constraintOf("camera"));
      if (side) this.#isAtBack = side === "environment"; // not every phone says so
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
    this.#size = this.#wantedSize;
    const constraints = { ...this.#devices.VIDEO_CONSTRAINS[this.#devices._webcam.resolution], ...which };
    const stream = await navigator.mediaDevices.getUserMedia({ video: constraints });
    if (!this.#devices._webcams.size) await this.#devices._updateDevices(); // named only after the first permission
    const [track] = stream.getVideoTracks();
    if (track?.readyState !== "live") throw new DOMException("The camera has no picture", "NotReadableError");
    return track;
  }

  /** Notes the open camera as the selected one: some browsers let their user choose another than was asked for. */
  #selectShown() {
    const id = this.webcamTrack?.getSettings().deviceId;
    if (!id) return;
    this.#devices.selectedWebcamDeviceId = id;
    this.#devices._webcam.device = this.#devices._webcams.get(id) ?? null;
  }

  /** Shows a newly opened camera in place of the former one. */
  async #show(raw: MediaStreamTrack) {
    raw.addEventListener("ended", () => void this.#unplugged(raw));
    this.webcamTrack = raw;
    this.#selectShown();
    this.ownCamera.isTaken = false;
    whenTaken(raw, (isTaken, isNew) => {
      if (raw !== this.webcamTrack) return;
      this.ownCamera.isTaken = isTaken;
      const isOff = isTaken && isNew;
      this.ownCamera.problem = isOff ? this.#devices.tellOffInSystem("camera", this.#isPreviewed || undefined) : "";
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
      this.ME_videoVisible = this.#producers._webcamProducer !== null; // unless it was turned off meanwhile
    } catch (error) {
      if (codeOf(error) === "LEFT" || !this.ownCamera.isWanted) return; // after a reconnect it is turned on again
      await this.disableWebcam().catch((refusal: unknown) => this.#session.handleError(refusal));
      this.ownCamera.problem = this.#devices.tellProblem(error, "camera");
    }
  }

  /** Stops sending while the system has taken the camera away. */
  async #rest() {
    await this.#endSending().catch((error: unknown) => this.#session.handleError(error));
  }

  /** Shows the camera in previews, and to the room if it gets my picture. */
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
    const isAsBefore = this.#fittingSizes.length === this.#sizes;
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

  /** Those of the camera's own picture, as one with another background has the same size, but tells it too late. */
  get #fittingSizes() {
    return cameraLayers(this.webcamTrack?.getSettings() ?? {});
  }

  /** Sends the camera in sizes and rates for its picture, which a sender can't change later. */
  async #send(track: MediaStreamTrack) {
    const encodings = this.#fittingSizes;
    const producer = await this.#producers.send(track, ProducerKind.Webcam, {
      encodings,
      stopTracks: false, // the raw camera goes on behind a virtual background
    });
    this.#sizes = encodings.length;
    return producer;
  }

  /** Turns the camera off when its background fails, so that nobody sees the room behind me. */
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
    if (track !== this.webcamTrack) return; // it was turned off while the browser asked for permission
    const other = this.#devices._webcams.size > 0;
    this.#toast.toast(
      other ? "Your camera was disconnected. Vimo uses another one now." : "Your camera was disconnected.",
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
