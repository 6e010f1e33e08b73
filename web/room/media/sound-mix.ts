/** A change of volume takes a moment, or it would crack. */
const glide = 0.02;

/** Several sounds in one track, which goes on whatever becomes of them. `LevelMeter` measures it like any other. */
export class SoundMix {
  readonly #context = new AudioContext();
  /** Many voices at once must not distort. */
  readonly #limiter = new DynamicsCompressorNode(this.#context, {
    threshold: -2,
    knee: 0,
    ratio: 20,
    attack: 0.003,
    release: 0.25,
  });
  readonly track: MediaStreamTrack;

  constructor() {
    const destination = new MediaStreamAudioDestinationNode(this.#context);
    this.#limiter.connect(destination);
    this.track = destination.stream.getAudioTracks()[0] as MediaStreamTrack;
    this.#context.resume().catch(() => {}); // closed meanwhile
  }

  add(track: MediaStreamTrack | null = null, volume = 1) {
    return new MixedSound(this.#context, this.#limiter, track, volume);
  }

  close() {
    this.track.stop();
    if (this.#context.state !== "closed") void this.#context.close();
  }
}

/** One sound of a mix. Its track may change while it is heard, or be missing for a while. */
export class MixedSound {
  readonly #gain: GainNode;
  #source: MediaStreamAudioSourceNode | null = null;
  #track: MediaStreamTrack | null = null;
  #volume: number;

  constructor(context: AudioContext, mix: AudioNode, track: MediaStreamTrack | null, volume: number) {
    this.#volume = volume;
    this.#gain = new GainNode(context, { gain: volume });
    this.#gain.connect(mix);
    this.track = track;
  }

  set track(track: MediaStreamTrack | null) {
    if (track === this.#track) return;
    this.#source?.disconnect();
    this.#track = track;
    this.#source = track && new MediaStreamAudioSourceNode(this.#context, { mediaStream: new MediaStream([track]) });
    this.#source?.connect(this.#gain);
  }

  /** 0 is silence, 1 leaves the sound as it is. */
  set volume(volume: number) {
    if (volume === this.#volume) return;
    this.#volume = volume;
    this.#gain.gain.setTargetAtTime(volume, this.#context.currentTime, glide);
  }

  remove() {
    this.track = null;
    this.#gain.disconnect();
  }

  get #context() {
    return this.#gain.context as AudioContext;
  }
}
