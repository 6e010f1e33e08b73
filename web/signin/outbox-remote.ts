/*
 * Fetches the user's mails with an empty request and unwraps the list from the reply.
 */
import { Service } from "@angular/core";
import { outboxCalls } from "../../protocol/rest/outbox-calls.ts";
import { Remote } from "../core/rest/remote.ts";

@Service()
export class OutboxRemote extends Remote {
  async getMails() {
    return (await this.call(outboxCalls.getMails, {})).mails;
  }
}
