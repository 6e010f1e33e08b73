/*
 * Draws one group of transcript rows while it is near the viewport, and otherwise an empty box of
 * about the same height, so that the page keeps its length. An intersection observer switches
 * isDrawn both ways, and a new wanted number can switch it on ahead of the observer. The marks
 * come from the model's signal while the template is drawn, so a search reaches drawn rows without
 * new inputs.
 */
import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  Input,
  NgZone,
} from "@angular/core";
import { formatInstant } from "../../core/dates/format.ts";
import { clockTime } from "../text/transcript-times.ts";
import { segments, type TranscriptModel, type TranscriptRow } from "./transcript-model.ts";

/** Some lines of a transcript. They are only drawn near what is in sight, as there may be thousands. */
@Component({
  selector: "transcript-rows",
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (!isDrawn) {
      <div [style.height]="height || 3.2 * rows.length + 'em'"></div>
    }
    @for (row of isDrawn ? rows : []; track row.index) {
      <article [class.head]="row.head" [class.mention]="row.mention" [attr.data-row]="row.index">
        @if (row.head) {
          <p class="who">
            <i [style.background]="row.color"></i>
            <b class="cut" [style.color]="row.color">{{ row.speaker }}</b>
            @if (showTimes) {
              <time class="muted num" [dateTime]="clock(row).exact">{{ clock(row).shown }}</time>
            }
          </p>
        }
        <p [title]="showTimes && !row.head ? clock(row).shown : ''">
          @for (part of segments(row, model.found()); track $index) {
            @if (part.hit) {
              <mark [class.current]="part.current">{{ part.text }}</mark>
            } @else {
              <span>{{ part.text }}</span>
            }
          }
        </p>
      </article>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    article {
      padding: 0 var(--vimo-space-4) 0 calc(var(--vimo-space-4) - 3px);
      border-left: 3px solid transparent;
      overflow-wrap: anywhere;
    }
    .head {
      padding-top: var(--vimo-space-3);
    }
    .mention {
      border-color: var(--vimo-warning);
      background: color-mix(in srgb, var(--vimo-warning) 8%, transparent);
    }
    .who {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-2);
      font: var(--mat-sys-title-small);
    }
    i {
      flex: none;
      width: 8px;
      height: 8px;
      border-radius: 50%;
    }
    time {
      margin-left: auto;
      font: var(--mat-sys-label-small);
      white-space: nowrap;
    }
    mark {
      border-radius: 3px;
      background: color-mix(in srgb, var(--vimo-warning) 30%, transparent);
      color: inherit;
    }
    mark.current {
      background: var(--vimo-warning);
      color: var(--mat-sys-background);
    }
  `,
})
export class TranscriptRows {
  /**
   * The template sees only members of the class, so the imported function is passed on here.
   */
  readonly segments = segments;
  /**
   * Keyed by the row object. The model makes a new object when a row's time changes, so an entry
   * can't show an old time, and it goes when its row does.
   */
  readonly #clocks = new WeakMap<TranscriptRow, { shown: string; exact: string }>();
  @Input({ required: true }) rows: TranscriptRow[] = [];
  /** Knows what a search has found in the rows. */
  @Input({ required: true }) model!: TranscriptModel;
  @Input() showTimes = true;
  /** Draws the rows at once whenever this number changes, as one of them is scrolled to. */
  @Input() set wanted(wanted: number) {
    // This only switches drawing on. Angular calls the setter when the bound value changes, so a
    // growing number can bring back rows that the observer has put away since, which a flag that
    // stays true couldn't.
    this.isDrawn ||= wanted > 0;
  }
  isDrawn = false;
  /** The height of the rows when they were last drawn. */
  height = "";

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const changes = inject(ChangeDetectorRef);
    const look: IntersectionObserverCallback = (entries) => {
      // One call may bring several changes, oldest first, and only the last tells the present
      // state.
      const isNear = entries.at(-1)?.isIntersecting ?? false;
      if (isNear === this.isDrawn) return;
      // Measured before the rows go, as the box needs their height afterwards. Until a first
      // measurement the template guesses 3.2em a row, so 20 rows take 64em.
      if (this.isDrawn) this.height = `${String(element.offsetHeight)}px`;
      this.isDrawn = isNear;
      // The callback runs outside Angular's zone and changes no input, so this OnPush component
      // must ask for its own redraw.
      changes.detectChanges();
    };
    // Outside the zone, scrolling past groups doesn't start change detection for the whole app.
    // The margin of 500px draws rows before they come into sight.
    const observer = inject(NgZone).runOutsideAngular(() => new IntersectionObserver(look, { rootMargin: "500px" }));
    observer.observe(element);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  clock(row: TranscriptRow) {
    const clock = this.#clocks.get(row) ?? {
      shown: clockTime(row.time),
      exact: formatInstant(row.time, "HH:mm:ss"),
    };
    this.#clocks.set(row, clock);
    return clock;
  }
}
