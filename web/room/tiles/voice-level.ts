import { DestroyRef, Directive, ElementRef, inject, Input } from "@angular/core";
import { RoomClient } from "../room-client.ts";

/** Shows how loud a participant speaks by a class, "level-0" to "level-9". Voices change too often to draw the page for them. */
@Directive({ selector: "[voiceOf]" })
export class VoiceLevel {
  readonly #room = inject(RoomClient);
  readonly #classes = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.classList;
  #peerId = "";
  #shown = "";

  constructor() {
    const changes = this.#room.voiceChanged.subscribe((peerId) => {
      if (peerId === this.#peerId) this.#show();
    });
    inject(DestroyRef).onDestroy(() => {
      changes.unsubscribe();
    });
  }

  @Input({ required: true }) set voiceOf(peerId: string) {
    this.#peerId = peerId;
    this.#show();
  }

  #show() {
    const level = `level-${String(this.#room.PS_peersAudioVolume[this.#peerId] ?? 0)}`;
    if (level === this.#shown) return;
    if (this.#shown) this.#classes.remove(this.#shown);
    this.#classes.add(level);
    this.#shown = level;
  }
}
