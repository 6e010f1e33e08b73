/** Seconds in which a volume changes, as it would crack otherwise. */
const glide = 0.02;
/** How much louder the limiter makes everything, even quiet sounds. */
const louder = 1.14;

/** Starts it where the browser allows that: after a press or a key, or while a microphone is open. */
const begin = (context: AudioContext) => {
  if (context.state !== "closed") context.resume().catch(() => {}); // closed meanwhile
};

/** Several sounds in one track, which goes on even if they end. */
export class SoundMix {
  readonly #context = new AudioContext();
  readonly #master = new GainNode(this.#context, { gain: 1 / louder });
  readonly #gauge = new Gauge(this.#master);
  /** Keeps many voices at once from distorting. */
  readonly #limiter = new DynamicsCompressorNode(this.#context, {
    threshold: -2,
    knee: 0,
    ratio: 20,
    attack: 0.003,
    release: 0.25,
  });
  readonly #closed = new AbortController();
  readonly track: MediaStreamTrack;

  /** `delay`: seconds by which to delay it, for pictures that take time to be made. */
  constructor(delay = 0) {
    const destination = new MediaStreamAudioDestinationNode(this.#context);
    this.#limiter
      .connect(this.#master)
      .connect(new DelayNode(this.#context, { delayTime: delay }))
      .connect(destination);
    this.track = destination.stream.getAudioTracks()[0] as MediaStreamTrack;
    // Without any source the track makes no sound at all, and whoever records it waits for that with the pictures.
    const silence = new ConstantSourceNode(this.#context, { offset: 0 });
    silence.connect(this.#limiter);
    silence.start();
    begin(this.#context);
    for (const press of ["pointerdown", "keydown"])
      addEventListener(press, () => begin(this.#context), { signal: this.#closed.signal });
  }

  add(track: MediaStreamTrack | null = null, volume = 1) {
    return new MixedSound(this.#context, this.#limiter, track, volume);
  }

  /** The volume of the mix: 0 is silence, 1 leaves it as it is. */
  set volume(volume: number) {
    this.#master.gain.setTargetAtTime(volume / louder, this.#context.currentTime, glide);
  }

  /** How loud the whole is just now, from 0 to 1. */
  get level() {
    return this.#gauge.level;
  }

  close() {
    this.#closed.abort();
    this.track.stop();
    if (this.#context.state !== "closed") void this.#context.close();
  }
}

/** A sound in a mix. Its track may change, or be missing for a while. */
export class MixedSound {
  readonly #gain: GainNode;
  readonly #gauge: Gauge;
  #source: MediaStreamAudioSourceNode | null = null;
  #track: MediaStreamTrack | null = null;
  #volume: number;

  constructor(context: AudioContext, mix: AudioNode, track: MediaStreamTrack | null, volume: number) {
    this.#volume = volume;
    this.#gain = new GainNode(context, { gain: volume });
    this.#gain.connect(mix);
    this.#gauge = new Gauge(this.#gain);
    this.track = track;
  }

  set track(track: MediaStreamTrack | null) {
    if (track === this.#track) return;
    this.#source?.disconnect();
    this.#track = track;
    this.#source = track && new MediaStreamAudioSourceNode(this.#context, { mediaStream: new MediaStream([track]) });
    this.#source?.connect(this.#gain);
    if (track) begin(this.#context);
  }

  /** 0 is silence, 1 leaves the sound as it is. */
  set volume(volume: number) {
    if (volume === this.#volume) return;
    this.#volume = volume;
    this.#gain.gain.setTargetAtTime(volume, this.#context.currentTime, glide);
  }

  /** How loud it is just now at its volume, from 0 to 1. */
  get level() {
    return this.#gauge.level;
  }

  remove() {
    this.track = null;
    this.#gain.disconnect();
  }

  get #context() {
    return this.#gain.context as AudioContext;
  }
}

/** Measures a node's loudness, from the first time that somebody asks. */
export class Gauge {
  readonly #node: AudioNode;
  #analyser: AnalyserNode | undefined;
  #samples = new Float32Array(2048);

  constructor(node: AudioNode) {
    this.#node = node;
  }

  /** The loudness of the last 40 milliseconds: 0 is silence, 1 the loudest. */
  get level() {
    if (!this.#analyser) {
      this.#analyser = new AnalyserNode(this.#node.context, { fftSize: this.#samples.length });
      this.#node.connect(this.#analyser);
    }
    this.#analyser.getFloatTimeDomainData(this.#samples);
    return Math.sqrt(this.#samples.reduce((sum, sample) => sum + sample * sample, 0) / this.#samples.length);
  }
}
