/** Whether a packet begins a picture that can be decoded without earlier ones. */
export function startsKeyFrame(mimeType: string, payload: Buffer) {
  return mimeType.toLowerCase() === "video/h264" ? startsH264KeyFrame(payload) : startsVp8KeyFrame(payload);
}

function startsVp8KeyFrame(payload: Buffer) {
  const [descriptor = 0] = payload;
  const frame = payload[vp8DescriptorLength(payload)];
  return (descriptor & 0x17) === 0x10 && frame !== undefined && (frame & 1) === 0;
}

const nal = { sequenceParameters: 7, group: 24 };

/** Whether a packet begins a key frame. Browsers send its parameters right before it, alone or grouped with it. */
function startsH264KeyFrame(payload: Buffer) {
  const type = (payload[0] ?? 0) & 0x1f;
  if (type !== nal.group) return type === nal.sequenceParameters;
  for (let at = 1; at + 2 < payload.length; at += 2 + payload.readUInt16BE(at))
    if (((payload[at + 2] ?? 0) & 0x1f) === nal.sequenceParameters) return true;
  return false;
}

/** A packet without its picture number, which would jump at a change of layers. Receivers do well without it. */
export function withoutPictureNumbers(payload: Buffer) {
  const length = vp8DescriptorLength(payload);
  if (length === 1 || length >= payload.length) return payload;
  const shortened = Buffer.from(payload.subarray(length - 1));
  shortened[0] = (payload[0] ?? 0) & 0x7f;
  return shortened;
}

function vp8DescriptorLength(payload: Buffer) {
  const [flags = 0, extended = 0, pictureId = 0] = payload;
  if (!(flags & 0x80)) return 1;
  let length = 2;
  if (extended & 0x80) length += pictureId & 0x80 ? 2 : 1;
  if (extended & 0x40) length++;
  if (extended & 0x30) length++;
  return length;
}
