/*
 * Fetches the mails for the outbox page as a typed REST call.
 */
import { Service } from "@angular/core";
import { outboxCalls } from "../../../protocol/rest/outbox-calls.ts";
import { Remote } from "../../core/rest/remote.ts";

@Service()
export class OutboxRemote extends Remote {
  getMails = () => this.call(outboxCalls.getMails, {});
}
