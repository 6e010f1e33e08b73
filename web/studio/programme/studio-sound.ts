import { inject, Service } from "@angular/core";
import { RoomClient } from "../../room/room-client.ts";
import { SoundMix } from "../../room/media/sound-mix.ts";
import { HeardSounds } from "../mix/heard-sounds.ts";
import { clipName } from "./clips.ts";

/** How loud a voice is to be, from 0 to 1. Muted, it keeps that for later. */
interface Channel {
  volume: number;
  isMuted: boolean;
}
export interface PeerAudioEntry extends Channel {
  peerId: string;
  peerName: string;
}
/** Someone or something of the programme that may be heard. */
export interface Voice {
  id: string;
  name: string;
  track: MediaStreamTrack | null;
}

const usualVolumes = { me: 1, person: 0.8, webInput: 0.5, clip: 0.8 };

const loudnessOf = ({ volume, isMuted }: Channel) => (isMuted ? 0 : volume);

/** The programme's sound: one mix, from the beginning of the studio to its end, whoever comes and goes. */
@Service()
export class StudioSound {
  readonly #room = inject(RoomClient);
  #mix: SoundMix | null = null;
  #sounds: HeardSounds | null = null;
  #voices: readonly Voice[] = [];
  /** What was chosen in the mixer, by the ids of the voices. */
  soundChannels: Readonly<Record<string, Channel>> = {};
  isAudioMixerOpen = false;

  get peerAudioList(): PeerAudioEntry[] {
    const people = this.#voices.filter(({ id }) => id !== clipName);
    return people.map(({ id, name }) => ({ peerId: id, peerName: name, ...this.#channelOf(id) }));
  }
  /** The sound of the clip that plays. */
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

  /** Pressed again, it is as loud as before. */
  muteVoice(id: string) {
    const { volume, isMuted } = this.#channelOf(id);
    const isSilent = isMuted || volume === 0;
    this.#change(id, { volume: volume || 1, isMuted: !isSilent });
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
    this.soundChannels = {};
  }

  #change(id: string, channel: Channel) {
    this.soundChannels = { ...this.soundChannels, [id]: channel };
    this.#sounds?.setVolume(id, loudnessOf(channel));
  }

  #channelOf(id: string) {
    return this.soundChannels[id] ?? { volume: this.#firstVolumeOf(id), isMuted: false };
  }

  /** People begin as loud as they are here, unless this page is to be spared their voice. */
  #firstVolumeOf(id: string) {
    if (id === clipName) return usualVolumes.clip;
    if (id.startsWith("WIS_")) return usualVolumes.webInput;
    if (id === this.#room.ME_me?.id) return usualVolumes.me;
    return this.#room.PS_webinarPeersVolumeStatus[id] || usualVolumes.person;
  }
}
