// Runs beside the page's sound: hands on what the microphone hears, a tenth of a second at a time.
class CcPcmCapture extends AudioWorkletProcessor {
  #block = new Float32Array(Math.round(sampleRate / 10));
  #filled = 0;

  process([[samples] = []]) {
    for (let from = 0; samples && from < samples.length; ) {
      const part = samples.subarray(from, from + this.#block.length - this.#filled);
      this.#block.set(part, this.#filled);
      this.#filled += part.length;
      from += part.length;
      if (this.#filled < this.#block.length) break;
      this.port.postMessage(this.#block, [this.#block.buffer]);
      this.#block = new Float32Array(Math.round(sampleRate / 10));
      this.#filled = 0;
    }
    return true;
  }
}
registerProcessor("CcPcmCapture", CcPcmCapture);
