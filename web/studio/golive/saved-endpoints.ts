import { inject, Service } from "@angular/core";
import { whipPath } from "../../../protocol/stream-viewing.ts";
import { AppState } from "../../core/app-state.ts";
import { desktopBridge } from "../../core/bridge.ts";
import { PageSettingsRemote } from "../../core/rest/page-settings-remote.ts";

export interface RtmpEndpoint {
  url: string;
  key: string;
  /** "auto", or the id of a quality. */
  qualityId: string;
}

interface WhipEndpoint {
  url: string;
  token: string;
}

const keys = {
  whipUrl: "vimo.whip.chosen",
  whipToken: "vimo.whip.token",
  rtmpUrl: "vimo.rtmp.url",
  rtmpKey: "vimo.rtmp.key",
  quality: "vimo.rtmp.quality",
} as const;
type Secret = "whipToken" | "rtmpKey";

const seal = "sealed:";

/** Where the host last streamed to. The desktop app keeps keys encrypted; a browser has them until the page closes. */
@Service()
export class SavedEndpoints {
  readonly #appState = inject(AppState);
  readonly #bridge = desktopBridge();
  #secrets: Record<Secret, string> = { whipToken: "", rtmpKey: "" };
  /** `own`: where the platform itself takes streams. */
  #defaults = { rtmp: "", whip: "", own: "" };
  readonly #pageSettings = inject(PageSettingsRemote);
  /** Whose secrets these are: a guest may sign in. */
  #userId: number | null | undefined;
  #unsealed: Promise<unknown> | undefined;

  /** Loads everything. Call it before reading any of it. */
  async readEndpoints() {
    const userId = this.#appState.CurrentUser?.id ?? null;
    if (userId !== this.#userId) {
      this.#userId = userId;
      this.#secrets = { whipToken: "", rtmpKey: "" };
      this.#unsealed = Promise.all([this.#unseal("whipToken"), this.#unseal("rtmpKey")]);
    }
    await this.#unsealed;
    const { liveStreams } = await this.#pageSettings.getPageSettings();
    const own = new URL(whipPath, new URL(this.#appState.RestUrl, location.href)).href;
    this.#defaults = { rtmp: liveStreams.rtmpUrl, whip: liveStreams.whipUrl ?? own, own };
  }

  loadEndpoint(): WhipEndpoint {
    const url = this.#read("whipUrl") || this.#defaults.whip;
    const { whipToken: token } = this.#secrets;
    if (token || url !== this.#defaults.whip || this.isOwn(url)) return { url, token };
    const fresh = `live-${crypto.randomUUID()}`;
    this.saveEndpoint("", fresh); // the platform's own address, even if that changes
    return { url, token: fresh };
  }

  /** Whether an address is the platform's own, which needs the key that the room gives to people who may go live. */
  isOwn(url: string) {
    return url === this.#defaults.own;
  }

  saveEndpoint(url: string, token: string) {
    this.#write("whipUrl", url);
    this.#keep("whipToken", token);
  }

  loadRtmpEndpoint(): RtmpEndpoint {
    return {
      url: this.#read("rtmpUrl") || this.#defaults.rtmp,
      key: this.#secrets.rtmpKey,
      qualityId: this.#read("quality") || "auto",
    };
  }

  saveRtmpEndpoint(url: string, key: string) {
    this.#write("rtmpUrl", url);
    this.#keep("rtmpKey", key);
  }

  saveQualityChoice(id: string) {
    this.#write("quality", id || "auto");
  }

  /** Where a stream can be watched; null for platforms that don't tell. */
  watchUrlFor(url: string, token: string) {
    const [, origin] = /^(https?:\/\/[^/]+)\/api\/whip\/?$/i.exec(url.trim()) ?? [];
    const name = token.trim();
    return origin && name ? `${origin}/${encodeURIComponent(name)}` : "";
  }

  /** Reads a secret. One from before they were encrypted is read as it is, and then encrypted. */
  async #unseal(name: Secret) {
    const saved = this.#read(name);
    if (!saved || !this.#bridge) return;
    try {
      const isSealed = saved.startsWith(seal);
      this.#secrets[name] = isSealed ? await this.#bridge.unsealSecret(saved.slice(seal.length)) : saved;
      if (!isSealed) this.#keep(name, saved);
    } catch (error) {
      console.warn("A saved stream key can't be read", error);
    }
  }

  #keep(name: Secret, secret: string) {
    const wanted = (this.#secrets[name] = secret.trim());
    if (!wanted) this.#write(name, "");
    else
      this.#bridge?.sealSecret(wanted).then(
        (sealed) => {
          if (this.#secrets[name] === wanted) this.#write(name, seal + sealed);
        },
        (error: unknown) => console.warn("A stream key can't be sealed", error),
      );
  }

  /** Only the user's own, as a key opens somebody's channel. */
  #read(name: keyof typeof keys) {
    try {
      return localStorage.getItem(this.#appState.keyOfOwn(keys[name])) ?? "";
    } catch {
      return "";
    }
  }

  /** Stores a field. With a full storage, only the next start lacks it. */
  #write(name: keyof typeof keys, value: string) {
    try {
      localStorage.setItem(this.#appState.keyOfOwn(keys[name]), value.trim());
    } catch (error) {
      console.warn("Could not save", keys[name], error);
    }
  }
}
