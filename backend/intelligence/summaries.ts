import { once } from "node:events";
import { Worker } from "node:worker_threads";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { summaryCalls } from "../../protocol/rest/summary-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { type Attempts, atMost } from "../attempts.ts";
import { expectTakesPart } from "../room/member.ts";
import type { RunningEvents } from "../room/platform.ts";
import type { Settings } from "../settings.ts";
import { LanguageService } from "./language-service.ts";

/** Meetings are summed up by the chat service that is set up, else by what people themselves said. */
export function summaryHandlers(
  { VIMO_AI_SERVICE: address, VIMO_AI_KEY: key, VIMO_AI_MODEL: model }: Settings,
  rooms: RunningEvents,
  attempts: Attempts,
): RestHandlers<typeof summaryCalls, UserRecord> {
  const service = address ? new LanguageService(address, key, model) : null;
  return {
    getMeetingSummary: ({ prompt, conversation, ...place }) => {
      const { room, person } = rooms.personOf(place);
      expectTakesPart(person);
      attempts.expect(`summaries of ${person.id} in ${room.id}`, { most: 60, within: 60_000 });
      return service ? service.answer(prompt, conversation) : answerBeside(prompt, conversation);
    },
  };
}

const inTurn = atMost(2);

/** A long transcript takes a moment to read: no meeting waits for that. */
const answerBeside = (prompt: string, conversation: string) =>
  inTurn(async () => {
    const workerData = { prompt, conversation };
    const worker = new Worker(new URL("./key-lines-worker.ts", import.meta.url), { workerData });
    const [text] = (await once(worker, "message")) as [string];
    return { text };
  });
