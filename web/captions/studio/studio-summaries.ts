/*
 * Sends transcript lines through two AI steps: the analysis gives a plan, and the dispatch then
 * fills in the sections as their results arrive. Each summary is a record in the room client's
 * list that is changed in place, from analyzing to dispatching and then to done or error. After
 * each wait a run checks that it is still the latest for its record and that the record is still
 * listed. A new run or a deletion thus silences the older run, though nothing here cancels its
 * requests.
 */
import { inject, Service } from "@angular/core";
import { formatInstant } from "../../core/dates/format.ts";
import { RoomClient } from "../../room/room-client.ts";
import { AiResponseFormatError } from "../ai/ai-json.ts";
import { meetingTranscript } from "../ai/meeting-transcript.ts";
import { MeetingIntelligenceService } from "../ai/meeting-intelligence-service.ts";
import { noTokens, type StudioSummary } from "../ai/summary-records.ts";
import type { CaptionEntry } from "../caption-lines.ts";
import { summaryToPlainText } from "../export/summary-text.ts";
import { AiSectionKind, sectionKinds } from "../text/summary-sections.ts";
import { makeId } from "../text/transcript-text.ts";
import { calendarLabel } from "../text/transcript-times.ts";
import { type CaptionGroup, interrupted, wholeRoom } from "../transcripts-topic.ts";
import { StudioDialogs } from "./studio-dialogs.ts";
import { linesOf, TranscriptStudioService } from "./transcript-studio.ts";

/**
 * The one order of sections for the text and PDF forms of a summary. toSorted leaves the shared
 * sectionKinds as it was.
 */
export const sectionOrder = sectionKinds
  .toSorted((a, b) => AiSectionKind[a].order - AiSectionKind[b].order)
  .map((key) => ({ key, title: AiSectionKind[key].title }));

/** Makes summaries while their user goes on. They last until the room is left. */
@Service()
export class StudioSummaries {
  readonly #room = inject(RoomClient);
  readonly #intelligence = inject(MeetingIntelligenceService);
  readonly #studio = inject(TranscriptStudioService);
  readonly #dialogs = inject(StudioDialogs);

  /** Newest first. */
  get summaries() {
    return this.#room.ccSummaries;
  }
  set summaries(summaries) {
    this.#room.ccSummaries = summaries;
  }

  summaryById(id: string) {
    return this.summaries.find((summary) => summary.id === id);
  }

  /** Begins a summary of these lines and shows it. */
  summarize(entries: readonly CaptionEntry[], label: string, group: CaptionGroup | null) {
    if (!entries.length) {
      this.#dialogs.toast("There is nothing to summarize yet");
      return;
    }
    const title = `${label} · Summary`;
    // The lines are copied, so lines that change or arrive later don't alter the summary, and
    // regenerating works from the same text. defaultTitle keeps the first title for a later rename
    // to return to.
    const summary: StudioSummary = {
      id: makeId("sum"),
      title,
      defaultTitle: title,
      renamed: false,
      createdAt: Date.now(),
      sourceLabel: label,
      groupId: group?.id ?? wholeRoom,
      groupName: group && group.id !== wholeRoom ? group.name : "All groups",
      lineCount: entries.length,
      entries: entries.map((entry) => ({ ...entry })),
      ...notBegun(),
      epoch: 0,
    };
    // Has to be listed before the run starts, because a run whose summary isn't in the list counts
    // as over.
    this.summaries = [summary, ...this.summaries];
    this.#studio.openSummary(summary.id);
    // Not awaited, so the user can go on; runSummary handles its own failures.
    void this.runSummary(summary);
  }

  regenerate(summary: StudioSummary) {
    // Clears the results, the error and the token count, but not the epoch. Setting that back
    // could make an older run look current again.
    Object.assign(summary, notBegun());
    void this.runSummary(summary);
  }

  async runSummary(summary: StudioSummary) {
    // Regenerating during run 1 raises the epoch to 2, and from then on isAlive is false for run
    // 1.
    const run = ++summary.epoch;
    const isAlive = () => summary.epoch === run && this.summaries.includes(summary);
    const addUsage = (usage: typeof noTokens) => {
      if (!isAlive()) return;
      const { promptTokens, completionTokens, totalTokens } = summary.tokens;
      // Builds a new object because tokens starts as the shared noTokens, and adding in place
      // would change the start of other summaries. A total of 100 and a usage of 40 give 140.
      summary.tokens = {
        promptTokens: promptTokens + usage.promptTokens,
        completionTokens: completionTokens + usage.completionTokens,
        totalTokens: totalTokens + usage.totalTokens,
      };
    };
    try {
      const transcript = meetingTranscript(summary.entries, this.#room.ME_event, this.#room.ME_me);
      const requestId = this.#intelligence.generateAiRequestId();
      const plan = await this.#intelligence.analyzeMeeting(transcript, requestId);
      if (!isAlive()) return;
      addUsage(plan.usage);
      summary.executionPlan = plan.executionPlan;
      summary.status = "dispatching";
      await this.#intelligence.dispatchTasks(
        plan.knowledge,
        plan.executionPlan,
        plan.conversation,
        requestId,
        (kind, result) => {
          // Sections may arrive in any order; each is merged with those already there.
          if (isAlive()) summary.sectionResults = { ...summary.sectionResults, [kind]: result };
        },
        addUsage,
      );
      if (!isAlive()) return;
      summary.status = "done";
      // No toast when this summary is the open one and ME_isViewCCFull is set. Otherwise its
      // button opens the studio first and then the summary.
      if (this.#studio.reader?.id === summary.id && this.#room.ME_isViewCCFull) return;
      const open = () => {
        this.#studio.open();
        this.#studio.openSummary(summary.id);
      };
      this.#dialogs.toast(`Summary ready: ${summary.title}`, "success", { actionLabel: "Open", action: open });
    } catch (error) {
      // The failure of an outdated run must not mark the newer one as failed.
      if (!isAlive()) return;
      console.error("CC Studio summary failed:", error);
      summary.error = failureText(error);
      summary.status = "error";
    }
  }

  /** Titles of the sections that are still being made. */
  pendingSections = ({ executionPlan, sectionResults }: StudioSummary) =>
    executionPlan.flatMap(({ task }) => (sectionResults[task] ? [] : AiSectionKind[task].title));

  summaryText = (summary: StudioSummary) =>
    summaryToPlainText(
      sectionOrder,
      summary.sectionResults,
      this.#studio.eventName || summary.title,
      longDate(summary.createdAt),
    );

  async promptRenameSummary(summary: StudioSummary) {
    const { title, defaultTitle } = summary;
    const name = await this.#dialogs.askName("Rename summary", title, defaultTitle, "Its downloads get this name too.");
    if (name === null) return;
    // An emptied field comes back from the dialog as the default title, which clears the flag, and
    // downloads then use the built file name again.
    summary.renamed = name !== defaultTitle;
    summary.title = name;
    this.#dialogs.toast(summary.renamed ? `Renamed to ${name}` : "The summary has its own name again", "success");
  }

  async deleteSummary(summary: StudioSummary) {
    const { title, lineCount, sourceLabel, createdAt } = summary;
    const isWanted = await this.#dialogs.confirm({
      title: "Delete this summary?",
      item: {
        icon: "auto_awesome",
        name: title,
        meta: [linesOf(lineCount), sourceLabel, calendarLabel(createdAt)].join(" · "),
      },
      message: "The transcript that it was made from is kept. You can undo right after.",
      confirmLabel: "Delete summary",
      danger: true,
    });
    // Looked up after the answer, since the list may have changed while the dialog was open; -1
    // means that the summary is already gone.
    const index = this.summaries.indexOf(summary);
    if (!isWanted || index < 0) return;
    this.summaries = this.summaries.toSpliced(index, 1);
    // The reader would otherwise stay on an id that finds nothing.
    if (this.#studio.reader?.id === summary.id) this.#studio.closeReader();
    this.#dialogs.toast("Summary deleted", "warning", {
      actionLabel: "Undo",
      action: () => {
        // Goes back to its old position by number, or to the end if the list has become shorter
        // than that.
        this.summaries = this.summaries.toSpliced(index, 0, interrupted(summary));
        this.#dialogs.toast("Summary restored", "success");
      },
    });
  }
}

export const longDate = (time: number) => formatInstant(time, "EEEE, dd MMMM yyyy");

/**
 * A function, so that each run gets its own plan and results objects.
 */
const notBegun = () =>
  ({
    status: "analyzing",
    executionPlan: [],
    sectionResults: {},
    error: "",
    tokens: noTokens,
  }) satisfies Partial<StudioSummary>;

/**
 * Gives the user a plain sentence by the type of error; the error itself goes to the console in
 * runSummary.
 */
function failureText(error: unknown) {
  if (error instanceof AiResponseFormatError) return "The AI's answer could not be read.";
  if (error instanceof TypeError) return "Something in Vimo went wrong while the summary was made.";
  return "The summary could not be made.";
}
