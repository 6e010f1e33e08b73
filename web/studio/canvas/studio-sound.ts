import { inject, Service } from "@angular/core";
import { RoomClient } from "../../room/room-client.ts";
import { SoundMix } from "../../room/media/sound-mix.ts";
import { HeardSounds } from "../mix/heard-sounds.ts";
import { clipName } from "./clips.ts";

export interface PeerAudioEntry {
  peerId: string;
  peerName: string;
  /** From 0 to 1. */
  volume: number;
}
/** Someone or something of the programme that may be heard. */
export interface Voice {
  id: string;
  name: string;
  track: MediaStreamTrack | null;
}

const usualVolumes = { me: 1, person: 0.8, webInput: 0.5, clip: 0.8 };

/** The programme's sound: one mix, from the beginning of the studio to its end, whoever comes and goes. */
@Service()
export class StudioSound {
  readonly #room = inject(RoomClient);
  #mix: SoundMix | null = null;
  #sounds: HeardSounds | null = null;
  #voices: readonly Voice[] = [];
  readonly #volumes = new Map<string, number>();
  isAudioMixerOpen = false;

  get peerAudioList(): PeerAudioEntry[] {
    const people = this.#voices.filter(({ id }) => id !== clipName);
    return people.map(({ id, name }) => ({ peerId: id, peerName: name, volume: this.#volumeOf(id) }));
  }
  /** The sound of the clip that plays. */
  get videoClipAudioSource() {
    return this.#voices.some(({ id }) => id === clipName) ? { volume: this.#volumeOf(clipName) } : null;
  }

  initStudioAudio() {
    this.#mix = new SoundMix();
    this.#sounds = new HeardSounds(this.#mix);
    return this.#mix.track;
  }

  followVoices(voices: readonly Voice[]) {
    this.#voices = voices;
    const heard = voices.flatMap(({ id, track }): [string, MediaStreamTrack][] => (track ? [[id, track]] : []));
    this.#sounds?.follow(new Map(heard), (id) => this.#volumeOf(id));
  }

  updatePeerAudioVolume(peerId: string, volume: number) {
    this.#volumes.set(peerId, volume);
    this.#sounds?.setVolume(peerId, volume);
  }
  updateVideoClipAudioVolume(volume: number) {
    this.updatePeerAudioVolume(clipName, volume);
  }

  /** How loud it is just now in the programme, from 0 to 1. */
  levelInProgramme(id: string) {
    return this.#sounds?.levelOf(id) ?? 0;
  }

  openAudioMixer() {
    this.isAudioMixerOpen = true;
  }
  closeAudioMixer() {
    this.isAudioMixerOpen = false;
  }

  clearAudioData() {
    this.followVoices([]);
    this.#mix?.close();
    this.#mix = this.#sounds = null;
    this.#volumes.clear();
  }

  /** People begin as loud as they are in their tile here. */
  #volumeOf(id: string) {
    const chosen = this.#volumes.get(id);
    if (chosen !== undefined) return chosen;
    if (id === clipName) return usualVolumes.clip;
    if (id.startsWith("WIS_")) return usualVolumes.webInput;
    if (id === this.#room.ME_me?.id) return usualVolumes.me;
    return this.#room.PS_webinarPeersVolumeStatus[id] ?? usualVolumes.person;
  }
}
