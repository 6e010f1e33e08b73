import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { RoomClient } from "../room/room-client.ts";
import { GameStreamPlayback } from "./game-stream-playback.ts";

/** All games that are streamed to the room, mine first: side by side, or one at a time on a phone. */
@Component({
  selector: "streamers-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [GameStreamPlayback],
  host: { "[style.--columns]": "columns" },
  template: `
    @if (room.Game_isMeStreaming) {
      <game-stream-playback [isMe]="true" [streamKey]="room.myStreamName" [isMeStreaming]="true" />
    }
    @for (streamer of room.Game_streamersInfo; track streamer[0]) {
      <game-stream-playback
        [peerId]="streamer[0]"
        [streamKey]="streamer[1]"
        [isMeStreaming]="room.Game_isMeStreaming"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(var(--columns), minmax(0, 1fr));
      grid-auto-rows: minmax(0, 1fr);
      gap: var(--vimo-space-2);
      min-width: 0;
      min-height: 0;
    }
    :host([hidden]) {
      display: none;
    }
    @media (max-width: 819px) {
      :host {
        grid: minmax(0, 1fr) / auto-flow 100%;
        overflow: auto hidden;
        scroll-snap-type: x mandatory;
        scrollbar-width: none;
      }
      /* The next game looks in. */
      :host:has(> :nth-child(2)) {
        grid-auto-columns: 92%;
      }
      game-stream-playback {
        scroll-snap-align: center;
      }
    }
  `,
})
export class GameStreamersListComponent {
  readonly room = inject(RoomClient);
  /**
   * Reaches the styles as --columns: with 2, five games take rows of 2, 2 and 1. The narrow strip
   * ignores it.
   */
  @Input() columns = 1;
}
