/*
 * Shows how often a player did one countable thing as buttons, and emits the clip that a press
 * asks for; it plays nothing itself. When inputs change, ngOnChanges builds the titled clips, the
 * few that get a mark and the one that stands for the whole set, and the template draws from
 * these. Whether a clip plays is asked of CricketEventService at every check, since that can
 * change while the inputs stay the same. On a narrow screen, or with more clips than marks, a menu
 * lists every clip.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, type OnChanges, Output } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { clipTitle, type PlayerClip, type PlayerHighlight } from "../../../protocol/match-clips.ts";
import { Named } from "../../core/look/named.ts";
import { CricketEventService } from "../cricket-event-service.ts";

/** What is counted, and which clips belong to it. */
const counted = {
  fours: { mark: "4", one: "singleFour", all: "playerFour", playAll: "Play All 4's" },
  sixes: { mark: "6", one: "singleSix", all: "playerSix", playAll: "Play All 6's" },
  wickets: { mark: "W", one: "singleWicket", all: "bowlerWicket", playAll: "Play All Wicket's" },
} satisfies Record<string, { mark: string; one: PlayerHighlight; all: PlayerHighlight; playAll: string }>;

/** How many marks a cell shows. All others are in its menu. */
const mostMarks = 3;

/** A player's fours, sixes or wickets. Each opens its clip. */
@Component({
  selector: "clip-cell",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton, MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger, Named],
  template: `
    @if (!count) {
      -
    } @else {
      @if (!isNarrow) {
        @for (clip of marked; track clip.number) {
          <button
            class="mark"
            [attr.aria-label]="clip.title"
            [attr.aria-pressed]="cricket.isPlaying(clip)"
            [disabled]="!mayChoose"
            (click)="chosen.emit(clip)"
          >
            {{ mark }}
          </button>
        }
      }
      @if (isNarrow || count > mostMarks) {
        <button
          matButton
          class="vimo-small more"
          [class.playing]="isPlayingBehind"
          [attr.aria-label]="all.title"
          [matMenuTriggerFor]="menu"
        >
          {{ isNarrow ? count : "+" + (count - mostMarks) }}
        </button>
        <mat-menu #menu>
          <ng-template matMenuContent>
            @for (clip of clips; track clip.number) {
              <button
                mat-menu-item
                [class.playing]="cricket.isPlaying(clip)"
                [disabled]="!mayChoose"
                (click)="chosen.emit(clip)"
              >
                <mat-icon>{{ cricket.isPlaying(clip) ? "equalizer" : "play_arrow" }}</mat-icon>{{ clip.title }}
              </button>
            }
            <button
              mat-menu-item
              [class.playing]="cricket.isPlaying(all)"
              [disabled]="!mayChoose"
              (click)="chosen.emit(all)"
            >
              <mat-icon>playlist_play</mat-icon>{{ playAll }}
            </button>
          </ng-template>
        </mat-menu>
      } @else if (count > 1) {
        <button
          matIconButton
          class="vimo-small"
          [named]="all.title"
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
export class ClipCell implements OnChanges {
  readonly cricket = inject(CricketEventService);
  /**
   * Templates reach only members of the class, so the constant is repeated here.
   */
  readonly mostMarks = mostMarks;
  @Input({ required: true }) player = "";
  /**
   * At 0 the cell is a dash and both lists are empty, though `all` is still built.
   */
  @Input({ required: true }) count = 0;
  @Input({ required: true }) of: keyof typeof counted = "fours";
  /**
   * When false, the buttons that choose a clip are disabled, but the menu still opens.
   */
  @Input({ required: true }) mayChoose = false;
  /** Whether there is only room for the number. */
  @Input({ required: true }) isNarrow = false;
  @Output() readonly chosen = new EventEmitter<PlayerClip>();
  mark = "";
  playAll = "";
  clips: TitledClip[] = [];
  marked: TitledClip[] = [];
  /**
   * Has no initial value because ngOnChanges sets it before the template first renders.
   */
  all!: TitledClip;

  /** Whether a clip plays that is only in the menu. */
  get isPlayingBehind() {
    // On a phone no mark is drawn, so every clip counts as behind the menu. Elsewhere, of five
    // clips only those numbered 3 and 4 do.
    const behind = this.isNarrow ? this.clips : this.clips.slice(mostMarks);
    // The whole set is included because its entry, too, is found only in the menu.
    return [...behind, this.all].some((clip) => this.cricket.isPlaying(clip));
  }

  /** Worked out once: a card has dozens of cells, and the room is redrawn many times a second while people speak. */
  ngOnChanges() {
    const { player, count } = this;
    // For "sixes" this gives the mark "6", the kind singleSix for each clip and playerSix for the
    // whole set.
    const { mark, playAll, one, all } = counted[this.of];
    Object.assign(this, { mark, playAll });
    // Numbers start at 0, so a count of 3 gives clips 0, 1 and 2. The template tracks by this
    // number, which keeps the buttons in place although each change makes new objects.
    this.clips = Array.from({ length: count }, (_, number) => titled({ kind: one, player, number }));
    this.marked = this.clips.slice(0, mostMarks);
    // Here the number is the count and no position: for five sixes it is 5, while the single clips
    // end at 4.
    this.all = titled({ kind: all, player, number: count });
  }
}

/**
 * Carries its title along, so that a redraw needs no call to clipTitle.
 */
type TitledClip = PlayerClip & { title: string };
const titled = (clip: PlayerClip): TitledClip => ({ ...clip, title: clipTitle(clip) });
