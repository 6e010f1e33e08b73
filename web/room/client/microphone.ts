import { inject, NgZone, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { LevelMeter } from "../level-meter.ts";
import { Devices, firstId } from "./devices.ts";
import { ExternalVideo } from "./external-video.ts";
import { OwnDevice } from "./own-device.ts";
import { Peers } from "./peers.ts";
import { endedWithConnection, Producers } from "./producers.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import { whenTaken } from "./taken-track.ts";
import type { Topic } from "./topic.ts";
import { View } from "./view.ts";
import { voiceLevel } from "./voice-level.ts";

interface KeptMicrophone {
  isMicrophoneOn: boolean;
}

@Service()
export class Microphone implements Topic<KeptMicrophone> {
  readonly #session = inject(RoomSession);
  readonly #view = inject(View);
  readonly #peers = inject(Peers);
  readonly #devices = inject(Devices);
  readonly #producers = inject(Producers);
  readonly #external = inject(ExternalVideo);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);
  readonly #zone = inject(NgZone);

  readonly ownMicrophone: OwnDevice = new OwnDevice(
    () => this.#next(),
    (isInProgress) => {
      if (this.#session.ME_me) this.#session.ME_me.micInProgress = isInProgress;
    },
  );
  /** The open microphone, whether the room hears it or not. */
  ME_audioTrack: MediaStreamTrack | null = null;
  /** Whether the room hears it. */
  ME_audioUnmute = false;
  /** My voice level: 0, or 2 to 9. */
  ME_audioVolume = 0;
  #meter: LevelMeter | null = null;
  /** Whether another microphone is chosen than the open one. */
  #isOther = false;
  /** Whether the room was last told that it is paused. */
  #isPausedThere = false;

  constructor() {
    this.#devices.selectedAnew.subscribe((kind) => {
      if (kind === "microphone") void this.changeMicDevice();
    });
  }

  /** Keeps the microphone open while a lost connection comes back, for the device check and a live stream. */
  clear() {
    this.ME_audioUnmute = false;
    this.#stopMeter();
    if (this.#session.status !== "reconnecting" || !this.ownMicrophone.isWanted) this.#close();
    else if (this.ME_audioTrack) this.ME_audioTrack.enabled = true;
  }

  forget() {
    this.ownMicrophone.problem = "";
  }

  keep() {
    return { isMicrophoneOn: this.ownMicrophone.isWanted };
  }

  restore({ isMicrophoneOn = false }: Partial<KeptMicrophone>) {
    this.ownMicrophone.isWanted = isMicrophoneOn;
  }

  /** Whether it is, or will be, on in the room. */
  get initialMicStatus() {
    return this.ownMicrophone.isWanted;
  }
  set initialMicStatus(isOn) {
    if (isOn) this.ownMicrophone.isWanted = true;
    else this.muteMic().catch((error: unknown) => this.#session.handleError(error));
  }

  /** Turns the microphone on, also in the device check. Never rejects, but tells the user of a problem. */
  async enableMic() {
    if (this.#session.ME_me?.isWebinarMicHide) return;
    this.#isOther ||= this.ownMicrophone.isTaken; // opens it again, as it may not come back by itself
    await this.ownMicrophone.switchOn();
  }

  unmuteMic() {
    return this.enableMic();
  }

  /** Closes the microphone. Unlike a muted one, it has to be opened again. */
  async disableMic() {
    const producer = this.#producers._micProducer;
    if (!producer && !this.ownMicrophone.isWanted) return;
    this.#producers._micProducer = null;
    this.ownMicrophone.isWanted = false;
    this.#silence();
    this.#close();
    if (producer) await this.#producers.endSending(producer);
  }

  /** Mutes the microphone at once. Rejects if the room refuses or doesn't answer, though it stays silent. */
  async muteMic() {
    this.ownMicrophone.isWanted = false;
    if (this.#producers._micProducer) await this.#pause(this.#producers._micProducer);
    else this.#close();
  }

  async #pause(producer: types.Producer) {
    producer.pause();
    this.#isPausedThere = true;
    this.#silence();
    try {
      await this.#socket.request("pauseProducer", { producerId: producer.id });
    } catch (error) {
      if (endedWithConnection(error)) return;
      this.#toast.toast("The room could not be told that your microphone is off.", ToastKind.Danger, 5000);
      throw error;
    }
  }

  /** Changes to the chosen microphone, now or when it is turned on. */
  changeMicDevice() {
    this.#isOther = true;
    return this.ownMicrophone.look();
  }

  #next() {
    const { ME_audioTrack: track } = this;
    const producer = this.#producers._micProducer;
    if (!this.ownMicrophone.isWanted) return null;
    if (track?.readyState !== "live" || this.#isOther) return () => this.#open();
    if (this.ownMicrophone.isTaken) return producer && this.ME_audioUnmute ? () => this.#rest(producer) : null;
    if (producer) return this.ME_audioUnmute ? null : () => this.#resume(producer);
    return this.#producers.canSend("audio") ? () => this.#send(track) : null;
  }

  async #open() {
    this.#isOther = false;
    const isSame = this.ME_audioTrack?.getSettings().deviceId === this.#devices.selectedMicDeviceId;
    if (isSame) this.ME_audioTrack?.stop(); // the system's default stays the device that it was while that is open
    try {
      const track = await this.openMicrophone();
      if (!this.ownMicrophone.isWanted || this.#isOther) {
        track.stop();
        return;
      }
      this.ME_audioTrack?.stop();
      this.ME_audioTrack = track;
      this.ownMicrophone.isTaken = false;
      track.addEventListener("ended", () => void this.#unplugged(track));
      whenTaken(track, (isTaken, isNew) => {
        if (track !== this.ME_audioTrack) return;
        this.ownMicrophone.isTaken = isTaken;
        this.ownMicrophone.problem = isTaken && isNew ? this.#devices.tellOffInSystem("microphone") : "";
        void this.ownMicrophone.look();
      });
      this.#devices.selectedMicDeviceId = track.getSettings().deviceId ?? this.#devices.selectedMicDeviceId;
      await this.#producers._micProducer?.replaceTrack({ track });
      if (this.ME_audioUnmute) this.#startMeter(track);
      this.#view.hearersChanged.next();
    } catch (error) {
      if (this.ownMicrophone.isWanted) await this.#notOpened(error);
    }
  }

  /** Goes back to the former microphone after another couldn't be opened, unless it was unplugged. */
  async #notOpened(error: unknown) {
    const problem = this.#devices.tellProblem(error, "microphone");
    if (this.ME_audioTrack?.readyState === "live")
      this.#devices.selectedMicDeviceId = this.ME_audioTrack.getSettings().deviceId ?? null;
    else await this.disableMic();
    this.ownMicrophone.problem = problem;
  }

  async #send(track: MediaStreamTrack) {
    try {
      track.enabled = true;
      const producer = await this.#producers.send(track, ProducerKind.Mic, {
        codecOptions: this.voiceOptions,
        stopTracks: false, // it is kept over a lost connection
      });
      if (track !== this.ME_audioTrack) {
        await this.#producers.endSending(producer); // turned off meanwhile
        return;
      }
      this.#producers._micProducer = producer;
      this.#isPausedThere = false;
      this.#beHeard(track);
    } catch (error) {
      this.#notHeard(error);
    }
  }

  async #resume(producer: types.Producer) {
    this.#isPausedThere = false;
    try {
      await this.#socket.request("resumeProducer", { producerId: producer.id });
      if (this.#isPausedThere || !this.ME_audioTrack) return; // the last press counts
      producer.resume();
      this.#beHeard(this.ME_audioTrack);
    } catch (error) {
      this.#notHeard(error);
    }
  }

  /** Stops sending while the system has taken the microphone away. */
  async #rest(producer: types.Producer) {
    await this.#pause(producer).catch((error: unknown) => this.#session.handleError(error));
  }

  /** Turns it off after a refusal. After a lost connection it is turned on again. */
  #notHeard(error: unknown) {
    if (endedWithConnection(error) || !this.ownMicrophone.isWanted) return;
    this.ownMicrophone.isWanted = false;
    if (!this.#producers._micProducer) this.#close();
    this.ownMicrophone.problem = this.#devices.tellProblem(error, "microphone");
  }

  #beHeard(track: MediaStreamTrack) {
    this.ME_audioUnmute = true;
    this.#startMeter(track);
    this.#view.hearersChanged.next();
  }

  #silence() {
    this.ME_audioUnmute = false;
    this.#stopMeter();
    this.#view.hearersChanged.next();
  }

  #close() {
    this.ME_audioTrack?.stop();
    this.ME_audioTrack = null;
    this.ownMicrophone.isTaken = false;
  }

  get voiceOptions() {
    const { maxBitrate } = this.#devices.AUDIO_PARAMETERS;
    return { opusDtx: true, ...(maxBitrate && { opusMaxAverageBitrate: maxBitrate }) };
  }

  /** Opens the chosen microphone or, if that is gone, the first. */
  async openMicrophone() {
    const external = await this.#external.track("audio");
    if (external) return external;
    const { _mics: known, selectedMicDeviceId: selected } = this.#devices;
    if (known.size && !known.has(selected ?? "")) this.#devices.selectedMicDeviceId = firstId(known);
    const stream = await navigator.mediaDevices.getUserMedia({
      audio: {
        ...this.#devices.constraintOf("microphone"),
        autoGainControl: true,
        echoCancellation: true,
        noiseSuppression: true,
      },
    });
    if (!known.size) void this.#devices._updateDevices(); // before the first permission devices have no names
    const [track] = stream.getAudioTracks();
    if (track?.readyState !== "live") throw new DOMException("The microphone has no sound", "NotReadableError");
    return track;
  }

  async #unplugged(track: MediaStreamTrack) {
    await this.#devices._updateDevices();
    if (track !== this.ME_audioTrack) return;
    if (this.#devices._mics.size) {
      this.#toast.toast("Your microphone was disconnected. Vimo uses another one now.", ToastKind.Warning, 5000);
      return this.ownMicrophone.look();
    }
    this.#toast.toast("Your microphone was disconnected.", ToastKind.Danger, 5000);
    await this.disableMic();
  }

  #startMeter(track: MediaStreamTrack) {
    this.#stopMeter();
    this.#meter = this.#zone.runOutsideAngular(
      () => new LevelMeter(track, (decibels) => this.#measured(voiceLevel(decibels))),
    );
  }

  #stopMeter() {
    this.#meter?.close();
    this.#meter = null;
    this.#measured(0);
  }

  #measured(level: number) {
    const me = this.#session.ME_me;
    if (level === this.ME_audioVolume || !me) return;
    this.ME_audioVolume = level;
    this.#peers.PS_peersAudioVolume[me.id] = level;
    this.#peers.updateSpeakingPeerList(me.id, me.displayName, level);
    if (this.#session.status === "connected")
      void this.#socket.attempt("voiceActivity", { peerID: me.id, audioVolume: level });
  }
}
