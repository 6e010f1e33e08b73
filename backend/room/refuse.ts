import * as v from "valibot";
import type { Acknowledgement } from "../../protocol/room/message.ts";
import { Refusal } from "../refusal.ts";

/** Refuses a page's request, with a code if the page acts on the reason. */
export function refuse(message: string, code?: string): never {
  throw new Refusal(message, 400, code ? { code } : undefined);
}

export function expectValid<Schema extends v.GenericSchema>(schema: Schema, sent: unknown): v.InferOutput<Schema> {
  if (sent instanceof Refusal) throw sent; // its text was too long to be read
  const checked = v.safeParse(schema, sent);
  return checked.success ? checked.output : refuse(checked.issues[0].message, "MALFORMED");
}

/** The answer to a failed request. Only a refusal tells its reason. */
export function refusalOf(error: unknown, request: string): Acknowledgement {
  if (error instanceof Refusal) {
    const { code: errorCode, ...details } = { code: undefined, ...error.details };
    return { success: false, error: error.message, ...(errorCode && { errorCode, details }) };
  }
  console.error(`room: ${request}`, error);
  return { success: false, error: "The event could not do this. Try again", errorCode: "FAILED" };
}
