import { inject, Service } from "@angular/core";
import { AppState } from "../../core/app-state.ts";
import { EventMediaService } from "../../core/rest/event-media-service.ts";
import { ProfileRemote } from "./profile-remote.ts";

/** The signed-in user's picture, shared by everything that shows it. */
@Service()
export class ProfilePicture {
  readonly #appState = inject(AppState);
  readonly #eventMediaSer = inject(EventMediaService);
  readonly #remote = inject(ProfileRemote);
  #owner: number | undefined;
  /** A data URL; empty when there is none. */
  image = "";

  /** Loads the picture. If that fails, the last known one stays. */
  async load() {
    const owner = this.#appState.CurrentUser?.id;
    if (owner !== this.#owner) this.image = "";
    this.#owner = owner;
    const stored = await this.#remote.getProfile().catch(() => null);
    const image = stored?.type.startsWith("image/") ? await this.#eventMediaSer.createImageFromBlob(stored) : "";
    if (stored && owner === this.#owner) this.image = image;
  }

  /** Takes a PNG in Base64. */
  async save(png: string) {
    await this.#remote.saveProfile(png);
    this.image = dataUrlOf(png);
  }

  async remove() {
    await this.#remote.removeProfilePicture();
    this.image = "";
  }
}

export const dataUrlOf = (png: string) => `data:image/png;base64,${png}`;
