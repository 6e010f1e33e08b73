import { inject, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { insist } from "../../core/insist.ts";
import { codeOf } from "../../core/rest/remote.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { cameraLayers } from "./camera-layers.ts";
import { Devices } from "./devices.ts";
import { Microphone } from "./microphone.ts";
import { Producers } from "./producers.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";

/** Sends a studio's programme, one picture and one sound, which both go on here when the connection is lost. */
@Service()
export class StudioSenders implements Topic {
  readonly #session = inject(RoomSession);
  readonly #devices = inject(Devices);
  readonly #microphone = inject(Microphone);
  readonly #producers = inject(Producers);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);
  readonly #stay = inject(Stay);
  /** What is sent, by its kind; null while sending begins. */
  #sent = new Map<ProducerKind, types.Producer | null>();
  /** The latest tracks, as the programme goes on in another one when its mixer fails. */
  readonly #programmes = new Map<ProducerKind, MediaStreamTrack>();

  clear() {
    for (const producer of this.#sent.values()) producer?.close();
    this.#sent = new Map();
  }

  /** Whether the programme comes from this page. */
  get sendsProgramme() {
    return !!this.#sent.get(ProducerKind.StudioVideo);
  }

  /** Sends a programme. Resolves with false while another page sends one. */
  shareStudioScreen(programme: MediaStreamTrack) {
    const encodings = this.#devices.STUDIO_PARAMETERS?.encodings as RTCRtpEncodingParameters[] | undefined;
    return this.#share(programme, ProducerKind.StudioVideo, {
      encodings: encodings ?? cameraLayers({ width: 1280, height: 720 }),
    });
  }

  shareNormalStudioAudio(programme: MediaStreamTrack) {
    return this.#share(programme, ProducerKind.StudioAudio, { codecOptions: this.#microphone.voiceOptions });
  }

  /** Tells the room who is on air, as the audience's captions only have their words. */
  async tellOnAir(peerIds: readonly string[]) {
    await this.#socket.attempt("setOnAir", { peerIds: [...peerIds] });
  }

  async endStudioProgramme() {
    const sent = this.#sent;
    this.#sent = new Map();
    for (const producer of sent.values()) if (producer) await this.#producers.endSending(producer);
  }

  async #share(programme: MediaStreamTrack, kind: ProducerKind, options: Omit<types.ProducerOptions, "track">) {
    const sent = this.#sent;
    this.#programmes.set(kind, programme);
    const copy = () => {
      const track = (this.#programmes.get(kind) ?? programme).clone();
      if (track.kind === "video") track.contentHint = "motion";
      return track;
    };
    const running = sent.get(kind);
    if (running) await running.replaceTrack({ track: copy() });
    if (sent.has(kind) || !this.#producers.canSend(programme.kind as "audio" | "video")) return true;
    sent.set(kind, null);
    try {
      const producer = await insist(() => this.#producers.send(copy(), kind, options), this.#stay.signal);
      sent.set(kind, producer);
      if (sent !== this.#sent)
        await this.#producers.endSending(producer); // it was ended while it began
      else if (this.#programmes.get(kind) !== programme) await producer.replaceTrack({ track: copy() });
    } catch (error) {
      sent.delete(kind);
      if (codeOf(error) === "PRESENTATION_RUNNING") return false;
      this.#session.handleError(error);
      if (sent === this.#sent) this.#toast.askToReload("Your stream can't be sent. Reload the page");
    }
    return true;
  }
}
