/** Runs one task at a time, in the order in which they come. */
export class SerialQueue {
  #stopper = new AbortController();
  #last: Promise<unknown> = Promise.resolve();

  push<T>(task: () => Promise<T>) {
    const { signal } = this.#stopper;
    const result = this.#last.then(() => {
      signal.throwIfAborted();
      return task();
    });
    this.#last = result.catch(() => undefined);
    return result;
  }

  /** Rejects all waiting tasks. Later ones run as before. */
  stop() {
    this.#stopper.abort(new Error("The queue was cleared"));
    this.#stopper = new AbortController();
  }
}
