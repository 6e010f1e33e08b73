import { Encoder, type Packet, PacketType } from "socket.io-parser";

const texts = new WeakMap<object, string>();
const itemTexts = new WeakMap<object, { fields: unknown[]; text: string }>();

/** Writes a part of an answer once, however many people of a room ask for it. */
export function writtenOnce<T extends object>(part: T) {
  texts.set(part, JSON.stringify(part));
  return part;
}

export const lettersOf = (written: object) => texts.get(written)?.length ?? 0;

/** A list of parts that `writtenOnce` has written: joined, not written again. */
export function listOfWritten<T extends object>(parts: T[]) {
  texts.set(parts, `[${parts.map((part) => texts.get(part)).join()}]`);
  return parts;
}

/** The same for a list that differs from reader to reader: an item is written again only when a field has changed. */
export function eachWrittenOnce<T extends object>(items: T[]) {
  texts.set(items, `[${items.map(textOfItem).join()}]`);
  return items;
}

function textOfItem(item: object) {
  const known = itemTexts.get(item);
  const fields: unknown[] = Object.values(item);
  if (known && areSame(known.fields, fields)) return known.text;
  const text = JSON.stringify(item);
  itemTexts.set(item, { fields, text });
  return text;
}

/** A plain loop, as whoever joins a hall waits for thousands of these. */
function areSame(ones: unknown[], others: unknown[]) {
  if (ones.length !== others.length) return false;
  for (let index = 0; index < ones.length; index++) if (ones[index] !== others[index]) return false;
  return true;
}

/** Writes answers and news. Parts that have been written before are taken as they are. */
export class AnswerEncoder extends Encoder {
  override encode(packet: Packet) {
    const { type, id = "", data } = packet;
    const parts = type === PacketType.ACK || type === PacketType.EVENT ? (data as unknown[]) : [];
    const text = textWithin(parts.at(-1), 2);
    if (text === undefined) return super.encode(packet);
    const before = parts.slice(0, -1).map((part) => `${JSON.stringify(part)},`);
    return [`${String(type)}${String(id)}[${before.join("")}${text}]`];
  }
}

/** The text of a value that has a written part at most this deep in it; undefined without one. */
function textWithin(whole: unknown, depth: number): string | undefined {
  if (!(whole instanceof Object)) return undefined;
  const known = texts.get(whole);
  if (known !== undefined || depth === 0 || Array.isArray(whole)) return known;
  const parts = Object.entries(whole).map(([name, part]) => ({ name, part, text: textWithin(part, depth - 1) }));
  if (parts.every(({ text }) => text === undefined)) return undefined;
  const fields = parts
    .filter(({ part }) => part !== undefined)
    .map(({ name, part, text }) => `${JSON.stringify(name)}:${text ?? JSON.stringify(part)}`);
  return `{${fields.join()}}`;
}
