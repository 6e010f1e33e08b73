/*
 * Shows figures for the live transcript or a saved one, chosen by `source`. Each change detection
 * run looks up the entries and computes `stats` again when their signature differs from the last
 * one. A click on a word hands it to the studio as a search in the same transcript.
 */
import { ChangeDetectionStrategy, Component, type DoCheck, inject } from "@angular/core";
import { MatFormField } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatOption, MatSelect } from "@angular/material/select";
import { clockTime } from "../text/transcript-times.ts";
import { durationText, insightsOf, type TranscriptInsights } from "./transcript-insights.ts";
import { TranscriptStudioService } from "./transcript-studio.ts";

/** Numbers of a transcript, and the words that come back in it. */
@Component({
  selector: "cc-studio-insights",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatFormField, MatIcon, MatOption, MatSelect],
  templateUrl: "./cc-studio-insights.html",
  styleUrl: "./cc-studio-insights.css",
})
export class StudioInsights implements DoCheck {
  readonly studio = inject(TranscriptStudioService);
  readonly clock = (time: number) => clockTime(time, false);
  readonly duration = durationText;
  /**
   * Takes a share from 0 to 1 and rounds it to whole percents: 0.256 gives "26%".
   */
  readonly percent = (share: number) => `${String(Math.round(share * 100))}%`;
  /** "live", or the id of a saved transcript. */
  source = "live";
  stats: TranscriptInsights | null = null;
  #signature = "";

  ngDoCheck() {
    const saved = this.studio.snapshotById(this.source);
    // A saved transcript that is gone, for instance deleted while it was selected, falls back to
    // the live one.
    if (!saved) this.source = "live";
    const entries = saved?.entries ?? this.studio.liveEntries;
    const last = entries.at(-1);
    // Cheap to build at each check, unlike the figures. The last line's text and time are part of
    // it, so a change in that line counts even when the number of lines stays the same.
    const signature = [this.source, entries.length, last?.message, last?.time].join("|");
    if (signature === this.#signature) return;
    this.#signature = signature;
    this.stats = insightsOf(entries);
  }

  get figures() {
    const { stats } = this;
    // A duration or speed of zero shows as "-" below, since it says nothing about the talk.
    if (!stats) return [];
    return [
      { label: "Lines", value: String(stats.lines) },
      { label: "Words", value: String(stats.words) },
      { label: "Speakers", value: String(stats.speakers.length) },
      { label: "Duration", value: stats.durationMs ? durationText(stats.durationMs) : "-" },
      { label: "Words / min", value: stats.wordsPerMinute ? String(stats.wordsPerMinute) : "-" },
      { label: "Longest turn", value: `${String(stats.longest.words)} words` },
    ];
  }

  searchTerm(term: string) {
    if (this.source === "live") this.studio.searchLive(term);
    else {
      // Set before the transcript opens, because the reader takes the pending search during its
      // own checks.
      this.studio.pendingSearch = term;
      this.studio.openSnapshot(this.source);
    }
  }
}
