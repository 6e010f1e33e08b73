/** The fields of a packet that are read. They point into the buffer it came in. */
export interface RtpPacket {
  marker: boolean;
  payloadType: number;
  sequenceNumber: number;
  timestamp: number;
  ssrc: number;
  extensions: { id: number; value: Buffer }[];
  payload: Buffer;
}

export function readRtp(packet: Buffer): RtpPacket | undefined {
  if (packet.length < 12) return undefined;
  const [flags = 0, type = 0] = packet;
  if (flags >>> 6 !== 2) return undefined;
  // Each contributing source adds four bytes after the fixed twelve.
  let start = 12 + (flags & 0x0f) * 4;
  let extensions: RtpPacket["extensions"] = [];
  if (flags & 0x10) {
    if (start + 4 > packet.length) return undefined;
    const profile = packet.readUInt16BE(start);
    // The length counts words of four bytes. An end past the packet is not caught here but by the
    // check of `start` below.
    const end = start + 4 + packet.readUInt16BE(start + 2) * 4;
    extensions = readExtensions(packet.subarray(start + 4, end), profile);
    start = end;
  }
  // The last byte of the padding tells its length, itself included.
  const end = packet.length - (flags & 0x20 ? (packet.at(-1) ?? 0) : 0);
  if (start > packet.length || end < start) return undefined;
  return {
    marker: (type & 0x80) !== 0,
    payloadType: type & 0x7f,
    sequenceNumber: packet.readUInt16BE(2),
    timestamp: packet.readUInt32BE(4),
    ssrc: packet.readUInt32BE(8),
    extensions,
    payload: packet.subarray(start, end),
  };
}

function readExtensions(block: Buffer, profile: number) {
  const extensions: RtpPacket["extensions"] = [];
  // In the short form one byte holds both id and length. The other form, 0x1000 to 0x100f, spends
  // a byte on each.
  const short = profile === 0xbede;
  if (!short && profile >>> 4 !== 0x100) return extensions;
  for (let at = 0; at < block.length;) {
    const first = block[at] ?? 0;
    // Zero bytes are padding between or after the elements.
    if (first === 0) {
      at++;
      continue;
    }
    const id = short ? first >>> 4 : first;
    // The short form stores the length minus one, so 0xa0 means id 10 with one byte.
    const length = short ? (first & 0x0f) + 1 : (block[at + 1] ?? 0);
    at += short ? 1 : 2;
    if ((short && id === 15) || at + length > block.length) break;
    extensions.push({ id, value: block.subarray(at, at + length) });
    at += length;
  }
  return extensions;
}

/**
 * Writes the short form only, so ids must lie between 1 and 14 and values must have 1 to 16 bytes.
 * Id 10 with the value 7f becomes be de 00 01 a0 7f 00 00.
 */
export function writeExtensions(extensions: RtpPacket["extensions"]) {
  if (!extensions.length) return Buffer.alloc(0);
  const length = extensions.reduce((sum, { value }) => sum + 1 + value.length, 0);
  // Rounded up to whole words. `Buffer.alloc` fills with zeros, which readers skip as padding.
  const block = Buffer.alloc(4 + Math.ceil(length / 4) * 4);
  block.writeUInt16BE(0xbede, 0);
  block.writeUInt16BE((block.length - 4) / 4, 2);
  let at = 4;
  for (const { id, value } of extensions) {
    block[at++] = (id << 4) | (value.length - 1);
    at += value.copy(block, at);
  }
  return block;
}
