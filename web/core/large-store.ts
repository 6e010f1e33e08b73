const keptAtHeader = "kept-at";
/** Milliseconds for which things are kept, as nobody asks again for those of a closed window. */
const longestKept = 24 * 60 * 60_000;

/** Keeps what is too large for the window's storage over a reload, as JSON under a key that only this window knows. */
export class LargeStore {
  readonly #name: string;

  constructor(name: string) {
    this.#name = name;
    void this.#forgetOld().catch(() => {});
  }

  async keep(address: string, value: unknown) {
    const answer = new Response(JSON.stringify(value), { headers: { [keptAtHeader]: String(Date.now()) } });
    await (await caches.open(this.#name)).put(address, answer);
  }

  /** Undefined when nothing was kept. */
  async read(address: string): Promise<unknown> {
    const kept = await caches.match(address, { cacheName: this.#name });
    return kept?.json();
  }

  async forget(address: string) {
    await (await caches.open(this.#name)).delete(address);
  }

  async #forgetOld() {
    if (!(await caches.has(this.#name))) return;
    const kept = await caches.open(this.#name);
    for (const address of await kept.keys()) {
      const answer = await kept.match(address);
      const keptAt = Number(answer?.headers.get(keptAtHeader) ?? 0);
      if (Date.now() - keptAt > longestKept) await kept.delete(address);
    }
  }
}
