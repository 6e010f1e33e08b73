import {
  afterNextRender,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  Injector,
  input,
  signal,
  untracked,
  viewChild,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatInputModule } from "@angular/material/input";
import { MatTooltip } from "@angular/material/tooltip";
import type { TranscriptLine } from "../../../protocol/bridge.ts";
import { CopyService } from "../../core/copy-service.ts";
import { Named } from "../../core/look/named.ts";
import { WhenSeen } from "../../core/when-seen.ts";
import { groupTranscriptLines, lastLineAtOrBefore, transcriptGroupKey } from "../transcript-formats.ts";
import { rowsOf, type TranscriptLineView } from "./transcript-rows.ts";

/** Milliseconds before a line's time to which a press on it leads, so that its first word is heard. */
const leadIn = 1000;
const rowsAtOnce = 100;
const scrollKeys = ["ArrowUp", "ArrowDown", "PageUp", "PageDown", "Home", "End"];

/** A transcript beside its video: it follows the video, can be searched, and leads to each moment. */
// eslint-disable-next-line no-restricted-syntax -- All state is signals: thousands of lines aren't checked at each event.
@Component({
  selector: "recording-transcript",
  imports: [WhenSeen, MatButton, MatIcon, MatIconButton, MatInputModule, MatTooltip, Named],
  templateUrl: "./transcript-panel.html",
  styleUrl: "./transcript-panel.css",
  host: { class: "panel", role: "complementary", "aria-label": "Transcript" },
})
export class RecordingTranscriptPanel {
  readonly #copying = inject(CopyService);
  readonly #injector = inject(Injector);
  readonly lines = input.required<readonly TranscriptLine[]>();
  readonly loadingTranscript = input(false);
  readonly video = input<HTMLVideoElement>();
  readonly searchBox = viewChild.required<ElementRef<HTMLInputElement>>("searchBox");
  readonly list = viewChild.required<ElementRef<HTMLElement>>("list");

  readonly searchTerm = signal("");
  readonly speakerFilter = signal("");
  readonly groupFilter = signal("");
  /** The current hit, counted from 1. */
  readonly currentMatch = signal(0);
  /** The row that is being spoken. */
  readonly activeIndex = signal(-1);
  /** The row under the pointer or with the focus. */
  readonly pointedIndex = signal(-1);
  /** Whether the spoken row is kept in sight. */
  readonly following = signal(true);
  /** The last line that was pressed. It counts as spoken from then on. */
  #clickedLine: TranscriptLine | null = null;

  readonly speakers = computed(() =>
    [...new Set(this.lines().map(({ speaker }) => speaker))].filter(Boolean).sort((a, b) => a.localeCompare(b)),
  );
  readonly groups = computed(() => {
    const named = groupTranscriptLines(this.lines()).filter(({ key }) => key);
    return named.length > 1 ? named : [];
  });
  readonly viewLines = computed(() => {
    const [speaker, group] = [this.speakerFilter(), this.groupFilter()];
    return this.lines().filter(
      (line) => (!speaker || line.speaker === speaker) && (!group || transcriptGroupKey(line) === group),
    );
  });
  readonly views = computed(() => rowsOf(this.viewLines(), this.searchTerm()));
  readonly rowsAtOnce = rowsAtOnce;
  readonly batches = computed(() => {
    const rows = this.views();
    const count = Math.ceil(rows.length / rowsAtOnce);
    return Array.from({ length: count }, (_, index) => rows.slice(index * rowsAtOnce, (index + 1) * rowsAtOnce));
  });
  /** The indexes of row groups that are drawn. */
  readonly drawn = signal<ReadonlySet<number>>(new Set([0]));
  /** The row of each hit. */
  readonly matchLine = computed(() =>
    this.views().flatMap(({ parts }, index) => parts.flatMap(({ match }) => (match ? index : []))),
  );

  constructor() {
    // Begins again with other rows or another search, but not when the video goes on.
    effect(() => {
      const hits = this.matchLine();
      untracked(() => this.#start(hits.length > 0));
    });
  }

  #start(isFound: boolean) {
    this.currentMatch.set(isFound ? 1 : 0);
    this.#clickedLine = null;
    this.updateActiveLine(true);
    if (isFound) this.revealMatch();
  }

  clearSearch() {
    this.searchTerm.set("");
  }

  stepCurrentMatch(step: -1 | 1) {
    const count = this.matchLine().length;
    if (!count) return;
    this.currentMatch.update((match) => ((match - 1 + step + count) % count) + 1);
    this.revealMatch();
  }

  revealMatch() {
    this.following.set(false);
    this.#scrollToLine(this.matchLine()[this.currentMatch() - 1]);
  }

  updateActiveLine(force = false) {
    const position = (this.video()?.currentTime ?? 0) * 1000;
    const clicked = this.#clickedLine;
    const leadsTo = clicked && position < clicked.t && position >= clicked.t - leadIn - 250;
    if (!leadsTo) this.#clickedLine = null;
    const index = leadsTo ? this.viewLines().indexOf(clicked) : lastLineAtOrBefore(this.viewLines(), position);
    if (index === this.activeIndex() && !force) return;
    this.activeIndex.set(index);
    if (this.following()) this.#scrollToLine(index, force ? "instant" : "smooth");
  }

  /** The index of the row in which something happened, or -1. */
  rowOf({ target }: Event) {
    const row = target instanceof Element ? target.closest("li") : null;
    return Number(row?.dataset["index"] ?? -1);
  }

  seekTo(index: number) {
    const video = this.video();
    const line = this.viewLines()[index];
    if (!video || !line) return;
    this.#clickedLine = line;
    this.activeIndex.set(index);
    video.currentTime = Math.max(0, line.t - leadIn) / 1000;
    this.resumeFollowing();
    video.play().catch(() => {}); // the user still can play it
  }

  async copyLine({ line, clock }: TranscriptLineView, click: Event) {
    click.stopPropagation();
    await this.#copying.copy(`[${clock}] ${line.speaker}: ${line.text}`, "Copied.", 1500);
  }

  pauseFollowing() {
    this.following.set(false);
  }

  resumeFollowing() {
    this.following.set(true);
    this.#scrollToLine(this.activeIndex());
  }

  onListPointerDown({ target, currentTarget }: Event) {
    if (target === currentTarget) this.pauseFollowing(); // a press on its scroll bar
  }

  onListKeydown({ key }: KeyboardEvent) {
    if (scrollKeys.includes(key)) this.pauseFollowing();
  }

  draw(batch: number) {
    this.drawn.update((drawn) => new Set(drawn).add(batch));
  }

  /** Scrolls to a row. One that isn't drawn yet is far away, and shows at once. */
  #scrollToLine(index = -1, wanted: ScrollBehavior = "smooth") {
    if (index < 0) return;
    const batch = Math.floor(index / rowsAtOnce);
    const behavior = this.drawn().has(batch) ? wanted : "instant";
    this.draw(batch);
    const read = () => {
      const row = this.list().nativeElement.querySelector(`[data-index="${String(index)}"]`);
      row?.scrollIntoView({ block: "center", behavior });
    };
    afterNextRender({ read }, { injector: this.#injector });
  }
}
