import { once } from "node:events";
import { Worker } from "node:worker_threads";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { summaryCalls } from "../../protocol/rest/summary-calls.ts";
import { taskOf } from "../../protocol/summary-prompt.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Accounts } from "../accounts/accounts.ts";
import { atMost } from "../brakes/at-most.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { Shares } from "../brakes/shares.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { Settings } from "../settings.ts";
import { answerWithoutModel, readsConversation } from "./key-lines.ts";
import { LanguageService } from "./language-service.ts";

const hour = 60 * 60_000;
/**
 * Limits in letters. Sixty people who each have an hour's meeting summed up send 40 million. An event's guests pay with
 * their part of the host's limit, and the host with a part of the platform's.
 */
const [ofHost, ofPlatform] = [
  { all: 160_000_000, within: hour },
  { all: 1_000_000_000, within: hour },
];

interface SummaryParts {
  settings: Settings;
  runningEvents: RunningEvents;
  attempts: Attempts;
  accounts: Pick<Accounts, "isProved">;
}

/**
 * Sums up meetings by the chat service that is set up, or by what people said. The service costs money, so it is only
 * for events whose host is known, and counts as theirs.
 */
export function summaryHandlers({
  settings,
  runningEvents,
  attempts,
  accounts,
}: SummaryParts): RestHandlers<typeof summaryCalls, UserRecord> {
  const { VIMO_AI_SERVICE: address, VIMO_AI_KEY: key, VIMO_AI_MODEL: model } = settings;
  const service = address ? new LanguageService(address, key, model) : null;
  /** What is being answered or waits for it, in letters. */
  const asked = new Shares(60_000_000);
  return {
    getMeetingSummary: async ({ prompt, conversation, ...place }, _, sender) => {
      const { room, person } = runningEvents.personOf(place);
      attempts.expectOf(person, "summaries", { most: 60, within: 60_000 });
      const userId = room.event.userId ?? 0;
      const letters = prompt.length + conversation.length;
      return asked.use(attempts.payerOf(sender), letters, async () => {
        if (!service) return answerBeside(room.id, prompt, conversation);
        if (!accounts.isProved(userId)) return answerBeside(room.id, prompt, conversation, unprovedHost);
        const host = `host ${String(userId)}`;
        attempts.expectFrom(sender, `letters summed up for ${host}`, ofHost, letters);
        attempts.expectFrom(attempts.askerOf(userId), "letters summed up", ofPlatform, letters);
        return service.answer(prompt, conversation);
      });
    },
  };
}

const unprovedHost = "An AI writes summaries once the host has verified their email address.";

const inTurn = atMost(2);
/** Milliseconds after which a summary is given up. A day's talk takes one second. */
const longest = 20_000;

/** Answers in a thread of its own, as a long transcript takes a moment to read and meetings can't wait for that. */
async function answerBeside(roomId: string, prompt: string, conversation: string, note = "") {
  if (!readsConversation(taskOf(prompt))) return { text: answerWithoutModel(prompt, "") };
  return inTurn(roomId, async () => {
    const workerData = { prompt, conversation, note };
    const worker = new Worker(new URL("./key-lines-worker.ts", import.meta.url), { workerData });
    const signal = AbortSignal.timeout(longest);
    try {
      const [text] = (await once(worker, "message", { signal })) as [string];
      return { text };
    } catch (error) {
      throw signal.aborted ? new Refusal("There is too much here to sum up", 413) : error;
    } finally {
      void worker.terminate();
    }
  });
}
