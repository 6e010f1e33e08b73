/*
 * Turns a transcript into the sections of a summary by way of a chat service. `analyzeMeeting`
 * comes first: it gets the plan and the knowledge that `dispatchTasks` then needs. Each planned
 * section is a request of its own, and its result goes to `onSection` as soon as it is there. A
 * section that fails becomes a result with an error and doesn't stop the others.
 */
import { inject, Service } from "@angular/core";
import type { AiTokenUsage } from "../../../protocol/rest/summary-calls.ts";
import { spokenLine } from "../../../protocol/summary-prompt.ts";
import { SummaryRemote } from "./summary-remote.ts";
import { type AiSectionKind, sectionKinds } from "../text/summary-sections.ts";
import { AiResponseFormatError, dedupeResultArrays, parseAiJson } from "./ai-json.ts";
import { buildPlannerPrompt, buildSectionPrompt, EXEC_SUMMARY_FIELDS, OVERVIEW_FIELDS } from "./summary-prompts.ts";
import {
  type AiSectionResult,
  type FailedSection,
  type MeetingTranscript,
  readSection,
  type SectionResults,
  type SummaryTask,
} from "./summary-records.ts";

type Knowledge = Readonly<Record<string, unknown>>;
type OnSection = (kind: AiSectionKind, result: AiSectionResult | FailedSection) => void;
type OnUsage = (usage: AiTokenUsage) => void;

/**
 * Holds for each call of `runWithConcurrency`. `dispatchTasks` makes two at once, so a full plan
 * of two mandatory and five optional sections goes out together.
 */
export const REQUEST_CONCURRENCY = 6;
export const MANDATORY_TASKS: ReadonlySet<AiSectionKind> = new Set(["MEETING_OVERVIEW", "EXEC_SUMMARY"]);
/**
 * In milliseconds.
 */
const retryDelay = 3000;

/** Has a transcript summed up: one question plans the sections, one more makes each of them. */
@Service()
export class MeetingIntelligenceService {
  readonly #remote = inject(SummaryRemote);

  generateAiRequestId = () => crypto.randomUUID();

  /**
   * Rejects when the planner's answer can't be read, as there is nothing to go on with. A readable
   * answer without a usable plan still gives the two mandatory sections.
   */
  async analyzeMeeting(transcript: MeetingTranscript, requestId: string) {
    const conversation = this.transcriptToPlainText(transcript);
    const { text, usage } = await this.callAi(buildPlannerPrompt(transcript), conversation, requestId);
    // `null` is valid JSON but can't be destructured, hence the empty object.
    const { knowledge, executionPlan } = (parseAiJson(text) ?? {}) as { knowledge?: unknown; executionPlan?: unknown };
    return {
      knowledge: (knowledge ?? {}) as Knowledge,
      executionPlan: this.ensureMandatoryTasks(Array.isArray(executionPlan) ? executionPlan : []),
      conversation,
      usage,
    };
  }

  /** Resolves once the sections that every summary has are there. The others come later, by `onSection`. */
  async dispatchTasks(
    knowledge: Knowledge,
    plan: SummaryTask[],
    conversation: string,
    requestId: string,
    onSection: OnSection = () => {},
    onUsage: OnUsage = () => {},
  ) {
    // The caller gets this very object, and optional sections are still written into it after the
    // promise has resolved.
    const results: SectionResults = {};
    const make = async (task: SummaryTask) => {
      // Caught for each task, so that `make` doesn't reject for a failed request and the worker
      // goes on to its next task.
      const made = await this.runTask(task, knowledge, conversation, requestId).catch((error: unknown) => ({
        result: { error: true, reason: String(error) } as const,
        usage: null,
      }));
      Object.assign(results, { [task.task]: made.result });
      onSection(task.task, made.result);
      if (made.usage) onUsage(made.usage);
    };
    // A group without members is missing from the result, so both need a default.
    const { true: mandatory = [], false: optional = [] } = Object.groupBy(plan, ({ task }) =>
      MANDATORY_TASKS.has(task) ? "true" : "false",
    );
    // Started first but not awaited: it runs beside the mandatory sections without holding them
    // up.
    void this.runWithConcurrency(optional, REQUEST_CONCURRENCY, make);
    await this.runWithConcurrency(mandatory, REQUEST_CONCURRENCY, make);
    return results;
  }

  /** Asks the chat service, and once more if that fails. */
  async callAi(prompt: string, conversation: string, requestId: string) {
    try {
      // The `await` is needed: without it a rejection would leave the method past this `catch`,
      // and nothing would be tried again.
      return await this.#remote.getMeetingSummary(prompt, conversation, requestId);
    } catch {
      await new Promise((done) => setTimeout(done, retryDelay));
      // A second failure goes to the caller.
      return this.#remote.getMeetingSummary(prompt, conversation, requestId);
    }
  }

  async runTask({ task, requiredFields }: SummaryTask, knowledge: Knowledge, conversation: string, requestId: string) {
    const prompt = buildSectionPrompt(task, this.pickFields(knowledge, requiredFields));
    const { text, usage } = await this.callAi(prompt, conversation, requestId);
    // An answer that can't be read, or is a list such as `[]`, fails the section without another
    // try: `callAi` repeats only a request that was rejected.
    const answer = dedupeResultArrays(parseAiJson(text));
    if (!answer || typeof answer !== "object" || Array.isArray(answer))
      throw new AiResponseFormatError("The AI returned no section.", text);
    return { result: readSection(task, answer), usage };
  }

  async runWithConcurrency<T>(items: readonly T[], limit: number, worker: (item: T) => Promise<void>) {
    // All workers draw from this one iterator, so no item is taken twice. With five items and a
    // limit of 2, two start, and whichever worker is done first takes the third.
    const waiting = items.values();
    const work = async () => {
      for (const item of waiting) await worker(item);
    };
    await Promise.all(Array.from({ length: Math.min(limit, items.length) }, work));
  }

  /** The sections of a plan. The two that every summary has come first, with their own fields. */
  ensureMandatoryTasks(plan: readonly unknown[]): SummaryTask[] {
    // The entries were written by a model. `null`, unknown kinds and the mandatory two drop out
    // here, and the priority it gave is replaced.
    const optional = plan.flatMap((planned) => {
      const { task, requiredFields } = (planned ?? {}) as Partial<SummaryTask>;
      if (!task || !sectionKinds.includes(task) || MANDATORY_TASKS.has(task)) return [];
      return { task, priority: 2, requiredFields: Array.isArray(requiredFields) ? requiredFields : [] };
    });
    // The map keeps one entry for each kind: it stands where the first one stood but has the
    // fields of the last.
    return [
      { task: "MEETING_OVERVIEW", priority: 1, requiredFields: OVERVIEW_FIELDS },
      { task: "EXEC_SUMMARY", priority: 1, requiredFields: EXEC_SUMMARY_FIELDS },
      ...new Map(optional.map((task) => [task.task, task])).values(),
    ];
  }

  /**
   * Leaves out names that the knowledge lacks, while a field that is `false` stays. With `{ a:
   * false }` and the names `a` and `b`, the result is `{ a: false }`.
   */
  pickFields = (knowledge: Knowledge, names: readonly string[]) =>
    Object.fromEntries(names.flatMap((name) => (Object.hasOwn(knowledge, name) ? [[name, knowledge[name]]] : [])));

  transcriptToPlainText = ({ transcript }: MeetingTranscript) =>
    transcript.map(({ time, speaker, text }) => spokenLine(time, speaker, text)).join("\n");
}
