import * as v from "valibot";
import { flag } from "../enumerations.ts";
import { anyone } from "./call.ts";

export const webinarCalls = {
  /** `eventId` is the event's number. */
  verifyAccessCode: anyone(
    "POST /webinar/verifyAccessCode",
    { eventId: v.pipe(v.string(), v.trim()), accessCode: v.pipe(v.string(), v.trim()) },
    { valid: v.boolean(), isPresenter: v.optional(flag) },
  ),
};
