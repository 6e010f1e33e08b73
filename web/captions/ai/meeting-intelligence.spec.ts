/*
 * Runs the whole way from a transcript to the finished summary with a chat service made up by each
 * test. `modelThat` builds that service and `summaryBy` plans, makes the sections and collects
 * what `onSection` reports. The tests then look at the plan, the questions asked, the results, or
 * the plain text made from them. The real prompts are built on the way, as the answers are chosen
 * by the task named in them.
 */
import { TestBed } from "@angular/core/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { taskOf } from "../../../protocol/summary-prompt.ts";
import { summaryToPlainText } from "../export/summary-text.ts";
import { sectionOrder } from "../studio/studio-summaries.ts";
import { MeetingIntelligenceService } from "./meeting-intelligence-service.ts";
import type { SectionResults } from "./summary-records.ts";
import { SummaryRemote } from "./summary-remote.ts";

// The pause before a second try would otherwise cost each such test three real seconds.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const transcript = {
  meeting: { title: "Launch", date: "2026-05-28", durationMinutes: 30, timeRangeText: "unknown" },
  participants: [{ name: "Ana" }],
  transcript: [{ speaker: "Ana", time: "00:00", text: "Hello" }],
};

/** A chat service that answers each kind of question as told; an error refuses it. */
function modelThat(answers: Record<string, unknown>) {
  // In the order of asking, with every repeated try.
  const asked: string[] = [];
  const getMeetingSummary = (prompt: string) => {
    const task = taskOf(prompt);
    asked.push(task);
    const answer = answers[task];
    if (answer instanceof Error) return Promise.reject(answer);
    // A string goes out as it is, so that a test can send any text, such as `[]`. Other answers
    // become JSON, and a task without one gets `{}`.
    const text = typeof answer === "string" ? answer : JSON.stringify(answer ?? {});
    return Promise.resolve({ text, usage: { promptTokens: 1, completionTokens: 2, totalTokens: 3 } });
  };
  // Stands in for the only method of `SummaryRemote` that the service calls.
  TestBed.configureTestingModule({ providers: [{ provide: SummaryRemote, useValue: { getMeetingSummary } }] });
  return { asked, service: TestBed.inject(MeetingIntelligenceService) };
}

async function summaryBy(answers: Record<string, unknown>) {
  const { asked, service } = modelThat(answers);
  // The clock stands still here, so a `PLAN` that is refused would wait for its second try without
  // end.
  const plan = await service.analyzeMeeting(transcript, "one");
  // Filled by `onSection`, to check what the callback reports and not what `dispatchTasks`
  // returns.
  const results: SectionResults = {};
  const made = service.dispatchTasks(plan.knowledge, plan.executionPlan, plan.conversation, "one", (kind, result) =>
    Object.assign(results, { [kind]: result }),
  );
  // As long as the service waits before it asks again. It has to come before `await made`, which
  // would hang on a refused mandatory section otherwise.
  await vi.advanceTimersByTimeAsync(3000);
  await made;
  return { asked, results, plan: plan.executionPlan.map(({ task }) => task) };
}

it("makes the two sections that every summary has, whatever the plan says", async () => {
  // A plan that is no list counts as an empty one.
  const { plan } = await summaryBy({ PLAN: { executionPlan: "none" } });
  expect(plan).toEqual(["MEETING_OVERVIEW", "EXEC_SUMMARY"]);
});

it("leaves out what is no section, and goes on when one fails", async () => {
  // Holds a kind twice, a mandatory one that must not appear again, one that doesn't exist, and
  // `null`.
  const executionPlan = [{ task: "RISKS" }, { task: "EXEC_SUMMARY" }, { task: "POEM" }, null, { task: "RISKS" }];
  const { plan, asked, results } = await summaryBy({
    PLAN: { executionPlan },
    MEETING_OVERVIEW: new Error("Gone"),
    EXEC_SUMMARY: { summary: ["Fine"] },
    RISKS: "[]",
  });
  expect(plan).toEqual(["MEETING_OVERVIEW", "EXEC_SUMMARY", "RISKS"]);
  expect(asked.filter((task) => task === "MEETING_OVERVIEW")).toHaveLength(2); // it is tried once more
  expect(results.MEETING_OVERVIEW).toEqual({ error: true, reason: "Error: Gone" });
  // The answer didn't mention `sufficient`; reading the section filled it in.
  expect(results.EXEC_SUMMARY).toMatchObject({ summary: ["Fine"], sufficient: true });
  // `[]` is valid JSON but no object, so the section fails although the service answered.
  expect(results.RISKS).toMatchObject({ error: true });
});

it("reads odd answers as texts", async () => {
  // Each value has a wrong type or an unknown word. `"no"` is not `false`, so the summary still
  // shows; `"critical"` is no known severity, and that risk is listed as medium, as is the bare
  // text `"Dear"`.
  const { results } = await summaryBy({
    PLAN: { executionPlan: [{ task: "RISKS" }, { task: "DETAILED_SUMMARY" }] },
    MEETING_OVERVIEW: { meetingTitle: { name: "<b>Launch</b>" }, date: 28, time: null },
    EXEC_SUMMARY: { summary: "One text", keyTakeaways: [{ text: "A" }, 2, ["B"]], badges: ["New"], sufficient: "no" },
    DETAILED_SUMMARY: { topics: "Budget", conclusions: { title: "Wait" } },
    RISKS: { risks: [{ description: "Late", severity: "critical", kind: "blocker" }, "Dear"] },
  });
  // Sections that weren't made are left out and the numbers run on without a gap. An object gives
  // its `name`, `text` or `title`, a nested list appears as JSON, and tags stay as they are in
  // plain text.
  expect(summaryToPlainText(sectionOrder, results, "Launch", "Today").split("\n")).toEqual([
    ...["Launch", "Today", ""],
    ...["1. MEETING OVERVIEW", "-".repeat(40), "Meeting Title: <b>Launch</b>", "Date: 28", "Time: Not available"],
    ...["Participants Heard: Not available", "Others Referenced: Not available", ""],
    ...[
      "2. EXECUTIVE SUMMARY",
      "-".repeat(40),
      "New",
      "",
      "One text",
      "",
      "Key Takeaways:",
      "- A",
      "- 2",
      '- ["B"]',
      "",
    ],
    ...["3. DETAILED SUMMARY", "-".repeat(40), "1. Budget", "", "Conclusions:", "- Wait", ""],
    ...["4. RISKS AND BLOCKERS", "-".repeat(40), "Medium Severity:", "- [Blocker] Late", "- Dear", ""],
    "Made automatically from live captions, which can be wrong. Check what matters.",
  ]);
});

// An explicit `false` wins over a summary in the same answer: the recognized statements show and
// `Made up` must not.
it("says that too little was said when there is no summary", async () => {
  const { results } = await summaryBy({
    EXEC_SUMMARY: { sufficient: false, recognizedStatements: ["Hello"], summary: ["Made up"] },
  });
  const text = summaryToPlainText([{ key: "EXEC_SUMMARY", title: "Summary" }], results, "", "");
  expect(text).toContain("does not contain sufficient information");
  expect(text).toContain('Recognized Conversation:\n- "Hello"');
  expect(text).not.toContain("Made up");
});
