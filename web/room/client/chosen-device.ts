import * as v from "valibot";

const choice = v.object({ id: v.string(), name: v.string() });

/** The device that was last chosen in this browser. It is used whenever it is there. */
export class ChosenDevice {
  readonly #key: string;
  #chosen: v.InferOutput<typeof choice> | null;

  constructor(kind: "microphone" | "speaker" | "camera") {
    this.#key = `vimo-${kind}`;
    try {
      this.#chosen = v.parse(choice, JSON.parse(localStorage.getItem(this.#key) ?? ""));
    } catch {
      this.#chosen = null;
    }
  }

  get id() {
    return this.#chosen?.id ?? null;
  }

  choose({ deviceId: id, label: name }: MediaDeviceInfo) {
    this.#chosen = { id, name };
    try {
      localStorage.setItem(this.#key, JSON.stringify(this.#chosen));
    } catch {
      // storage is full or forbidden: the choice holds until the page is closed
    }
  }

  /** The chosen device among the known ones, by its name if the browser has given it another id. */
  in(known: ReadonlyMap<string, MediaDeviceInfo>) {
    const { id = "", name } = this.#chosen ?? {};
    if (known.has(id)) return id;
    return [...known.values()].find(({ label }) => label && label === name)?.deviceId ?? null;
  }
}
