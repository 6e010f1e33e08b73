import { SoundMix } from "../../room/media/sound-mix.ts";
import { HeardSounds } from "../mix/heard-sounds.ts";
import type { Stage } from "./stage-layout.ts";

/** The loudness from which somebody counts as speaking, and how long they do after that. */
const voice = 0.02;
const hold = 600;

/** The voices of the stage and the presentation's sound, in one track. */
export class StageSound {
  readonly #mix = new SoundMix();
  readonly #sounds = new HeardSounds(this.#mix);
  readonly #speakingUntil = new Map<string, number>();
  readonly #volumes: ReadonlyMap<string, number>;
  readonly track = this.#mix.track;

  /** `volumes`: those of sources by their ids, where they were changed. */
  constructor(volumes: ReadonlyMap<string, number>, masterVolume: number) {
    this.#volumes = volumes;
    this.#mix.volume = masterVolume;
  }

  set volume(volume: number) {
    this.#mix.volume = volume;
  }

  get level() {
    return this.#mix.level;
  }

  setSourceVolume(id: string, volume: number) {
    this.#sounds.setVolume(id, volume);
  }

  /** Updates the mix after the stage has changed, and marks who is speaking. */
  follow({ cameras, sound }: Stage, now: number) {
    const wanted = new Map<string, MediaStreamTrack>();
    for (const source of cameras) if (source.sound) wanted.set(source.id, source.sound);
    if (sound) wanted.set("presentation", sound);
    this.#sounds.follow(wanted, (id) => this.#volumes.get(id) ?? 1);
    for (const source of cameras) {
      if (this.#sounds.levelOf(source.id) > voice) this.#speakingUntil.set(source.id, now + hold);
      source.speaking = (this.#speakingUntil.get(source.id) ?? 0) > now;
    }
  }

  close() {
    this.#sounds.follow(new Map(), () => 0);
    this.#mix.close();
  }
}
