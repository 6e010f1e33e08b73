import { createServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, it, onTestFinished, vi } from "vitest";
import { spokenLine, taskLine } from "../../protocol/summary-prompt.ts";
import { Attempts } from "../brakes/attempts.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import { settingsOf } from "../settings.ts";
import { answerWithoutModel } from "./key-lines.ts";
import { LanguageService } from "./language-service.ts";
import { summaryHandlers } from "./summaries.ts";

const topics = ["launch", "budget", "migration", "onboarding", "design", "training", "newsletter"];
/**
 * Seven topics come back in six lines each, from 00:10 to 06:10, with two speakers in turn. That
 * is the 6 minutes expected below, and more than the 20 sentences that a summary needs.
 */
const conversation = Array.from({ length: 42 }, (_, index) => {
  const topic = topics[index % 7] ?? "";
  const text = `Our ${topic} needs a decision about part ${String(index)} of the ${topic} plan.`;
  return spokenLine(`0${String(Math.floor(index / 6))}:10`, index % 2 ? "Ana" : "Bo", text);
}).join("\n");
const ask = (task: string, lines: string) =>
  JSON.parse(answerWithoutModel(`${taskLine(task)}\n…`, lines)) as Record<string, string[]>;

it("sums up in people's own words, and says that no AI did", () => {
  const { summary, keyTakeaways = [], badges } = ask("EXEC_SUMMARY", conversation);
  expect(summary).toEqual(["2 people spoke for 6 minutes."]);
  // 42 / 40 rounds to 1, which is raised to the minimum of five.
  expect(keyTakeaways).toHaveLength(5);
  for (const quote of keyTakeaways) expect(conversation).toContain(/“(.+)”/.exec(quote)?.[1]);
  expect(badges).toEqual([{ label: "Picked from the transcript, no AI", tone: "info" }]);
  // No function answers this task, so the answer is empty rather than an error.
  expect(ask("RISKS", conversation)).toEqual({});
});

it("says that little was said", () => {
  // None has five different words, so this also checks that short sentences are used when there is
  // nothing else.
  const few = ["Can you hear me?", "Yes, I can.", "Let us begin."];
  expect(ask("EXEC_SUMMARY", few.map((text) => spokenLine("00:01", "Ana", text)).join("\n"))).toEqual({
    sufficient: false,
    recognizedStatements: few,
  });
  expect(ask("EXEC_SUMMARY", "")).toEqual({ sufficient: false, recognizedStatements: [] });
});

it("isn't held up by sentences without an end", () => {
  // Numbers in base 36 serve as words. The starts are 100,000 apart and each sentence has 40,000
  // words, so no word comes back, and without an end mark each line stays one huge sentence.
  const sentence = (first: number) =>
    Array.from({ length: 40_000 }, (_, index) => (first + index).toString(36)).join(" ");
  const lines = [1, 2, 3, 4, 5, 6].map((number) => spokenLine("00:01", "Ana", sentence(number * 100_000)));
  const began = performance.now();
  ask("EXEC_SUMMARY", lines.join("\n"));
  expect(performance.now() - began).toBeLessThan(15_000);
});

it("reads long transcripts beside the meetings, and says for whom there is more", async () => {
  const person = { id: "ana00000", isViewer: false };
  const runningEvents = {
    personOf: () => ({ room: { id: "100", event: { userId: 1 } }, person }),
  } as unknown as RunningEvents;
  // A service is set up, but the host isn't proved, so the answer has to come from the worker
  // thread and nothing is sent to this address.
  const { getMeetingSummary } = summaryHandlers({
    settings: settingsOf({ VIMO_AI_SERVICE: "http://127.0.0.1:9/v1" }),
    runningEvents,
    attempts: new Attempts(),
    accounts: { isProved: () => false },
  });
  const question = { prompt: taskLine("EXEC_SUMMARY"), conversation, aiRequestId: "one" };
  const caller = { eventId: "100", peerId: "ana00000", secret: "" };
  const { text } = await getMeetingSummary({ ...question, ...caller }, null, { token: "", network: "", userId: null });
  // Must be the same words as `unprovedHost` in the handler's module, which doesn't export them.
  const note = "An AI writes summaries once the host has verified their email address.";
  expect(text).toBe(answerWithoutModel(question.prompt, conversation, note));
  // The comparison above would also hold if both answers left the note out.
  expect(text).toContain(note);
});

it("lets a guest use up no more than their part of what a host pays for", async () => {
  const reply = { choices: [{ message: { content: "{}" } }] };
  // Makes a new response for each call, as a body can be read only once. It is restored afterwards
  // because later tests need the real `fetch`.
  const service = vi.spyOn(globalThis, "fetch").mockImplementation(() => Promise.resolve(Response.json(reply)));
  onTestFinished(() => service.mockRestore());
  const { getMeetingSummary } = summaryHandlers({
    settings: settingsOf({ VIMO_AI_SERVICE: "http://127.0.0.1:9/v1" }),
    runningEvents: { personOf: () => ({ room: { event: { userId: 1 } }, person: {} }) } as unknown as RunningEvents,
    attempts: new Attempts(),
    accounts: { isProved: () => true },
  });
  // 200 of these are 280 million letters, more than the 160 million an hour that count for one
  // host, so the flood must be refused before it ends.
  const question = { prompt: "", conversation: "x".repeat(1_400_000), aiRequestId: "one" };
  const ask = async (userId: number | null, network: string) =>
    getMeetingSummary({ ...question, eventId: "100", peerId: "", secret: "" }, null, { token: "", network, userId });
  const flood = async () => {
    // One after another, so that only 1.4 million letters are being answered at a time and the
    // limit on what is under way stays far off.
    for (let time = 0; time < 200; time++) await ask(null, "10.0.0.1");
  };
  await expect(flood()).rejects.toMatchObject({ status: 429 });
  // User 1 owns the event. The guest shares this network, yet must not have used up what the host
  // has left.
  await expect(ask(1, "10.0.0.1"), "the host").resolves.toBeTruthy();
  await expect(ask(null, "10.0.0.2"), "another guest").resolves.toBeTruthy();
});

/**
 * Port 0 lets the system pick a free one, and `unref` keeps the server from holding up the end of
 * the process. The address ends with a slash to check that it is dropped.
 */
async function modelThat(answer: RequestListener) {
  const server = createServer(answer);
  await new Promise<void>((ready) => server.listen(0, "127.0.0.1", ready));
  server.unref();
  return new LanguageService(
    `http://127.0.0.1:${String((server.address() as AddressInfo).port)}/v1/`,
    "secret",
    "small",
  );
}

it("asks a chat service", async () => {
  let asked = "";
  // Collects path, key and body in one string, so the comparison below also depends on the order
  // of the JSON's fields.
  const service = await modelThat((request, response) => {
    asked = `${request.url ?? ""} ${request.headers.authorization ?? ""} `;
    request.on("data", (part) => (asked += String(part)));
    request.on("end", () =>
      response.end(
        JSON.stringify({
          choices: [{ message: { content: "{}" } }],
          usage: { prompt_tokens: 5, total_tokens: "many" },
        }),
      ),
    );
  });
  // The missing count and the one that is a word become 0, and the good one stays.
  expect(await service.answer("Sum up", "Hello")).toEqual({
    text: "{}",
    usage: { promptTokens: 5, completionTokens: 0, totalTokens: 0 },
  });
  expect(asked).toBe(
    '/v1/chat/completions Bearer secret {"model":"small","messages":[{"role":"system","content":"Sum up"},{"role":"user","content":"Hello"}]}',
  );
});

// The third case is valid JSON and fails only the check of its shape; the others fail while the
// answer is read. The last sends ten times the letters allowed. All must end in a 502 with words
// for people, without the service's own text.
it.each<[string, RequestListener]>([
  ["fails", (_, response) => response.writeHead(500).end("secret details")],
  ["breaks off", (_, response) => response.write("{", () => response.destroy())],
  ["says something else", (_, response) => response.end('{"choices": []}')],
  ["never ends", (_, response) => response.end("x".repeat(10_000_000))],
])("tells in words when the service %s", async (_, answer) => {
  // Keeps the causes that `notAnswered` logs out of the test's output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  const service = await modelThat(answer);
  await expect(service.answer("", "")).rejects.toMatchObject({
    status: 502,
    message: expect.stringContaining("language"),
  });
});
