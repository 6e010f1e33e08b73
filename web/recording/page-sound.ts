import type { MixedSound, SoundMix } from "../room/media/sound-mix.ts";

type Player = HTMLMediaElement & { captureStream: () => MediaStream };

/** Mixes what the page plays, as loud as its user hears it. */
export class PageSound {
  readonly #mix: SoundMix;
  readonly #captureTab: () => Promise<MediaStreamTrack | undefined>;
  readonly #sounds = new Map<Player, MixedSound>();
  readonly #films = new WeakMap<Player, MediaStream>();
  /** The sound of the whole tab, which also has what other sites play in their frames. */
  #tabSound: MediaStreamTrack | undefined;
  #needsTab = false;
  #isClosed = false;

  constructor(mix: SoundMix, captureTab: () => Promise<MediaStreamTrack | undefined>) {
    this.#mix = mix;
    this.#captureTab = captureTab;
  }

  /** Takes in new sounds and drops ended ones. Call it again and again. */
  follow() {
    if (document.querySelector("iframe[src^=http]")) void this.#addTab();
    const players = this.#tabSound?.readyState === "live" ? [] : document.querySelectorAll<Player>("audio, video");
    const heard = new Set([...players].filter(({ paused, muted, volume }) => !paused && !muted && volume > 0));
    for (const [player, sound] of this.#sounds) {
      if (heard.has(player)) continue;
      sound.remove();
      this.#sounds.delete(player);
    }
    for (const player of heard) {
      const sound = this.#sounds.get(player) ?? this.#mix.add();
      this.#sounds.set(player, sound);
      sound.track = this.#playedBy(player)?.getAudioTracks().at(-1) ?? null; // the newest, as it keeps those of former films
      sound.volume = player.volume;
    }
  }

  close() {
    this.#isClosed = true;
    this.#tabSound?.stop();
  }

  #playedBy(player: Player) {
    if (player.srcObject instanceof MediaStream) return player.srcObject;
    try {
      if (!this.#films.has(player)) this.#films.set(player, player.captureStream());
    } catch {
      void this.#addTab(); // another site's film
    }
    const film = this.#films.get(player);
    for (const picture of film?.getVideoTracks() ?? []) picture.stop(); // copying pictures would cost much
    return film;
  }

  /** Adds the tab's sound, once, as the user may have ended it in the browser's own bar. */
  async #addTab() {
    if (this.#needsTab) return;
    this.#needsTab = true;
    const sound = await this.#captureTab();
    if (this.#isClosed) sound?.stop();
    else if (sound) this.#mix.add((this.#tabSound = sound));
  }
}
