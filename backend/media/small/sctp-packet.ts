const commonHeader = 12;
const partHeader = 4;
/** Most bytes of a packet. Browsers keep below 1,200. */
const largestPacket = 1500;
const selectiveAcknowledgement = 3;
/** Where the parameters of a chunk begin, by the chunk's type. */
const parametersAt = new Map([
  [1, 20], // INIT
  [2, 20], // INIT ACK
  [4, 4], // HEARTBEAT
  [5, 4], // HEARTBEAT ACK
  [6, 4], // ABORT
  [9, 4], // ERROR
  [130, 4], // RE-CONFIG
]);

/** Whether the library for data channels can read a packet. Some lengths would send it in circles. */
export function isReadable(packet: Buffer) {
  const chunks = packet.length <= largestPacket && partsOf(packet.subarray(commonHeader));
  if (!chunks || acknowledged(chunks) > 0xffff) return false;
  return chunks.every((chunk) => {
    const start = parametersAt.get(chunk[0] ?? 0);
    return start === undefined || partsOf(chunk.subarray(start)) !== undefined;
  });
}

/** A packet's chunks, or a chunk's parameters. Each says its length in the last two of its first four bytes. */
function partsOf(bytes: Buffer) {
  const parts: Buffer[] = [];
  for (let at = 0; at + partHeader <= bytes.length;) {
    const length = bytes.readUInt16BE(at + 2);
    if (length < partHeader || at + length > bytes.length) return undefined;
    parts.push(bytes.subarray(at, at + length));
    at += Math.ceil(length / 4) * 4;
  }
  return parts;
}

/** How many packets the ranges of all acknowledgements name. */
function acknowledged(chunks: Buffer[]) {
  let sum = 0;
  for (const chunk of chunks)
    if (chunk[0] === selectiveAcknowledgement && chunk.length >= 16)
      for (let at = 16, left = chunk.readUInt16BE(12); left > 0 && at + 4 <= chunk.length; at += 4, left--)
        sum += Math.max(0, chunk.readUInt16BE(at + 2) - chunk.readUInt16BE(at) + 1);
  return sum;
}
