import { inject, Service } from "@angular/core";
import { RoomClient } from "../../room/room-client.ts";
import { SoundMix } from "../../room/media/sound-mix.ts";
import { HeardSounds } from "../mix/heard-sounds.ts";
import { clipName } from "./clips.ts";
import { isWebInput } from "./web-inputs.ts";

/** The volume of a voice, from 0 to 1. It is kept while the voice is muted. */
interface Channel {
  volume: number;
  isMuted: boolean;
}
export interface PeerAudioEntry extends Channel {
  peerId: string;
  peerName: string;
}
/** Somebody or something that may be heard in the programme. */
export interface Voice {
  id: string;
  name: string;
  track: MediaStreamTrack | null;
}

const usualVolumes = { me: 1, person: 0.8, webInput: 0.5, clip: 0.8 };

const loudnessOf = ({ volume, isMuted }: Channel) => (isMuted ? 0 : volume);

/** The programme's sound: one mix from the studio's start to its end, whoever comes and goes. */
@Service()
export class StudioSound {
  readonly #room = inject(RoomClient);
  #mix: SoundMix | null = null;
  #sounds: HeardSounds | null = null;
  #voices: readonly Voice[] = [];
  /** Volumes that were chosen in the mixer, by the voices' ids. */
  soundChannels: Readonly<Record<string, Channel>> = {};
  isAudioMixerOpen = false;

  get peerAudioList(): PeerAudioEntry[] {
    const people = this.#voices.filter(({ id }) => id !== clipName);
    return people.map(({ id, name }) => ({ peerId: id, peerName: name, ...this.#channelOf(id) }));
  }
  /** The sound of the playing clip. */
  get videoClipAudioSource() {
    return this.#voices.some(({ id }) => id === clipName) ? this.#channelOf(clipName) : null;
  }

  initStudioAudio() {
    this.#mix = new SoundMix();
    this.#sounds = new HeardSounds(this.#mix);
    return this.#mix.track;
  }

  followVoices(voices: readonly Voice[]) {
    this.#voices = voices;
    const heard = voices.flatMap(({ id, track }): [string, MediaStreamTrack][] => (track ? [[id, track]] : []));
    this.#sounds?.follow(new Map(heard), (id) => loudnessOf(this.#channelOf(id)));
  }

  updatePeerAudioVolume(peerId: string, volume: number) {
    this.#change(peerId, { volume, isMuted: false });
  }
  updateVideoClipAudioVolume(volume: number) {
    this.updatePeerAudioVolume(clipName, volume);
  }

  /** Mutes a voice, or brings it back as loud as before. */
  muteVoice(id: string) {
    const { volume, isMuted } = this.#channelOf(id);
    const isSilent = isMuted || volume === 0;
    this.#change(id, { volume: volume || 1, isMuted: !isSilent });
  }

  /** How loud a voice is now in the programme, from 0 to 1. */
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
    this.soundChannels = {};
  }

  #change(id: string, channel: Channel) {
    this.soundChannels = { ...this.soundChannels, [id]: channel };
    this.#sounds?.setVolume(id, loudnessOf(channel));
  }

  #channelOf(id: string) {
    return this.soundChannels[id] ?? { volume: this.#firstVolumeOf(id), isMuted: false };
  }

  /** The first volume of a voice. People are as loud as on this page, unless that has muted them only for itself. */
  #firstVolumeOf(id: string) {
    if (id === clipName) return usualVolumes.clip;
    if (isWebInput(id)) return usualVolumes.webInput;
    if (id === this.#room.ME_me?.id) return usualVolumes.me;
    return this.#room.PS_webinarPeersVolumeStatus[id] || usualVolumes.person;
  }
}
