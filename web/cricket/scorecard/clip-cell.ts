import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { clipTitle, type PlayerClip, type PlayerHighlight } from "../../../protocol/match-clips.ts";
import { Named } from "../../core/look/named.ts";
import { CricketEventService } from "../cricket-event-service.ts";

/** What is counted, and the clips behind it. */
const counted = {
  fours: { mark: "4", one: "singleFour", all: "playerFour", playAll: "Play All 4's" },
  sixes: { mark: "6", one: "singleSix", all: "playerSix", playAll: "Play All 6's" },
  wickets: { mark: "W", one: "singleWicket", all: "bowlerWicket", playAll: "Play All Wicket's" },
} satisfies Record<string, { mark: string; one: PlayerHighlight; all: PlayerHighlight; playAll: string }>;

/** Beside each other. The rest stands in the cell's menu. */
const mostMarks = 3;

/** A player's fours, sixes or wickets: each opens its clip. */
@Component({
  selector: "clip-cell",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton, MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger, Named],
  template: `
    @if (!count) {
      -
    } @else {
      @if (!isNarrow) {
        @for (clip of clips.slice(0, mostMarks); track clip.number) {
          <button
            class="mark"
            [attr.aria-label]="title(clip)"
            [attr.aria-pressed]="cricket.isPlaying(clip)"
            [disabled]="!mayChoose"
            (click)="chosen.emit(clip)"
          >
            {{ kind.mark }}
          </button>
        }
      }
      @if (isNarrow || count > mostMarks) {
        <button
          matButton
          class="vimo-small more"
          [attr.aria-label]="title(all)"
          [matMenuTriggerFor]="menu"
          [disabled]="!mayChoose"
        >
          {{ isNarrow ? count : "+" + (count - mostMarks) }}
        </button>
        <mat-menu #menu>
          <ng-template matMenuContent>
            @for (clip of clips; track clip.number) {
              <button mat-menu-item [class.playing]="cricket.isPlaying(clip)" (click)="chosen.emit(clip)">
                <mat-icon>{{ cricket.isPlaying(clip) ? "equalizer" : "play_arrow" }}</mat-icon>{{ title(clip) }}
              </button>
            }
            <button mat-menu-item [class.playing]="cricket.isPlaying(all)" (click)="chosen.emit(all)">
              <mat-icon>playlist_play</mat-icon>{{ kind.playAll }}
            </button>
          </ng-template>
        </mat-menu>
      } @else if (count > 1) {
        <button
          matIconButton
          class="vimo-small"
          [named]="title(all)"
          [attr.aria-pressed]="cricket.isPlaying(all)"
          [disabled]="!mayChoose"
          (click)="chosen.emit(all)"
        >
          <mat-icon>playlist_play</mat-icon>
        </button>
      }
    }
  `,
  styleUrl: "./clip-cell.css",
  host: { "[class.narrow]": "isNarrow" },
})
export class ClipCell {
  readonly cricket = inject(CricketEventService);
  readonly mostMarks = mostMarks;
  @Input({ required: true }) player = "";
  @Input({ required: true }) count = 0;
  @Input({ required: true }) of: keyof typeof counted = "fours";
  @Input({ required: true }) mayChoose = false;
  /** There is room for the count alone. */
  @Input({ required: true }) isNarrow = false;
  @Output() readonly chosen = new EventEmitter<PlayerClip>();
  readonly title = clipTitle;

  get kind() {
    return counted[this.of];
  }

  get clips(): PlayerClip[] {
    return Array.from({ length: this.count }, (_, number) => ({ kind: this.kind.one, player: this.player, number }));
  }

  get all(): PlayerClip {
    return { kind: this.kind.all, player: this.player, number: this.count };
  }
}
