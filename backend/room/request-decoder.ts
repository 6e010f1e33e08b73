import { Decoder, type Packet } from "socket.io-parser";
import { type RoomRequest, usualLimits } from "../../protocol/room/message.ts";
import { roomRequests } from "../../protocol/room/room.ts";
import { Refusal } from "../refusal.ts";

export const limitsOf = (name: string) =>
  (Object.hasOwn(roomRequests, name) ? (roomRequests as Record<string, RoomRequest>)[name]?.limits : null) ??
  usualLimits;

/** No request is longer, in letters. */
export const mostLetters = Math.max(...Object.values<RoomRequest>(roomRequests).map(({ limits }) => limits.letters));

/** "2" for a request, perhaps the name of a namespace, the number of the answer, and the request's own name. */
const beginning = /^2(?:\/\w{1,50},)?\d{0,15}\["(\w{1,100})"/;
const tooLong = new Refusal("This is too long to be sent. Make it shorter.", 413, { code: "TOO_LONG" });

/** More than any page sends in ten seconds: only to read it would hold up all others. */
const most = { messages: 5000, letters: 20_000_000 };

/** Looks at how long a request is before it is read. One that is too long arrives with its refusal as payload. */
export class RequestDecoder extends Decoder {
  #countedFrom = 0;
  #messages = 0;
  #letters = 0;

  constructor() {
    super({ maxAttachments: 0 }); // rooms need no bytes, and who announces some could let us wait for them
  }

  /** What this refuses costs its sender the connection. Pages come back by themselves. */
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
