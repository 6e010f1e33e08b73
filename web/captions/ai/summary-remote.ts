/*
 * Sends a prompt and a conversation to the chat service together with the caller's place in the
 * room.
 */
import { inject, Service } from "@angular/core";
import { summaryCalls } from "../../../protocol/rest/summary-calls.ts";
import { Remote } from "../../core/rest/remote.ts";
import { RoomSession } from "../../room/client/session.ts";

const patience = 120_000;

/** The platform's chat service, or what stands in for it. */
@Service()
export class SummaryRemote extends Remote {
  readonly #session = inject(RoomSession);

  async getMeetingSummary(prompt: string, conversation: string, aiRequestId: string) {
    // The room's fields are spread last, so they would win over one of the same name.
    const question = { prompt, conversation, aiRequestId, ...this.#session.placeInRoom };
    return this.call(summaryCalls.getMeetingSummary, question, patience);
  }
}
