import { inject, Service } from "@angular/core";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import type { BackgroundEffect } from "../background/background-effect.ts";
import { BackgroundPipeline } from "../background/background-pipeline.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

interface KeptBackground {
  background: { imageId: string; effect: BackgroundEffect<string> } | null;
}

/** What is behind me in my picture. */
@Service()
export class OwnBackground implements Topic<KeptBackground> {
  readonly #session = inject(RoomSession);
  readonly #toast = inject(ToastService);

  selectedImageId = "id0";
  /** 1 for a blur, 2 for a strong one. */
  blurIntensity = 1;
  bIsVBEnable = false;
  vbLoading = false;
  #effect: BackgroundEffect<string> = { blur: 5 };

  /** Whether the background is lost with the page, as the user's own pictures are. */
  get endsWithPage() {
    return this.bIsVBEnable && "picture" in this.#effect && this.#effect.picture.startsWith("data:");
  }

  keep() {
    const isKept = this.bIsVBEnable && !this.endsWithPage;
    return { background: isKept ? { imageId: this.selectedImageId, effect: this.#effect } : null };
  }

  restore({ background }: Partial<KeptBackground>) {
    if (!background) return;
    this.selectedImageId = background.imageId;
    this.#effect = background.effect;
    this.bIsVBEnable = true;
  }

  /** Chooses a background, for the running camera and for later. */
  async chooseEffect(effect: BackgroundEffect<string>, running: BackgroundPipeline | null) {
    const former = this.#effect;
    this.#effect = effect;
    this.bIsVBEnable = true;
    try {
      await running?.setEffect(effect);
    } catch (error) {
      if (this.#effect === effect) this.#effect = former;
      throw error;
    }
  }

  /** A track with the chosen background; null without one, or if it fails while others see my room anyway. */
  async startBehind(raw: MediaStreamTrack, isRoomSeen: boolean) {
    if (!this.bIsVBEnable) return null;
    this.vbLoading = true;
    let background: BackgroundPipeline | null = null;
    try {
      let effect = this.#effect;
      background = await BackgroundPipeline.start(raw, effect);
      while (this.bIsVBEnable && effect !== this.#effect) {
        effect = this.#effect; // another one was chosen meanwhile
        await background.setEffect(effect);
      }
      if (this.bIsVBEnable) return background;
      background.stop(); // none was chosen meanwhile
      return null;
    } catch (error) {
      background?.stop();
      if (raw.readyState === "ended") return null; // turned off meanwhile
      if (!isRoomSeen) throw error;
      this.#session.handleError(error);
      this.#toast.toast("Your background could not be changed. Try another one.", ToastKind.Danger, 5000);
      this.bIsVBEnable = false;
      this.selectedImageId = "id0";
      return null;
    } finally {
      this.vbLoading = false;
    }
  }
}
