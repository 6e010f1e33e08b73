const interval = 200;

/** Measures how loud a track is, five times a second, in decibels. Silence is minus infinity. It ends with its track. */
export class LevelMeter {
  readonly #context = new AudioContext();
  readonly #timer: ReturnType<typeof setInterval>;

  constructor(track: MediaStreamTrack, measured: (decibels: number) => void) {
    const analyser = new AnalyserNode(this.#context, { fftSize: 2048 });
    this.#context.createMediaStreamSource(new MediaStream([track])).connect(analyser);
    const samples = new Float32Array(analyser.fftSize);
    this.#timer = setInterval(() => {
      // A track that the page itself stops tells nobody.
      if (track.readyState === "ended") {
        this.close();
        measured(-Infinity);
        return;
      }
      analyser.getFloatTimeDomainData(samples);
      const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
      measured(10 * Math.log10(power));
    }, interval);
  }

  close() {
    clearInterval(this.#timer);
    if (this.#context.state !== "closed") void this.#context.close();
  }
}
