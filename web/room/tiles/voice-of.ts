import { booleanAttribute, Directive, ElementRef, inject, Input, type OnDestroy, Service } from "@angular/core";
import { RoomClient } from "../room-client.ts";

/** Tells of a voice only to those who show it. */
@Service()
class Voices {
  readonly #listeners = new Map<string, Set<() => void>>();

  constructor() {
    inject(RoomClient).voiceChanged.subscribe((peerId) => {
      for (const hear of this.#listeners.get(peerId) ?? []) hear();
    });
  }

  /** Listens to a voice. Returns a function that ends it. */
  listen(peerId: string, hear: () => void) {
    const listeners = this.#listeners.get(peerId) ?? new Set();
    this.#listeners.set(peerId, listeners.add(hear));
    return () => {
      listeners.delete(hear);
      if (!listeners.size) this.#listeners.delete(peerId);
    };
  }
}

/** Shows how loud somebody speaks. It doesn't redraw the page, as voices change too often. */
@Directive({ selector: "[voiceOf]" })
export class VoiceOf implements OnDestroy {
  readonly #room = inject(RoomClient);
  readonly #voices = inject(Voices);
  readonly #classes = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.classList;
  #end?: () => void;
  #shown = "";

  /** Whether to use only the classes "speaks" and "silent", which seldom change, in place of "level-0" to "level-9". */
  @Input({ transform: booleanAttribute }) ring = false;

  @Input({ required: true }) set voiceOf(peerId: string) {
    const show = () => this.#show(this.#room.PS_peersAudioVolume[peerId] ?? 0);
    this.#end?.();
    this.#end = this.#voices.listen(peerId, show);
    show();
  }

  ngOnDestroy() {
    this.#end?.();
  }

  #show(level: number) {
    const name = this.ring ? (level ? "speaks" : "silent") : `level-${String(level)}`;
    if (name === this.#shown) return;
    if (this.#shown) this.#classes.replace(this.#shown, name);
    else this.#classes.add(name);
    this.#shown = name;
  }
}
