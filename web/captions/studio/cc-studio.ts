/*
 * Joins the studio's services to the template of the panel. The tab and the open reader live in
 * the shared studio service, not here; the getters turn the reader's kind and id into the record
 * itself. They look it up again on each read, so no copy here can fall behind the room's lists.
 * Destroying the component also ends a dialog that still waits for its answer.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTabLink, MatTabNav, MatTabNavPanel } from "@angular/material/tabs";
import { MatTooltip } from "@angular/material/tooltip";
import { SidePanel } from "../../room/client/side-panel.ts";
import { Floating } from "../../room/page/floating.ts";
import { RoomClient } from "../../room/room-client.ts";
import { StudioInsights } from "./cc-studio-insights.ts";
import { StudioLibrary } from "./cc-studio-library.ts";
import { StudioSummaryReader } from "./cc-studio-summary.ts";
import { StudioTranscript } from "./cc-studio-transcript.ts";
import { StudioDialogBox } from "./studio-dialog-box.ts";
import { StudioDialogs } from "./studio-dialogs.ts";
import { StudioSummaries } from "./studio-summaries.ts";
import { linesOf, type StudioTab, TranscriptStudioService } from "./transcript-studio.ts";

/** The transcript studio: a panel beside the stage, or, while another panel stands there, a pill. */
@Component({
  selector: "cc-studio",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    Floating,
    MatIcon,
    MatIconButton,
    MatTabLink,
    MatTabNav,
    MatTabNavPanel,
    MatTooltip,
    StudioDialogBox,
    StudioInsights,
    StudioLibrary,
    StudioSummaryReader,
    StudioTranscript,
  ],
  templateUrl: "./cc-studio.html",
  styleUrl: "./cc-studio.css",
})
export class TranscriptStudio {
  readonly studio = inject(TranscriptStudioService);
  readonly dialogs = inject(StudioDialogs);
  readonly roomClient = inject(RoomClient);
  readonly panel = inject(SidePanel);
  readonly #summaries = inject(StudioSummaries);
  /**
   * A template reaches only the members of its component, so the imported function is held as a
   * field.
   */
  readonly linesOf = linesOf;
  readonly tabs: { id: StudioTab; label: string; icon: string }[] = [
    { id: "live", label: "Live", icon: "podcasts" },
    { id: "library", label: "Library", icon: "folder_open" },
    { id: "insights", label: "Insights", icon: "monitoring" },
  ];

  /**
   * The dialogs service holds the open dialog. Closing it with null settles the promise that its
   * asker awaits: null for a name, false for a question.
   */
  constructor() {
    inject(DestroyRef).onDestroy(() => this.dialogs.closeDialog(null));
  }

  /**
   * Summaries count whatever their status, so 2 transcripts, 1 finished summary and 1 failed one
   * give 4.
   */
  get libraryCount() {
    return this.roomClient.ccGroupHistories.length + this.#summaries.summaries.length;
  }

  get snapshotInReader() {
    const { reader } = this.studio;
    return reader?.kind === "snapshot" ? this.studio.snapshotById(reader.id) : undefined;
  }

  /**
   * Also undefined when the id is no longer in the list.
   */
  get summaryInReader() {
    const { reader } = this.studio;
    return reader?.kind === "summary" ? this.#summaries.summaryById(reader.id) : undefined;
  }

  /** Shows the tab that gets the focus. The current one keeps what is open in it. */
  focusTab(tab: StudioTab) {
    if (this.studio.tab !== tab) this.studio.go(tab);
  }
}
