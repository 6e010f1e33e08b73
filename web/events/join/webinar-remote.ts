/*
 * Sends an event's id and an access code through Remote's call, and returns what that gives.
 */
import { Service } from "@angular/core";
import { webinarCalls } from "../../../protocol/rest/webinar-calls.ts";
import { Remote } from "../../core/rest/remote.ts";

@Service()
export class WebinarRemote extends Remote {
  verifyAccessCode = (eventId: string, accessCode: string) =>
    this.call(webinarCalls.verifyAccessCode, { eventId, accessCode });
}
