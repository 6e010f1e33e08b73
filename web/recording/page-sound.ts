import type { MixedSound, SoundMix } from "../room/media/sound-mix.ts";

type Player = HTMLMediaElement & { captureStream: () => MediaStream };

/** What the page plays, as loud as its user hears it, in a mix. */
export class PageSound {
  readonly #mix: SoundMix;
  readonly #captureTab: () => Promise<MediaStreamTrack | undefined>;
  readonly #sounds = new Map<Player, MixedSound>();
  readonly #films = new WeakMap<Player, MediaStream>();
  /** The sound of the whole tab: only it has what other sites play in their frames. */
  #tabSound: MediaStreamTrack | undefined;
  #needsTab = false;
  #isClosed = false;

  constructor(mix: SoundMix, captureTab: () => Promise<MediaStreamTrack | undefined>) {
    this.#mix = mix;
    this.#captureTab = captureTab;
  }

  /** People come and go, films begin and end: call it again and again. */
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
      sound.track = this.#playedBy(player)?.getAudioTracks().at(-1) ?? null; // a player keeps those of its former films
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
      void this.#addTab(); // a film of another site
    }
    const film = this.#films.get(player);
    for (const picture of film?.getVideoTracks() ?? []) picture.stop(); // to copy it costs much
    return film;
  }

  /** Adds the tab's sound once: the user may have ended it by the browser's own bar. */
  async #addTab() {
    if (this.#needsTab) return;
    this.#needsTab = true;
    const sound = await this.#captureTab();
    if (this.#isClosed) sound?.stop();
    else if (sound) this.#mix.add((this.#tabSound = sound));
  }
}
