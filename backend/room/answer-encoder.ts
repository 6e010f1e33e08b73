import { Encoder, type Packet, PacketType } from "socket.io-parser";

const texts = new WeakMap<object, string>();

/** For a part of an answer that a whole room asks for: however many do, it is written once. */
export function writtenOnce<T extends object>(part: T) {
  texts.set(part, JSON.stringify(part));
  return part;
}

/** Writes answers, and takes the parts as they are that have been written before. */
export class AnswerEncoder extends Encoder {
  override encode(packet: Packet) {
    const [answer] = packet.type === PacketType.ACK ? (packet.data as object[]) : [];
    const fields = Object.entries(answer ?? {}) as [string, unknown][];
    const textOf = (part: unknown) => (part instanceof Object ? texts.get(part) : undefined);
    if (!fields.some(([, part]) => textOf(part))) return super.encode(packet);
    const written = fields.map(([name, part]) => `${JSON.stringify(name)}:${textOf(part) ?? JSON.stringify(part)}`);
    return [`${String(packet.type)}${String(packet.id)}[{${written.join()}}]`];
  }
}
