import { Decoder, type Packet } from "socket.io-parser";
import { type RoomRequest, usualLimits } from "../../protocol/room/message.ts";
import { roomRequests } from "../../protocol/room/room.ts";
import { Refusal } from "../refusal.ts";

export const limitsOf = (name: string) =>
  (Object.hasOwn(roomRequests, name) ? (roomRequests as Record<string, RoomRequest>)[name]?.limits : null) ??
  usualLimits;

/** Letters of the longest request there is. */
export const mostLetters = Math.max(...Object.values<RoomRequest>(roomRequests).map(({ limits }) => limits.letters));

/** How a request begins: "2", perhaps a namespace's name, the number of its answer, and the request's own name. */
const beginning = /^2(?:\/\w{1,50},)?\d{0,15}\["(\w{1,100})"/;
const tooLong = new Refusal("This is too long to be sent. Make it shorter.", 413, { code: "TOO_LONG" });

/** What a connection may send within ten seconds, more than any page does: just reading it would hold up all others. */
const most = { messages: 5000, letters: 20_000_000 };

/** Looks at how long a request is before reading it. For one that is too long, the payload is its refusal. */
export class RequestDecoder extends Decoder {
  #countedFrom = 0;
  #messages = 0;
  #letters = 0;

  constructor() {
    super({ maxAttachments: 0 }); // rooms need no bytes, and whoever announces some could let us wait for them
  }

  /** Reads a message. Refusing it ends the connection; pages come back by themselves. */
  protected override decodeString(sent: string): Packet {
    this.#count(sent.length);
    if (sent.length <= usualLimits.letters) return super.decodeString(sent);
    const [start, name = ""] = beginning.exec(sent) ?? [];
    if (start === undefined) throw new Error("Only requests may be this long");
    if (sent.length <= limitsOf(name).letters) return super.decodeString(sent);
    return { ...super.decodeString(`${start}]`), data: [name, tooLong] };
  }

  #count(letters: number) {
    const now = performance.now();
    if (now - this.#countedFrom > 10_000) {
      this.#countedFrom = now;
      this.#messages = this.#letters = 0;
    }
    this.#messages++;
    this.#letters += letters;
    if (this.#messages > most.messages || this.#letters > most.letters) throw new Error("Too much at once");
  }
}
