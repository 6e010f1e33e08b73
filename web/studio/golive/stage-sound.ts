import { type MixedSound, SoundMix } from "../../room/media/sound-mix.ts";
import type { Stage } from "./stage-layout.ts";

/** So loud speaks who speaks, and so long after the last loud moment. */
const voice = 0.02;
const hold = 600;

/** A picture of the stage is so much older than the sound that comes with it, in seconds. */
const pictureTime = 0.08;

interface AudioInput {
  sound: MixedSound;
  track: MediaStreamTrack;
  /** Browsers bring a received sound into a mix only while some element plays it too. */
  player: HTMLAudioElement;
}

/** The voices of the stage and the sound of what is presented, in one track. */
export class StageSound {
  readonly #mix = new SoundMix(pictureTime);
  readonly #inputs = new Map<string, AudioInput>();
  readonly #speakingUntil = new Map<string, number>();
  readonly #volumes: ReadonlyMap<string, number>;
  readonly track = this.#mix.track;

  /** `volumes`: of each source by its id, where it isn't heard as it is. */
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
    const input = this.#inputs.get(id);
    if (input) input.sound.volume = volume;
  }

  /** Brings the mix in line with the stage, and marks who of it speaks. */
  follow({ cameras, sound }: Stage, now: number) {
    const wanted = new Map<string, MediaStreamTrack>();
    for (const source of cameras) if (source.sound) wanted.set(source.id, source.sound);
    if (sound) wanted.set("presentation", sound);
    for (const [id, { track }] of this.#inputs) if (wanted.get(id) !== track) this.#remove(id);
    for (const [id, track] of wanted) if (!this.#inputs.has(id)) this.#add(id, track);
    for (const source of cameras) {
      if ((this.#inputs.get(source.id)?.sound.level ?? 0) > voice) this.#speakingUntil.set(source.id, now + hold);
      source.speaking = (this.#speakingUntil.get(source.id) ?? 0) > now;
    }
  }

  close() {
    for (const id of [...this.#inputs.keys()]) this.#remove(id);
    this.#mix.close();
  }

  #add(id: string, track: MediaStreamTrack) {
    const player = new Audio();
    player.muted = true;
    player.srcObject = new MediaStream([track]);
    player.play().catch(() => {}); // the track ended at once
    this.#inputs.set(id, { sound: this.#mix.add(track, this.#volumes.get(id) ?? 1), track, player });
  }

  #remove(id: string) {
    const input = this.#inputs.get(id);
    this.#inputs.delete(id);
    input?.sound.remove();
    input?.player.pause();
    if (input) input.player.srcObject = null;
  }
}
