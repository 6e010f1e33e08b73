import { inject, NgZone, Service } from "@angular/core";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { LevelMeter } from "../level-meter.ts";
import { Devices, firstId } from "./devices.ts";
import { ExternalVideo } from "./external-video.ts";
import { Peers } from "./peers.ts";
import { endedWithConnection, Producers } from "./producers.ts";
import { RoomSocket } from "./room-socket.ts";
import { Session } from "./session.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";
import { View } from "./view.ts";
import { voiceLevel } from "./voice-level.ts";

class MicrophoneFields {
  ME_audioTrack: MediaStreamTrack | null = null;
  ME_audioUnmute = false;
  /** My voice level: 0, or 2 to 9. */
  ME_audioVolume = 0;
  /** As I last asked. A change that still runs ends with it. */
  isMicWanted = false;
}

interface KeptMicrophone {
  isMicrophoneOn: boolean;
}

@Service()
export class Microphone extends MicrophoneFields implements Topic<KeptMicrophone> {
  readonly #session = inject(Session);
  readonly #view = inject(View);
  readonly #peers = inject(Peers);
  readonly #devices = inject(Devices);
  readonly #producers = inject(Producers);
  readonly #external = inject(ExternalVideo);
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);
  readonly #toast = inject(ToastService);
  readonly #zone = inject(NgZone);
  #meter: LevelMeter | null = null;
  /** Counts the choices of a device: the last one holds, however long it takes to open. */
  #choice = 0;

  clear() {
    this.#stopMeter();
    this.ME_audioTrack?.stop();
    Object.assign(this, new MicrophoneFields());
  }

  keep() {
    return { isMicrophoneOn: this.#session.initialMicStatus };
  }

  restore({ isMicrophoneOn = false }: Partial<KeptMicrophone>) {
    this.#session.initialMicStatus = isMicrophoneOn;
  }

  /** Turns the microphone on. A problem is told to the user and does not reject. */
  async enableMic() {
    const me = this.#session.ME_me;
    if (!me || me.isWebinarMicHide || this.#producers._micProducer || !this.#producers.canSend("audio")) return;
    this.isMicWanted = true;
    if (me.micInProgress) return;
    me.micInProgress = true;
    const { signal } = this.#stay;
    try {
      const track = await this.openMicrophone();
      if (!track) return;
      if (!this.isMicWanted) {
        track.stop();
        return;
      }
      const producer = await this.#producers.send(track, ProducerKind.Mic, {
        codecOptions: this.voiceOptions,
        stopTracks: false, // a live stream goes on with a copy of it while the room is lost
      });
      this.#producers._micProducer = producer;
      producer.on("trackended", () => void this.#unplugged());
      this.ME_audioTrack = track;
      this.ME_audioUnmute = true;
      this.#startMeter(track);
      this.#view.hearersChanged.next();
      if (!this.isMicWanted) void this.muteMic().catch((error: unknown) => this.#session.handleError(error));
    } catch (error) {
      this.isMicWanted = false;
      this.#devices.tellProblem(error, "microphone");
    } finally {
      me.micInProgress = false;
      // Wanted again from inside, while a permission was still asked for.
      if (signal.aborted && this.isMicWanted) void this.enableMic();
    }
  }

  /** Gives the microphone back: unlike a muted one it has to be opened again. */
  async disableMic() {
    const producer = this.#producers._micProducer;
    if (!producer) return;
    this.#producers._micProducer = null;
    this.clear();
    await this.#producers.endSending(producer);
  }

  /** Silent from this moment on, also when the room refuses or doesn't answer, with which it rejects. */
  async muteMic() {
    this.isMicWanted = false;
    const producer = this.#producers._micProducer;
    if (!producer) return;
    producer.pause();
    this.ME_audioUnmute = false;
    this.#stopMeter();
    this.#view.hearersChanged.next();
    try {
      await this.#socket.request("pauseProducer", { producerId: producer.id });
    } catch (error) {
      if (endedWithConnection(error)) return;
      this.#toast.toast("The room could not be told that your microphone is off.", ToastKind.Danger, 5000);
      throw error;
    }
  }

  /** Rejects with the room's refusal; the microphone then stays muted. */
  async unmuteMic() {
    const producer = this.#producers._micProducer;
    const me = this.#session.ME_me;
    if (!producer || !me) return this.enableMic();
    this.isMicWanted = true;
    me.micInProgress = true;
    try {
      await this.#socket.request("resumeProducer", { producerId: producer.id });
      if (!this.isMicWanted) return;
      producer.resume();
      this.ME_audioUnmute = true;
      if (this.ME_audioTrack) this.#startMeter(this.ME_audioTrack);
      this.#view.hearersChanged.next();
    } catch (error) {
      if (!endedWithConnection(error)) throw error;
    } finally {
      this.isMicWanted = this.ME_audioUnmute;
      me.micInProgress = false;
    }
  }

  /** Goes on with the chosen microphone, or with the first when that is gone. */
  async changeMicDevice() {
    const producer = this.#producers._micProducer;
    if (!producer) return;
    const choice = ++this.#choice;
    try {
      const track = await this.openMicrophone();
      if (!track) return;
      if (choice !== this.#choice || producer !== this.#producers._micProducer) {
        track.stop();
        return;
      }
      await producer.replaceTrack({ track }).catch((error: unknown) => {
        track.stop();
        throw error;
      });
      this.ME_audioTrack?.stop();
      this.ME_audioTrack = track;
      this.#devices.selectedMicDeviceId = track.getSettings().deviceId ?? this.#devices.selectedMicDeviceId;
      if (this.ME_audioUnmute) this.#startMeter(track);
      this.#view.hearersChanged.next();
    } catch (error) {
      this.#devices.tellProblem(error, "microphone");
      if (choice !== this.#choice || producer !== this.#producers._micProducer) return;
      // The former one goes on and is the chosen one, unless it was unplugged.
      if (this.ME_audioTrack?.readyState !== "live") await this.disableMic();
      else this.#devices.selectedMicDeviceId = this.ME_audioTrack.getSettings().deviceId ?? null;
    }
  }

  get voiceOptions() {
    const { maxBitrate } = this.#devices.AUDIO_PARAMETERS;
    return { opusStereo: true, opusDtx: true, ...(maxBitrate && { opusMaxAverageBitrate: maxBitrate }) };
  }

  /** Opens the chosen microphone, or the first when that is gone. */
  async openMicrophone() {
    const { signal } = this.#stay;
    const external = await this.#external.track("audio");
    if (external) return external;
    const { _mics: known, selectedMicDeviceId: chosen } = this.#devices;
    if (!known.has(chosen ?? "")) this.#devices.selectedMicDeviceId = firstId(known);
    const deviceId = this.#devices.selectedMicDeviceId;
    const stream = await navigator.mediaDevices.getUserMedia({
      audio: {
        ...(deviceId && { deviceId: { exact: deviceId } }),
        autoGainControl: true,
        echoCancellation: true,
        noiseSuppression: true,
      },
    });
    const [track] = stream.getAudioTracks();
    if (signal.aborted) track?.stop();
    else if (!known.size) void this.#devices._updateDevices(); // devices have names only after the first permission
    return signal.aborted ? undefined : track;
  }

  async #unplugged() {
    await this.#devices._updateDevices();
    if (this.#devices._mics.size) {
      this.#toast.toast("Your microphone was disconnected. You go on with another one.", ToastKind.Warning, 5000);
      return this.changeMicDevice();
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
