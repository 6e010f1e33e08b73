import { ChangeDetectionStrategy, Component, inject, Service } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";

/**
 * Browsers refuse sound on a page that nobody has clicked in, as after a reload: it waits here for the first click. So do
 * pictures on a phone that saves power.
 */
@Service()
export class SoundGate {
  readonly #waiting = new Set<HTMLMediaElement>();
  /** Those that are to play. */
  readonly #playing = new Set<HTMLMediaElement>();
  readonly #silent = new WeakSet<HTMLMediaElement>();

  constructor() {
    // A phone pauses them for a call, or for another app, and doesn't always go on by itself.
    document.addEventListener("visibilitychange", () => {
      for (const element of this.#playing) if (!document.hidden && element.paused) void this.play(element);
    });
  }

  /** From 0 to 1. Phones leave `volume` as it is: what isn't to be heard is muted. */
  setVolume(element: HTMLMediaElement, volume: number) {
    element.volume = volume;
    if (volume) this.#silent.delete(element);
    else this.#silent.add(element);
    if (!volume || !this.#waiting.has(element)) element.muted = !volume;
  }

  async play(element: HTMLMediaElement) {
    if (element.srcObject) this.#playing.add(element); // what has an address may be paused by people
    try {
      await element.play();
    } catch (error) {
      if (error instanceof DOMException && error.name === "NotAllowedError") this.#waiting.add(element);
    }
  }

  /** The same for what must not stand still meanwhile: it runs on in silence. */
  async playOn(element: HTMLMediaElement) {
    await this.play(element);
    if (!this.#waiting.has(element)) return;
    element.muted = true;
    await element.play().catch(() => {}); // another film has taken its place
  }

  /** Until it is played again, also when the page was out of sight. */
  pause(element: HTMLMediaElement) {
    this.forget(element);
    element.pause();
  }

  /** It isn't to play any more. */
  forget(element: HTMLMediaElement) {
    this.#waiting.delete(element);
    this.#playing.delete(element);
  }

  get isClosed() {
    return this.#waiting.size > 0;
  }

  /** Not the sound alone waits. */
  get hidesPictures() {
    return [...this.#waiting].some((element) => this.#silent.has(element));
  }

  open() {
    const waiting = [...this.#waiting];
    this.#waiting.clear();
    for (const element of waiting) {
      element.muted = this.#silent.has(element);
      void this.play(element);
    }
  }
}

/** Stands over the room while something can't be heard. Any other click does the same. */
@Component({
  selector: "sound-button",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  host: { "(document:click)": "gate.open()" },
  template: `
    @if (gate.isClosed) {
      <button matButton="filled" class="vimo-large">
        <mat-icon>volume_up</mat-icon>{{ gate.hidesPictures ? "Tap to see and hear" : "Turn on sound" }}
      </button>
    }
  `,
  styles: `
    :host {
      display: contents; /* no place of its own beside the stage */
    }
    button {
      position: absolute;
      z-index: var(--vimo-z-float);
      inset: 0;
      width: max-content;
      margin: auto;
      box-shadow: var(--mat-sys-level3);
    }
  `,
})
export class SoundButton {
  readonly gate = inject(SoundGate);
}
