import * as v from "valibot";
import type { Acknowledgement } from "../../protocol/room/message.ts";

/** A request of a page that its room refuses, with a code where the page acts on the reason. */
class RoomRefusal extends Error {
  readonly errorCode: string | undefined;
  constructor(message: string, errorCode?: string) {
    super(message);
    this.errorCode = errorCode;
  }
}

export function refuse(message: string, errorCode?: string): never {
  throw new RoomRefusal(message, errorCode);
}

export function expectValid<Schema extends v.GenericSchema>(schema: Schema, sent: unknown): v.InferOutput<Schema> {
  const checked = v.safeParse(schema, sent);
  return checked.success ? checked.output : refuse(checked.issues[0].message, "MALFORMED");
}

/** What a failed request is answered with. Only a refusal tells its reason. */
export function refusalOf(error: unknown, request: string): Acknowledgement {
  if (error instanceof RoomRefusal)
    return { success: false, error: error.message, ...(error.errorCode && { errorCode: error.errorCode }) };
  console.error(`room: ${request}`, error);
  return { success: false, error: "The event could not do this." };
}
