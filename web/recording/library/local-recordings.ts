/*
 * Shows the local recordings as cards that can be searched, sorted, played and renamed. The
 * service holds the recordings and the one that plays; search text, sort option and number of
 * drawn cards are signals here, from which the groups are computed in steps. Loading starts on
 * init, and the service is told when the component goes away. Renaming uses plain fields instead
 * and depends on the order of the events in a press.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  type ElementRef,
  inject,
  Injector,
  type OnDestroy,
  type OnInit,
  signal,
  viewChild,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatInputModule } from "@angular/material/input";
import { MatDivider } from "@angular/material/divider";
import { MatMenuModule } from "@angular/material/menu";
import { MatSelectModule } from "@angular/material/select";
import { MatTooltip } from "@angular/material/tooltip";
import type { PublicRecording } from "../../../protocol/bridge.ts";
import { Named } from "../../core/look/named.ts";
import { WhenSeen } from "../../core/when-seen.ts";
import { type PlayedRecording, RecordingPlayer } from "../player/recording-player.ts";
import { RecordingsService } from "../recordings-service.ts";
import { findRecordings, groupRecordings, type SortOption, sortOptions, summaryOf } from "./library-view.ts";

const longestName = 120;
const cardsAtOnce = 60;

/** The recordings on this computer as cards, or the one that is played. */
@Component({
  selector: "local-recordings",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    MatButton,
    MatDivider,
    MatIcon,
    MatIconButton,
    MatInputModule,
    MatMenuModule,
    MatSelectModule,
    MatTooltip,
    Named,
    RecordingPlayer,
    WhenSeen,
  ],
  templateUrl: "./local-recordings.html",
  styleUrls: ["./recording-cards.css", "./local-recordings.css"],
  host: { "(pointerdown)": "endsRename = renamingId !== null", "(click)": "endsRename = false" },
})
export class LocalRecordingsLibraryComponent implements OnInit, OnDestroy {
  readonly recordings = inject(RecordingsService);
  readonly #injector = inject(Injector);
  readonly renameInput = viewChild<ElementRef<HTMLInputElement>>("renameInput");
  readonly sortOptions = sortOptions;
  readonly longestName = longestName;
  readonly skeletons = Array.from({ length: 8 }, (_, index) => index);

  readonly search = signal("");
  readonly sort = signal<SortOption>(sortOptions[0]);
  readonly found = computed(() => findRecordings(this.recordings.recordings(), this.search(), this.sort()));
  /** How many cards are drawn. More are when one scrolls. */
  readonly drawn = signal(cardsAtOnce);
  /**
   * The cut comes after sorting, so the first cards of the chosen order are drawn. With 150 found,
   * 60 are drawn, then 120, then all 150; a group that the limit divides is filled up by the next
   * step.
   */
  readonly groups = computed(() => groupRecordings(this.found().slice(0, this.drawn()), this.sort()));
  /**
   * Covers all recordings, not just those that the search found.
   */
  readonly summary = computed(() => summaryOf(this.recordings.recordings()));
  readonly played = computed<PlayedRecording | null>(() => {
    const recording = this.recordings.playing();
    return (
      recording && {
        ...recording,
        transcript: () => this.recordings.getTranscript(recording),
        reveal: () => this.recordings.reveal(recording),
      }
    );
  });
  renamingId: string | null = null;
  /** Whether the last press began while a name was open, and so closes it. */
  endsRename = false;

  ngOnInit() {
    void this.recordings.refresh();
  }

  ngOnDestroy() {
    this.recordings.leave();
  }

  drawMore() {
    this.drawn.update((count) => count + cardsAtOnce);
  }

  /** Plays a recording, unless the press beside an open name only ends the renaming. */
  play(recording: PublicRecording) {
    // A press comes as pointerdown, blur and click. The host sets endsRename at pointerdown, while
    // renamingId is still set; by the click the blur has cleared renamingId, so only the flag
    // tells the two cases apart. The click reaches the host after the card, and there the flag is
    // reset for the next press.
    if (!this.endsRename) this.recordings.play(recording);
  }

  startRename({ id }: PublicRecording) {
    this.renamingId = id;
    // The input is drawn only once renamingId has taken effect, so selecting its text has to wait
    // for the next render. This runs outside an injection context, which is why the injector is
    // passed.
    afterNextRender({ read: () => this.renameInput()?.nativeElement.select() }, { injector: this.#injector });
  }

  async commitRename(recording: PublicRecording, title: string) {
    // Lets a rename through once. The id is cleared before the await, so a second commit for the
    // same recording stops here even while the first is running, and so does one that follows
    // cancelRename.
    if (this.renamingId !== recording.id) return;
    this.renamingId = null;
    await this.recordings.rename(recording, title);
  }

  cancelRename() {
    this.renamingId = null;
  }
}
