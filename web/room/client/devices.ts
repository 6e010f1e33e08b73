import { DestroyRef, inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { StreamParameters } from "../../../protocol/room/producers.ts";
import { codeOf } from "../../core/rest/remote.ts";
import { ToastKind } from "../../core/toasts/toast-service.ts";
import { ChosenDevice } from "./chosen-device.ts";
import { type DeviceName, deviceProblem, offInSystem } from "./device-problem.ts";
import { RoomSession } from "./session.ts";
import { canChooseSpeaker, chooseSpeaker } from "./speaker-choice.ts";

type DeviceList = Map<string, MediaDeviceInfo>;
type OwnKind = "microphone" | "camera";
type DeviceAccess = "looking" | "asking" | "refused" | "busy" | "granted";

const inputs = { microphone: "audioinput", camera: "videoinput" };

/** Names in user agents. The last match counts, as Android and ChromeOS also name Linux and X11. */
const systems = [
  ["Windows NT 6.1", "Windows 7"],
  ["Windows NT 6.2", "Windows 8"],
  ["Windows NT 6.3", "Windows 8.1"],
  ["Windows NT 10.0", "Windows 10"],
  ["Mac", "Mac/iOS"],
  ["X11", "UNIX"],
  ["Linux", "Linux"],
] as const;

/** Microphones, speakers and cameras: which there are, which are chosen, and how they are opened. */
@Service()
export class Devices {
  readonly #session = inject(RoomSession);

  /** By device id, in the system's order. */
  _mics: DeviceList = new Map();
  _speakers: DeviceList = new Map();
  _webcams: DeviceList = new Map();

  readonly #chosen = {
    microphone: new ChosenDevice("microphone"),
    speaker: new ChosenDevice("speaker"),
    camera: new ChosenDevice("camera"),
  };
  /** Emits when another device is to be used: the chosen one is back, or the system has another default. */
  readonly selectedAnew = new Subject<OwnKind>();

  /** The ids of devices that are in use, or will be used next. */
  selectedMicDeviceId = this.#chosen.microphone.id;
  selectedSpeakerDeviceId: string | null = null;
  selectedWebcamDeviceId = this.#chosen.camera.id;

  /** Whether the browser lets the page use them. Until that is known, nobody knows what there is. */
  readonly deviceAccess: Record<OwnKind, DeviceAccess> = { microphone: "looking", camera: "looking" };

  /** How cameras are opened, by the name of the resolution. The room's answer replaces these. */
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
    // Missing unless the page's address is secure.
    const devices = navigator.mediaDevices as MediaDevices | undefined;
    devices?.addEventListener("devicechange", update);
    const hear = ({ target }: Event) => this.#hearOnSpeaker(target as HTMLMediaElement);
    document.addEventListener("play", hear, { capture: true }); // it doesn't bubble
    inject(DestroyRef).onDestroy(() => {
      devices?.removeEventListener("devicechange", update);
      document.removeEventListener("play", hear, { capture: true });
    });
  }

  /** Where this page is heard: on the system's speaker while the selected one is gone, or nobody would hear anything. */
  get selectedSpeaker() {
    return this._speakers.get(this.selectedSpeakerDeviceId ?? "") ?? this._speakers.get("default") ?? null;
  }

  /** Lets a player be heard on the selected speaker. Whatever plays in the document is by itself. */
  async takeSpeaker(player: HTMLMediaElement) {
    const { deviceId = "" } = this.selectedSpeaker ?? {};
    const output = deviceId === "default" ? "" : deviceId;
    if (canChooseSpeaker && player.sinkId !== output) await player.setSinkId(output);
  }

  /**
   * Call it when a stream has got another sound while it plays. Chromium plays that on the speaker with which its player
   * began, though it names the selected one.
   */
  async soundChanged(stream: MediaStream) {
    const player = players().find(({ srcObject }) => srcObject === stream);
    if (player?.sinkId) await player.setSinkId("").catch(() => {}); // the sound is gone again
    if (player) this.#hearOnSpeaker(player);
  }

  #hearOnSpeaker(player: HTMLMediaElement) {
    const isPicture = player.srcObject instanceof MediaStream && !player.srcObject.getAudioTracks().length;
    if (isPicture) return; // Chromium refuses it
    this.takeSpeaker(player).catch((error: unknown) => console.warn("[sound]", error));
  }

  #changeSpeaker() {
    for (const player of players()) this.#hearOnSpeaker(player);
  }

  setStreamParameters(parameters: StreamParameters) {
    Object.assign(this, parameters);
  }

  async _updateDevices() {
    try {
      const all = await navigator.mediaDevices.enumerateDevices();
      const { _mics, _speakers, _webcams } = this;
      this._mics = this.#listed(all, "audioinput", this.#session.isAndroidWebView);
      this._speakers = this.#listed(all, "audiooutput");
      this._webcams = this.#listed(all, "videoinput");
      if (this.#session.Event_mode === EventKind.Webinar && this.#session.isMobileWebBrowser())
        this.selectedSpeakerDeviceId = chooseSpeaker(_speakers, this._speakers, this.selectedSpeakerDeviceId);
      else this.selectedSpeakerDeviceId = this.#chosen.speaker.in(this._speakers) ?? this.selectedSpeakerDeviceId;
      // The system's own speaker, unless the user chooses another.
      this.selectedSpeakerDeviceId ||= this._speakers.has("default") ? "default" : null;
      this.#changeSpeaker();
      this.#keepOwn("microphone", _mics);
      this.#keepOwn("camera", _webcams);
    } catch (error) {
      this.#session.handleError(error);
    }
  }

  /** Whether there are such devices, or nobody knows yet. */
  mayHave(kind: OwnKind) {
    return this.#known(kind).size > 0 || ["looking", "asking", "busy"].includes(this.deviceAccess[kind]);
  }

  /**
   * Asks for permission to use devices, as browsers don't name them before. Only where the page says why: in the device
   * check and in the settings.
   */
  async askForDevices(wanted: readonly OwnKind[] = ["microphone", "camera"]) {
    await this._updateDevices();
    const all = await navigator.mediaDevices.enumerateDevices().catch(() => []);
    const asked: OwnKind[] = [];
    for (const kind of wanted) {
      const unnamed = all.filter((device) => device.kind === inputs[kind]);
      this.deviceAccess[kind] = "granted";
      if (!unnamed.length || unnamed.some(({ label }) => label)) continue;
      if (await isBlocked(kind)) this.deviceAccess[kind] = "refused";
      else asked.push(kind);
    }
    if (asked.length) await this.#ask(asked);
  }

  async #ask(kinds: readonly OwnKind[]) {
    const become = (access: DeviceAccess) => {
      for (const kind of kinds) this.deviceAccess[kind] = access;
    };
    become("asking");
    try {
      const wanted = { audio: kinds.includes("microphone"), video: kinds.includes("camera") };
      const stream = await navigator.mediaDevices.getUserMedia(wanted);
      for (const track of stream.getTracks()) track.stop();
      become("granted");
    } catch (error) {
      const name = error instanceof DOMException ? error.name : "";
      const isRefused = name === "NotAllowedError";
      if (kinds.length > 1 && !isRefused) {
        for (const kind of kinds) await this.#ask([kind]); // one of them may be there
        return;
      }
      become(isRefused ? "refused" : ["NotReadableError", "AbortError"].includes(name) ? "busy" : "granted");
    }
    await this._updateDevices();
  }

  /** Chooses a device. This browser uses it from now on, whenever it is there. */
  chooseDevice(kind: OwnKind, deviceId: string) {
    const device = this.#known(kind).get(deviceId);
    if (device) this.#chosen[kind].choose(device);
    this.#select(kind, deviceId);
  }

  chooseSpeaker(deviceId: string) {
    const device = this._speakers.get(deviceId);
    if (device) this.#chosen.speaker.choose(device);
    this.selectedSpeakerDeviceId = deviceId;
    this.#changeSpeaker();
  }

  /** How the selected device is asked for. One without a name may be gone, so any other will do. */
  constraintOf(kind: OwnKind): MediaTrackConstraints {
    const id = kind === "microphone" ? this.selectedMicDeviceId : this.selectedWebcamDeviceId;
    if (!id) return {};
    return { deviceId: this.#known(kind).has(id) ? { exact: id } : id };
  }

  /**
   * Tells why a device isn't on, and returns the text for the device check. A lost connection isn't the device's
   * problem: it is turned on again after that.
   */
  tellProblem(error: unknown, device: DeviceName, isRead?: boolean) {
    this.#session.handleError(error);
    if (codeOf(error) === "LEFT") return "";
    return this.#tell(deviceProblem(error, device), isRead);
  }

  /** Tells that the system keeps an open device silent, and returns the text. */
  tellOffInSystem(device: OwnKind, isRead?: boolean) {
    return this.#tell(offInSystem[device], isRead);
  }

  #tell(problem: string, isRead = this.#session.isWelcomeScreenVisible) {
    if (!isRead) this.#session.activity.toast(problem, ToastKind.Danger, 6000);
    return problem;
  }

  async _updateWebcams() {
    try {
      const before = this._webcams;
      this._webcams = this.#listed(await navigator.mediaDevices.enumerateDevices(), "videoinput");
      this.#keepOwn("camera", before);
    } catch (error) {
      this.#session.handleError(error);
    }
  }

  /** Whether this is a video source of another program, without a picture of its own. */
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

  #listed(all: readonly MediaDeviceInfo[], kind: MediaDeviceKind, evenUnnamed = false): DeviceList {
    const listed = all.filter(
      (device) => device.kind === kind && (device.label || evenUnnamed) && !this.isPlaceholderDevice(device),
    );
    return new Map(listed.map((device) => [device.deviceId, device]));
  }

  #known(kind: OwnKind) {
    return kind === "microphone" ? this._mics : this._webcams;
  }

  #select(kind: OwnKind, deviceId: string | null) {
    if (kind === "microphone") this.selectedMicDeviceId = deviceId;
    else {
      this.selectedWebcamDeviceId = deviceId;
      this._webcam.device = this._webcams.get(deviceId ?? "") ?? null;
    }
  }

  /** Keeps the selected device while it is there, then the first. The chosen one is used as soon as it is back. */
  #keepOwn(kind: OwnKind, before: DeviceList) {
    const known = this.#known(kind);
    const selected = kind === "microphone" ? this.selectedMicDeviceId : this.selectedWebcamDeviceId;
    const chosen = this.#chosen[kind].in(known);
    const isBack = chosen !== null && !before.has(chosen) && chosen !== selected;
    if (isBack) this.#select(kind, chosen);
    else if (known.size) this.#select(kind, known.has(selected ?? "") ? selected : firstId(known));
    const [was, is] = [before, known].map((devices) => devices.get("default")?.groupId);
    const isOther = selected === "default" && was && is && was !== is; // such as a headset that was put on
    if (isBack || isOther) this.selectedAnew.next(kind);
  }
}

const players = () => [...document.querySelectorAll<HTMLMediaElement>("audio, video")];

/** Whether the browser says that the device is blocked. Some don't say it. */
async function isBlocked(kind: OwnKind) {
  try {
    return (await navigator.permissions.query({ name: kind })).state === "denied";
  } catch {
    return false;
  }
}

export const firstId = (devices: DeviceList) => devices.keys().next().value ?? null;
