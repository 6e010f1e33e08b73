import { DestroyRef, inject, Service } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { StreamParameters } from "../../../protocol/room/producers.ts";
import { codeOf } from "../../core/rest/remote.ts";
import { ToastKind } from "../../core/toasts/toast-service.ts";
import { type DeviceName, deviceProblem } from "./device-problem.ts";
import { Session } from "./session.ts";
import { chooseSpeaker } from "./speaker-choice.ts";

type DeviceList = Map<string, MediaDeviceInfo>;

/** The last that the user agent names wins: Android and ChromeOS name Linux and X11 too. */
const systems = [
  ["Windows NT 6.1", "Windows 7"],
  ["Windows NT 6.2", "Windows 8"],
  ["Windows NT 6.3", "Windows 8.1"],
  ["Windows NT 10.0", "Windows 10"],
  ["Mac", "Mac/iOS"],
  ["X11", "UNIX"],
  ["Linux", "Linux"],
] as const;

/** Microphones, speakers and cameras, which of them are chosen, and how they are opened. */
@Service()
export class Devices {
  readonly #session = inject(Session);

  /** By device id, in the platform's order. */
  _mics: DeviceList = new Map();
  _speakers: DeviceList = new Map();
  _webcams: DeviceList = new Map();

  /** Screens write these and call the matching change. */
  selectedMicDeviceId: string | null = null;
  selectedSpeakerDeviceId: string | null = null;
  selectedWebcamDeviceId: string | null = null;
  selectedSpeaker: MediaDeviceInfo | null = null;

  /** Whether the browser lets the page use microphone and camera. While it is asked, nobody knows what there is. */
  deviceAccess: "looking" | "asking" | "refused" | "granted" = "looking";

  /** How cameras are opened, by resolution key. The room's answer replaces these. */
  VIDEO_CONSTRAINS: Record<string, MediaTrackConstraints> = {
    vga: { width: { ideal: 640 }, height: { ideal: 360 }, frameRate: { ideal: 30 } },
    hd: { width: { ideal: 1280 }, height: { ideal: 720 }, frameRate: { ideal: 30 } },
    fhd: { width: { ideal: 1280 }, height: { ideal: 720 }, frameRate: { ideal: 30 } },
  };
  AUDIO_PARAMETERS: NonNullable<StreamParameters["AUDIO_PARAMETERS"]> = {};
  STUDIO_PARAMETERS: StreamParameters["STUDIO_PARAMETERS"] | null = null;
  _webcam: { device: MediaDeviceInfo | null; resolution: string } = { device: null, resolution: "vga" };

  OSName = "";
  bIsOSSupported = true;
  bIsMacOs = false;

  constructor() {
    const update = () => void this._updateDevices();
    // Only a page from a safe address has devices.
    const devices = navigator.mediaDevices as MediaDevices | undefined;
    devices?.addEventListener("devicechange", update);
    inject(DestroyRef).onDestroy(() => devices?.removeEventListener("devicechange", update));
  }

  setStreamParameters(parameters: StreamParameters) {
    Object.assign(this, parameters);
  }

  async _updateDevices() {
    try {
      const all = await this.#named(await navigator.mediaDevices.enumerateDevices());
      const before = this._speakers;
      this._mics = this.#listed(all, "audioinput", this.#session.isAndroidWebView);
      this._speakers = this.#listed(all, "audiooutput");
      this._webcams = this.#listed(all, "videoinput");
      if (this.#session.Event_mode === EventKind.Webinar && this.#session.isMobileWebBrowser())
        this.selectedSpeakerDeviceId = chooseSpeaker(before, this._speakers, this.selectedSpeakerDeviceId);
      this.selectedMicDeviceId ||= firstId(this._mics);
      // Any other is for people to choose: sound comes out where the system sends it.
      this.selectedSpeakerDeviceId ||= this._speakers.has("default") ? "default" : null;
      // What is sent to one that is gone is heard nowhere: until it is back, the system's takes its place.
      this.selectedSpeaker =
        this._speakers.get(this.selectedSpeakerDeviceId ?? "") ?? this._speakers.get("default") ?? null;
      this.#keepCamera();
    } catch (error) {
      this.#session.handleError(error);
    }
    if (this.deviceAccess === "looking") this.deviceAccess = "granted";
  }

  /** There are such devices, or nobody knows yet. */
  mayHave(devices: DeviceList) {
    return devices.size > 0 || this.deviceAccess === "looking" || this.deviceAccess === "asking";
  }

  /** Asks for the devices once more, after the user has changed the browser's settings. */
  async askForDevices() {
    this.#hasAsked = false;
    this.deviceAccess = "looking";
    await this._updateDevices();
  }

  /**
   * Tells why one isn't on, and returns it for the place that the device check has for it. A lost connection is no problem
   * of a device: what was on is on again from inside.
   */
  tellProblem(error: unknown, device: DeviceName, isRead = this.#session.isWelcomeScreenVisible) {
    this.#session.handleError(error);
    if (codeOf(error) === "LEFT") return "";
    const problem = deviceProblem(error, device);
    if (!isRead) this.#session.activity.toast(problem, ToastKind.Danger, 6000);
    return problem;
  }

  async _updateWebcams() {
    try {
      this._webcams = this.#listed(await navigator.mediaDevices.enumerateDevices(), "videoinput");
      this.#keepCamera();
    } catch (error) {
      this.#session.handleError(error);
    }
  }

  /** A video source that other programs offer and that shows nothing of its own. */
  isPlaceholderDevice(device: Pick<MediaDeviceInfo, "label">) {
    return /\bndi\b/i.test(device.label); // not Brandi, after whom a headset is named
  }

  _getWebcamType(device: Pick<MediaDeviceInfo, "label">) {
    return /back|rear/i.test(device.label) ? "back" : "front";
  }

  async fetchOSName() {
    if (!this.OSName) {
      for (const [marker, name] of systems) if (navigator.userAgent.includes(marker)) this.OSName = name;
    }
    this.bIsOSSupported = true;
    this.bIsMacOs = this.OSName === "Mac/iOS";
    return Promise.resolve();
  }

  /** Browsers name devices only to pages that may use them: that is asked for once, and in a webinar by who speaks. */
  async #named(all: MediaDeviceInfo[]) {
    const kinds = new Set(all.map(({ kind }) => kind));
    const { isViewOnlyMode, Event_mode } = this.#session;
    const isAudience = isViewOnlyMode || Event_mode === EventKind.Webinar;
    if (this.#hasAsked || isAudience || all.some(({ label }) => label)) return all;
    this.#hasAsked = true;
    this.deviceAccess = "asking";
    try {
      const wanted = { audio: kinds.has("audioinput"), video: kinds.has("videoinput") };
      const stream = await navigator.mediaDevices.getUserMedia(wanted);
      for (const track of stream.getTracks()) track.stop();
      this.deviceAccess = "granted";
    } catch (error) {
      this.deviceAccess = error instanceof DOMException && error.name === "NotAllowedError" ? "refused" : "granted";
    }
    return navigator.mediaDevices.enumerateDevices();
  }
  #hasAsked = false;

  #listed(all: readonly MediaDeviceInfo[], kind: MediaDeviceKind, evenUnnamed = false): DeviceList {
    const listed = all.filter(
      (device) => device.kind === kind && (device.label || evenUnnamed) && !this.isPlaceholderDevice(device),
    );
    return new Map(listed.map((device) => [device.deviceId, device]));
  }

  #keepCamera() {
    const chosen = this._webcams.get(this.selectedWebcamDeviceId ?? "") ?? this._webcams.values().next().value ?? null;
    this._webcam.device = chosen;
    this.selectedWebcamDeviceId = chosen?.deviceId ?? null;
  }
}

export const firstId = (devices: DeviceList) => devices.keys().next().value ?? null;
