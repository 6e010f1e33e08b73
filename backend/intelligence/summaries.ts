import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { summaryCalls } from "../../protocol/rest/summary-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Attempts } from "../attempts.ts";
import { expectTakesPart } from "../room/member.ts";
import type { RunningEvents } from "../room/platform.ts";
import type { Settings } from "../settings.ts";
import { answerWithoutModel } from "./key-lines.ts";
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
      return service ? service.answer(prompt, conversation) : { text: answerWithoutModel(prompt, conversation) };
    },
  };
}
