/** Runs tasks in several queues that take turns. Each queue does one task at a time. */
export class WorkQueues {
  readonly #queues: Promise<unknown>[];
  #turn = 0;

  constructor(count: number) {
    this.#queues = Array.from({ length: count }, () => Promise.resolve());
  }

  add<T>(task: () => Promise<T>): Promise<T> {
    const queue = this.#turn++ % this.#queues.length;
    const done = Promise.resolve(this.#queues[queue]).then(task);
    this.#queues[queue] = done.catch(() => {});
    return done;
  }
}
