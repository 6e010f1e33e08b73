import { ChangeDetectionStrategy, Component, inject, Service } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";

/**
 * Plays sounds. Browsers refuse that on a page without a press, as after a reload, so they wait here for the first one.
 * So do pictures on a phone that saves power.
 */
@Service()
export class SoundGate {
  readonly #waiting = new Set<HTMLMediaElement>();
  /** Elements that should be playing. */
  readonly #playing = new Set<HTMLMediaElement>();
  readonly #silent = new WeakSet<HTMLMediaElement>();
  /** Those that the user had paused by their own button when the page was last hidden. */
  #paused: readonly HTMLMediaElement[] = [];

  constructor() {
    // Plays them again: a phone pauses them for a call or another app, and doesn't always go on.
    document.addEventListener("visibilitychange", () => {
      const still = [...this.#playing].filter(({ paused }) => paused);
      if (document.hidden) this.#paused = still.filter(({ controls }) => controls);
      else for (const element of still) if (!this.#paused.includes(element)) void this.play(element);
    });
  }

  /** Sets a volume from 0 to 1. Phones ignore `volume`, so a silent element is muted. */
  setVolume(element: HTMLMediaElement, volume: number) {
    element.volume = volume;
    if (volume) this.#silent.delete(element);
    else this.#silent.add(element);
    if (!volume || !this.#waiting.has(element)) element.muted = !volume;
  }

  async play(element: HTMLMediaElement) {
    if (element.srcObject) this.#playing.add(element); // people may pause those with an address themselves
    try {
      await element.play();
    } catch (error) {
      if (error instanceof DOMException && error.name === "NotAllowedError") this.#waiting.add(element);
    }
  }

  /** Plays something that mustn't stand still. Until the first press it plays without sound. */
  async playOn(element: HTMLMediaElement) {
    await this.play(element);
    if (!this.#waiting.has(element)) return;
    element.muted = true;
    await element.play().catch(() => {}); // another film has taken its place
  }

  /** Pauses an element until it is played again, even if the page was hidden. */
  pause(element: HTMLMediaElement) {
    this.forget(element);
    element.pause();
  }

  /** Forgets an element that shouldn't play any more. One that waited muted isn't muted when it plays again. */
  forget(element: HTMLMediaElement) {
    if (this.#waiting.delete(element)) element.muted = this.#silent.has(element);
    this.#playing.delete(element);
  }

  get isClosed() {
    return this.#waiting.size > 0;
  }

  /** Whether pictures wait, and not only sounds. */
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

/** Covers the room while something can't be heard. A press anywhere plays it. */
@Component({
  selector: "sound-button",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  host: { "(document:click)": "press($event)" },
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

  /** A press on a video with its own buttons only plays it: it would also pause or mute it again. */
  press(event: Event) {
    if (this.gate.isClosed && event.target instanceof HTMLVideoElement) event.preventDefault();
    this.gate.open();
  }
}
