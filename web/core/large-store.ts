const keptAtHeader = "kept-at";
/** Of a window that was closed nobody asks for it again. */
const longestKept = 24 * 60 * 60_000;

/** Keeps over a reload what is too large for the window's storage, as JSON under an address that only this window knows. */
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

  /** Nothing where nothing was kept. */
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
