import { inject, Service } from "@angular/core";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { Devices } from "./devices.ts";
import { Producers } from "./producers.ts";
import { ScreenCapture } from "./screen-capture.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

class ScreenShareFields {
  /** My shared screen. */
  ME_secondVideoTrack: MediaStreamTrack | null = null;
  ME_shareState = false;
  shareInProgress = false;
}

@Service()
export class ScreenShare extends ScreenShareFields implements Topic {
  readonly #session = inject(RoomSession);
  readonly #devices = inject(Devices);
  readonly #producers = inject(Producers);
  readonly #capture = inject(ScreenCapture);
  readonly #toast = inject(ToastService);
  /** What I share, from the moment on in which sending begins. */
  #shared: MediaStreamTrack | null = null;
  /** A copy of what I shared when the connection was lost. */
  #kept: MediaStreamTrack | undefined;

  constructor() {
    super();
    this.#session.woke.subscribe(() => this.keepShare()); // clears what was kept
  }

  /** Whether only my group sees it. */
  get ME_privateScreenShare() {
    return this.#session.ME_me?.isProducingPrivateShareScreen ?? false;
  }

  clear() {
    this.#shared?.stop();
    this.#shared = null;
    Object.assign(this, new ScreenShareFields());
  }

  /** Asks for a screen or window, and shares it. Never rejects, but tells the user of a problem. */
  async enableShare() {
    if (this.#producers._shareProducer || this.shareInProgress || !this.#producers.canSend("video")) return;
    this.shareInProgress = true;
    try {
      const stream = await this.#capture.choose({ withSound: false });
      const [track] = stream?.getVideoTracks() ?? [];
      if (track) await this.#share(track);
    } catch (error) {
      this.#devices.tellProblem(error, "screen");
    } finally {
      this.shareInProgress = false;
    }
  }

  /** Keeps a shared screen over a lost connection, so that the user isn't asked for it again. */
  keepShare() {
    this.dropKept();
    this.#kept = this.#shared?.clone();
  }

  /** Keeps a shared screen from coming back. Returns whether it would have. */
  dropKept() {
    const wouldResume = this.#kept?.readyState === "live";
    this.#kept?.stop();
    this.#kept = undefined;
    return wouldResume;
  }

  async resumeShare() {
    const track = this.#kept;
    this.#kept = undefined;
    if (track?.readyState === "live")
      await this.#share(track).catch((error: unknown) => this.#devices.tellProblem(error, "screen"));
  }

  async #share(track: MediaStreamTrack) {
    this.#shared = track;
    const producer = await this.#producers.send(track, ProducerKind.ShareScreen);
    if (this.#shared !== track) return this.#producers.endSending(producer); // it was ended while it began
    this.#producers._shareProducer = producer;
    producer.on("trackended", () => void this.disableShare()); // also by the browser's own "Stop sharing"
    this.ME_secondVideoTrack = track;
    this.ME_shareState = true;
  }

  async disableShare() {
    const producer = this.#producers._shareProducer;
    this.#shared = null;
    if (!producer) return;
    this.#producers._shareProducer = null;
    this.ME_secondVideoTrack = null;
    this.ME_shareState = false;
    try {
      await this.#producers.stopSending(producer);
    } catch (error) {
      this.#toast.toast(`Error closing server-side share Producer: ${String(error)}`, ToastKind.Danger);
    }
  }
}
