/*
 * Works out, as soon as the dialog opens, every figure it shows from the attendees, webinar and
 * form fields handed to it as dialog data. The field initializers run from top to bottom, so
 * `data` has to come first and `presenterCount` before `participants`. Nothing is computed again
 * later: sending invitations or loading the list behind the dialog leaves these figures as they
 * were. The two actions, mailing and exporting, both work on the same `pendingInvites` list.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatTabsModule } from "@angular/material/tabs";
import type { RegistrationFormField } from "../../../protocol/webinar/registration-page.ts";
import { csvFile } from "../../core/export/csv.ts";
import { download } from "../../core/export/download.ts";
import { barChart, ChartCanvas } from "../../core/look/chart.ts";
import { ShareList } from "../../core/look/share-list.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { ChartCard } from "../figures/chart-card.ts";
import { timingCharts } from "../figures/timing.ts";
import { presentersOf, type WebinarDraft } from "../wizard/webinar-draft.ts";
import { buildFormQuestions, pendingInvites, statusCounts, withShares } from "./registration-figures.ts";
import { isIn, type RegistrationRecord } from "./registration-record.ts";

/**
 * `openVisualization` in registrations.ts builds this object. The dialog token carries no type of
 * its own, so the compiler doesn't compare the two: change both together.
 */
interface VizData {
  attendees: readonly RegistrationRecord[];
  webinar: WebinarDraft;
  formSchema: readonly RegistrationFormField[];
}

/** How registrations come in, who hasn't answered, and what people wrote into the form. */
@Component({
  selector: "app-registration-viz",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ChartCanvas, ChartCard, MatButton, MatDialogModule, MatIcon, MatIconButton, MatTabsModule, ShareList],
  templateUrl: "./registration-viz.html",
  styleUrl: "./registration-viz.css",
})
export class RegistrationViz {
  readonly data = inject<VizData>(MAT_DIALOG_DATA);
  readonly #remote = inject(WebinarRemote);
  readonly #toast = inject(ToastService);
  readonly presenterCount = presentersOf(this.data.webinar).length;
  readonly confirmedCount = this.data.attendees.filter(isIn).length;
  /**
   * The call reaches the imported function, while `this.pendingInvites` elsewhere means the list
   * of addresses kept here.
   */
  readonly pendingInvites = pendingInvites(this.data.webinar, this.data.attendees);
  /**
   * `chart` is null for any type but "yearBar" and "histogram", and that null tells a question
   * with bars from one shown as a list.
   */
  readonly questions = buildFormQuestions(this.data.attendees, this.data.formSchema).map((question) => ({
    ...question,
    /** Bars stand upright for years and numbers, in their order. What was chosen is a `share-list`. */
    chart: ["yearBar", "histogram"].includes(question.chartType) ? barChart(question.items) : null,
  }));
  readonly statuses = statusCounts(this.data.attendees);
  /**
   * The total is the sum of both counts, so 38 attendees and 2 presenters are measured against 40.
   */
  readonly participants = withShares(
    [
      { label: "Attendees", count: this.data.attendees.length },
      { label: "Presenters", count: this.presenterCount },
    ],
    this.data.attendees.length + this.presenterCount,
  );
  readonly timing = timingCharts(this.data.attendees.map(({ date }) => date));
  isSendingPendingInvitation = false;

  /**
   * A second press returns at once while the first request runs. Failures end in the `catch`, so
   * the flag is cleared on either outcome and the host can try again.
   */
  async resendPendingInvitationEmails() {
    if (this.isSendingPendingInvitation) return;
    this.isSendingPendingInvitation = true;
    try {
      const { sent } = await this.#remote.resendInvitationForWebinar(
        this.data.webinar.eventId ?? 0,
        this.pendingInvites,
      );
      // Gives "1 pending registration" but "0 pending registrations" and "3 pending
      // registrations".
      const people = `${String(sent)} pending registration${sent === 1 ? "" : "s"}`;
      this.#toast.toast(`Invitation sent again to ${people}.`, ToastKind.Success, 5000);
    } catch (error) {
      const text = reasonOf(error, "The invitations could not be sent. Check your connection, then try again");
      this.#toast.toast(escapeMarkup(text), ToastKind.Danger, 7000);
    }
    this.isSendingPendingInvitation = false;
  }

  /**
   * Each address becomes a row of one cell below the "Email" heading. With nobody pending, the
   * file holds the heading alone.
   */
  exportPendingCSV() {
    download(csvFile([["Email"], ...this.pendingInvites.map((address) => [address])]), "pending-registrations.csv");
  }
}
