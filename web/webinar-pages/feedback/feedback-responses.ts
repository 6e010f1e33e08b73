/*
 * Loads an event's feedback together with its attendees and derives from them what the tab shows:
 * people, figures with charts, completeness, timing and who has not answered. Loading starts on
 * creation and can be run again, and it replaces the derived fields together once both requests
 * have succeeded. The untouched rows are kept beside them, because the export builds its table
 * from these and not from the figures. Details of one person open in a dialog, which gets the
 * respondent as it was grouped here.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { MatTabsModule } from "@angular/material/tabs";
import type { StoredFeedback } from "../../../protocol/rest/feedback-calls.ts";
import type { AttendeeEntry } from "../../../protocol/rest/registration-calls.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { csvFile } from "../../core/export/csv.ts";
import { download } from "../../core/export/download.ts";
import { LongList } from "../../core/long-list.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { barChart, ChartCanvas, chartColours } from "../../core/look/chart.ts";
import { Named } from "../../core/look/named.ts";
import { ShareList } from "../../core/look/share-list.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { ChartCard } from "../figures/chart-card.ts";
import { timingCharts } from "../figures/timing.ts";
import { WebinarWizard } from "../wizard/webinar-wizard.ts";
import {
  answersByQuestion,
  completenessOf,
  figuresOf,
  getNpsLabel,
  groupFeedbackRows,
  missingFeedback,
  type QuestionFigures,
  type Respondent,
} from "./feedback-figures.ts";
import { FeedbackDetails } from "./feedback-details.ts";

/** Written answers to a question shown at first, and added by each press. */
const textsAtOnce = 50;

/** The tab on which a host reads what people said: figures first, then everybody. */
@Component({
  selector: "app-feedback-responses",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    Avatar,
    ChartCanvas,
    ChartCard,
    LongList,
    MatButton,
    MatIcon,
    MatIconButton,
    MatProgressSpinner,
    MatTabsModule,
    Named,
    ShareList,
  ],
  templateUrl: "./feedback-responses.html",
  styleUrl: "./feedback-responses.css",
})
export class FeedbackResponses {
  readonly parent = inject(WebinarWizard);
  readonly #remote = inject(WebinarRemote);
  readonly #toast = inject(ToastService);
  readonly #dialog = inject(MatDialog);
  readonly getNpsLabel = getNpsLabel;
  loading = true;
  problem = "";
  allFeedbackRows: StoredFeedback[] = [];
  respondents: Respondent[] = [];
  missing: AttendeeEntry[] = [];
  /**
   * Each question carries its own chart and its own number of shown texts, so one list can grow
   * without the others.
   */
  figures: (QuestionFigures & { chart: ReturnType<typeof chartOf>; textsShown: number })[] = [];
  completeness = completenessOf([]);
  timing: ReturnType<typeof timingCharts> | null = null;

  constructor() {
    // The promise can go unawaited, since a failed request ends up in `problem`.
    void this.loadFeedback();
  }

  get npsScore() {
    // Compares with undefined because 0 is a real score. Without a question of this type the
    // result is undefined, and with several the first one counts.
    return this.figures.find(({ npsScore }) => npsScore !== undefined)?.npsScore;
  }

  async loadFeedback() {
    const { eventId } = this.parent.webinar;
    if (!eventId) return;
    this.loading = true;
    this.problem = "";
    try {
      // Both requests run at once. If either fails, none of the fields below is touched, so what
      // was loaded earlier stays as it was.
      const [rows, people] = await Promise.all([this.#remote.getFeedback(eventId), this.#remote.getAttendees(eventId)]);
      this.allFeedbackRows = rows;
      this.respondents = groupFeedbackRows(rows);
      // Counts people, not submissions: somebody who answered twice adds one.
      this.parent.counts["feedback-responses"] = this.respondents.length;
      this.missing = missingFeedback(people, rows);
      // A new load builds these entries afresh, so lists that were opened further start again at
      // the first 50.
      this.figures = figuresOf(rows).map((figures) => ({
        ...figures,
        chart: chartOf(figures),
        textsShown: textsAtOnce,
      }));
      this.completeness = completenessOf(rows);
      this.timing = timingCharts(rows.map(({ submittedAt }) => submittedAt));
    } catch (error) {
      this.problem = reasonOf(error, "The feedback could not be loaded. Check your connection, then try again");
    }
    this.loading = false;
  }

  showMore(question: { textsShown: number }) {
    // Changes the entry it is given, from 50 to 100 and so on, so it needs the object from
    // `figures` and not a copy.
    question.textsShown += textsAtOnce;
  }

  /**
   * Submissions stand earliest first, so the last one is the person's latest.
   */
  timeOf = ({ submissions }: Respondent) => formatInstant(submissions.at(-1)?.submittedAt, "dd MMM yyyy, hh:mm a");

  viewDetails(respondent: Respondent) {
    openDialog(this.#dialog, FeedbackDetails, { data: respondent, width: "520px" });
  }

  /** Saves a row for each time that somebody answered, with a column for each question. */
  exportCSV() {
    if (!this.allFeedbackRows.length) {
      this.#toast.toast("There is no feedback to export yet", ToastKind.Warning);
      return;
    }
    // The answers come back in the order of the rows passed in, one list for each row and one cell
    // for each question. The index below relies on this, so the rows must not be sorted or
    // filtered in between.
    const { questions, answers } = answersByQuestion(this.allFeedbackRows);
    const rows = this.allFeedbackRows.map(({ attendeeName, attendeeEmail, submittedAt }, index) => [
      attendeeName,
      attendeeEmail,
      formatInstant(submittedAt, "MMM d, yyyy, h:mm:ss a"),
      ...(answers[index] ?? []),
    ]);
    const file = csvFile([["Name", "Email", "Submitted At", ...questions], ...rows]);
    download(file, `feedback_${String(this.parent.webinar.eventId)}.csv`);
  }
}

/** Bars stand upright for scales, in their order. What was chosen from a list is a `share-list`. */
function chartOf({ type, items }: QuestionFigures) {
  // Other types get null, as their items are not drawn as bars.
  if (type === "star_rating") return barChart(items);
  if (type !== "nps") return null;
  const [, , undecided = "", against = "", , inFavour = ""] = chartColours(6);
  // The items of this type run from 0 to 10, so an item's index is its score. The limits match
  // those of `npsScore`: 9 and 10 are in favour, 7 and 8 undecided, 0 to 6 against.
  return barChart(
    items,
    items.map((_, score) => (score >= 9 ? inFavour : score >= 7 ? undecided : against)),
  );
}
