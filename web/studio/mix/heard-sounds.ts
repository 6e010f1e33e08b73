import type { MixedSound, SoundMix } from "../../room/media/sound-mix.ts";

interface Heard {
  sound: MixedSound;
  track: MediaStreamTrack;
  /** An element that plays it, as browsers don't bring a received sound into a mix without one. */
  player: HTMLAudioElement;
}

/** Updates a mix after it has changed who is to be heard. */
export class HeardSounds {
  readonly #mix: SoundMix;
  readonly #heard = new Map<string, Heard>();

  constructor(mix: SoundMix) {
    this.#mix = mix;
  }

  follow(wanted: ReadonlyMap<string, MediaStreamTrack>, volumeOf: (id: string) => number) {
    for (const [id, { track }] of this.#heard) if (wanted.get(id) !== track) this.#remove(id);
    for (const [id, track] of wanted) if (!this.#heard.has(id)) this.#add(id, track, volumeOf(id));
  }

  setVolume(id: string, volume: number) {
    const heard = this.#heard.get(id);
    if (heard) heard.sound.volume = volume;
  }

  /** From 0 to 1. */
  levelOf(id: string) {
    return this.#heard.get(id)?.sound.level ?? 0;
  }

  #add(id: string, track: MediaStreamTrack, volume: number) {
    const player = new Audio();
    player.muted = true;
    player.srcObject = new MediaStream([track]);
    player.play().catch(() => {}); // the track ended at once
    this.#heard.set(id, { sound: this.#mix.add(track, volume), track, player });
  }

  #remove(id: string) {
    const heard = this.#heard.get(id);
    this.#heard.delete(id);
    heard?.sound.remove();
    heard?.player.pause();
    if (heard) heard.player.srcObject = null;
  }
}
