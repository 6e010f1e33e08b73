import { Refusal } from "../refusal.ts";

/** A request of a page that its room refuses, with a code where the page acts on the reason. */
export class RoomRefusal extends Refusal {
  readonly errorCode: string | undefined;
  constructor(message: string, errorCode?: string) {
    super(message);
    this.errorCode = errorCode;
  }
}

export function refuse(message: string, errorCode?: string): never {
  throw new RoomRefusal(message, errorCode);
}
