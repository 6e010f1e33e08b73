import { booleanAttribute, Directive, ElementRef, inject, Input, type OnDestroy, Service } from "@angular/core";
import { RoomClient } from "../room-client.ts";

/** Hands a voice to those who show it, and to nobody else of a crowd. */
@Service()
class Voices {
  readonly #listeners = new Map<string, Set<() => void>>();

  constructor() {
    inject(RoomClient).voiceChanged.subscribe((peerId) => {
      for (const hear of this.#listeners.get(peerId) ?? []) hear();
    });
  }

  /** Returns what ends it. */
  listen(peerId: string, hear: () => void) {
    const listeners = this.#listeners.get(peerId) ?? new Set();
    this.#listeners.set(peerId, listeners.add(hear));
    return () => {
      listeners.delete(hear);
      if (!listeners.size) this.#listeners.delete(peerId);
    };
  }
}

/** Shows how loud a participant speaks. Voices change too often to draw the page for them. */
@Directive({ selector: "[voiceOf]" })
export class VoiceLevel implements OnDestroy {
  readonly #room = inject(RoomClient);
  readonly #voices = inject(Voices);
  readonly #classes = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.classList;
  #end?: () => void;
  #shown = "";

  /** By the class "speaks" or "silent", which seldom changes: otherwise by "level-0" to "level-9". */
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
