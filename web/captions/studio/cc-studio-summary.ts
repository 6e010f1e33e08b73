/*
 * Shows one summary, from its first finished section to the complete result. Nothing is stored
 * about the sections here: the getters read `run.sectionResults` at each check, so a section
 * appears once its result is in the run. The executive summary and the meeting overview have
 * getters of their own, and the optional sections come through `blocks`. Copying turns the same
 * results into plain text.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { MatTooltip } from "@angular/material/tooltip";
import { Named } from "../../core/look/named.ts";
import { insufficientTranscript } from "../ai/summary-prompts.ts";
import { hasFailed, hasSectionContent, isRunning, resultOf, type StudioSummary } from "../ai/summary-records.ts";
import { notAvailable, overviewFields, overviewLabels, summaryToPlainText } from "../export/summary-text.ts";
import { InlineSvgIconComponent } from "../text/inline-svg-icon.ts";
import { AiSectionKind, OPTIONAL_SECTION_KINDS, TECHNICAL_SUMMARY_CATEGORIES } from "../text/summary-sections.ts";
import { calendarLabel } from "../text/transcript-times.ts";
import { AiDecisionList, AiRiskList, AiTodoList } from "./ai-lists.ts";
import { ReaderHeader } from "./reader-header.ts";
import { StudioDialogs } from "./studio-dialogs.ts";
import { StudioDownloads } from "./studio-downloads.ts";
import { longDate, StudioSummaries } from "./studio-summaries.ts";
import { linesOf, TranscriptStudioService } from "./transcript-studio.ts";

/** One summary. While it is being made, each section shows as soon as it is there. */
@Component({
  selector: "cc-studio-summary",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AiDecisionList,
    AiRiskList,
    AiTodoList,
    InlineSvgIconComponent,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatIcon,
    MatIconButton,
    MatProgressSpinner,
    MatTooltip,
    Named,
    ReaderHeader,
  ],
  templateUrl: "./cc-studio-summary.html",
  styleUrl: "./cc-studio-summary.css",
})
export class StudioSummaryReader {
  readonly studio = inject(TranscriptStudioService);
  readonly summaries = inject(StudioSummaries);
  readonly downloads = inject(StudioDownloads);
  readonly #dialogs = inject(StudioDialogs);
  readonly insufficientMessage = insufficientTranscript;
  readonly technicalFields = TECHNICAL_SUMMARY_CATEGORIES;
  readonly linesOf = linesOf;
  readonly when = calendarLabel;

  @Input({ required: true }) run!: StudioSummary;
  /**
   * View state of this reader alone; it is not written to the run.
   */
  view: "executive" | "detailed" = "executive";
  overviewOpen = false;

  get working() {
    return isRunning(this.run);
  }

  /**
   * The reader need not wait for the whole run: while sections are still being made, an entry for
   * the executive summary is enough. Its presence is all that is tested here, and `exec` gets the
   * result out of it.
   */
  get isReady() {
    const { status, sectionResults } = this.run;
    return status === "done" || (status === "dispatching" && !!sectionResults.EXEC_SUMMARY);
  }

  /**
   * Gives nothing until the overview has a result, so the template can leave the block out. After
   * that each field has a row, and an empty one shows the "not available" text.
   */
  get facts() {
    const overview = resultOf(this.run.sectionResults, "MEETING_OVERVIEW");
    return (
      overview &&
      overviewFields.map((field) => ({ label: overviewLabels[field], value: overview[field] || notAvailable }))
    );
  }

  get exec() {
    return resultOf(this.run.sectionResults, "EXEC_SUMMARY");
  }

  hasFailed(kind: AiSectionKind) {
    return hasFailed(this.run.sectionResults[kind]);
  }

  /** The optional sections: those with anything in them, and those that failed. */
  get blocks() {
    const { sectionResults } = this.run;
    // Failed sections stay in the list so that the failure can be shown, while those without
    // content are dropped. The order is that of `OPTIONAL_SECTION_KINDS`. The title comes after
    // the spread because it has to replace the one from `AiSectionKind`: the detailed summary is
    // headed "Overview" here.
    return OPTIONAL_SECTION_KINDS.filter(
      (kind) => this.hasFailed(kind) || hasSectionContent(kind, sectionResults[kind]),
    ).map((key) => ({
      key,
      ...AiSectionKind[key],
      title: key === "DETAILED_SUMMARY" ? "Overview" : AiSectionKind[key].title,
    }));
  }

  /**
   * Generic, so the template gets the result type that belongs to the kind it asks for.
   */
  result = <K extends AiSectionKind>(kind: K) => resultOf(this.run.sectionResults, kind);

  /**
   * Uses the plain text export with a list of one section. The title is passed in, not looked up,
   * so the copied heading can match the one on screen, such as "Overview". The same title is given
   * to the copy dialog.
   */
  copySection(key: AiSectionKind, title: string) {
    const { sectionResults, title: name, createdAt } = this.run;
    return this.#dialogs.copy(summaryToPlainText([{ key, title }], sectionResults, name, longDate(createdAt)), title);
  }

  copyAll() {
    return this.#dialogs.copy(this.summaries.summaryText(this.run), "Summary");
  }
}
