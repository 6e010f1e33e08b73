/*
 * Prints the scores that the room client holds for my audio, camera and shared screen. Each line
 * appears only once its scores exist, and the latter two also need the parent's flag.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import type { ProducerScore } from "../client/producers.ts";
import { RoomClient } from "../room-client.ts";

/** How well the room receives what I send, by encoding. For diagnosis. */
@Component({
  selector: "own-scores",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (roomClient.ME_AudioScore; as audio) {
      <p>AUDIO - {{ audio[0]?.score }}</p>
    }
    @if (hasCamera && roomClient.ME_VideoScore) {
      <p>VIDEO - {{ scores(roomClient.ME_VideoScore) }}</p>
    }
    @if (hasShare && roomClient.ME_ShareScreenScore) {
      <p>ShareScreen - {{ scores(roomClient.ME_ShareScreenScore) }}</p>
    }
  `,
  styles: `
    :host {
      position: absolute;
      top: 0;
      left: 0;
      z-index: var(--vimo-z-tile-badge);
      padding: 4px 8px;
      background: var(--vimo-tile-chip);
      color: var(--vimo-on-tile-chip);
      font: var(--mat-sys-label-small);
    }
  `,
})
export class OwnScores {
  readonly roomClient = inject(RoomClient);
  @Input() hasCamera = false;
  @Input() hasShare = false;

  /**
   * Keeps three places, so that the position tells the encoding: scores 10 and 8 without a third
   * give "10, 8, ". A score of 0 is printed, as `??` replaces only null and undefined.
   */
  scores = (encodings: ProducerScore) => [0, 1, 2].map((index) => encodings[index]?.score ?? "").join(", ");
}
