/**
 * Adds a description to the model that finds people in a picture. Its runtime asks which numbers stand for black and
 * white, and the model comes without that. A model is a FlatBuffer: a root table whose fields point to others further
 * on. This puts another root in front, which points to the old one's fields, and to one more buffer and entry.
 */
export function withDescription(model: Uint8Array): Uint8Array<ArrayBuffer> {
  const old = new DataView(model.buffer, model.byteOffset, model.byteLength);
  const root = old.getUint32(0, true);
  const fieldTable = root - old.getInt32(root, true);
  const follow = (at: number) => at + old.getUint32(at, true);
  const field = (index: number) => {
    const place = fieldTable + 4 + 2 * index;
    const offset = place < fieldTable + old.getUint16(fieldTable, true) ? old.getUint16(place, true) : 0;
    return offset ? follow(root + offset) : undefined;
  };
  const entries = (vector: number | undefined) =>
    vector === undefined
      ? []
      : Array.from({ length: old.getUint32(vector, true) }, (_, index) => ({ old: follow(vector + 4 + 4 * index) }));
  const kept = (index: number) => {
    const at = field(index);
    return at === undefined ? undefined : { old: at };
  };

  const buffers = entries(field(modelField.buffers));
  const entry: Value = { table: [{ text: "TFLITE_METADATA" }, buffers.length] };
  const fields: (Value | undefined)[] = [old.getUint32(root + old.getUint16(fieldTable + 4, true), true)];
  for (const index of [modelField.operatorCodes, modelField.subgraphs, modelField.description])
    fields[index] = kept(index);
  fields[modelField.buffers] = { list: [...buffers, { table: [{ bytes: description() }] }] };
  fields[modelField.metadata] = { list: [...entries(field(modelField.metadata)), entry] };

  const front = write({ table: fields }, "TFL3", frontLength);
  const described = new Uint8Array(frontLength + model.length);
  described.set(front);
  described.set(model, frontLength);
  return described;
}

const modelField = { operatorCodes: 1, subgraphs: 2, description: 3, buffers: 4, metadata: 6 };
/** The length of the new part: a multiple of every alignment in the model's own data. */
const frontLength = 16_384;

/** The description: colours are numbers from 0 to 1, so 0 is subtracted and the rest divided by 255. */
function description() {
  const normalization: Value = { table: [{ floats: [0] }, { floats: [255] }] };
  const rgbImage: Value = { table: [2, { table: [1] }] };
  const input: Value = {
    table: [undefined, undefined, undefined, rgbImage, { list: [{ table: [1, normalization] }] }],
  };
  const output: Value = { table: [{ text: "person" }] };
  const subgraph: Value = { table: [undefined, undefined, { list: [input] }, { list: [output] }] };
  return write({ table: [{ text: "person" }, undefined, undefined, { list: [subgraph] }] }, "M001", 1024);
}

type Value =
  | number
  | { old: number }
  | { text: string }
  | { bytes: Uint8Array }
  | { floats: number[] }
  | { list: Value[] }
  | { table: (Value | undefined)[] };

function write(root: Value, identifier: string, length: number) {
  const bytes = new Uint8Array(length);
  const view = new DataView(bytes.buffer);
  let end = 8;
  bytes.set(new TextEncoder().encode(identifier), 4);

  const take = (size: number, alignment = 4) => {
    const start = Math.ceil(end / alignment) * alignment;
    end = start + size;
    if (end > length) throw new RangeError("The model has more parts than there is room for");
    return start;
  };
  const vector = (count: number, size: number) => {
    const start = take(4 + size);
    view.setUint32(start, count, true);
    return start;
  };
  const refer = (at: number, value: Value) => {
    if (typeof value === "number") view.setUint32(at, value, true);
    else view.setUint32(at, ("old" in value ? length + value.old : place(value)) - at, true);
  };
  const place = (value: Exclude<Value, number | { old: number }>): number => {
    if ("text" in value) {
      const text = new TextEncoder().encode(value.text);
      const start = vector(text.length, text.length + 1);
      bytes.set(text, start + 4);
      return start;
    }
    if ("bytes" in value) {
      take(12, 16); // so that what follows the count is aligned to 16
      const start = vector(value.bytes.length, value.bytes.length);
      bytes.set(value.bytes, start + 4);
      return start;
    }
    if ("floats" in value) {
      const start = vector(value.floats.length, 4 * value.floats.length);
      value.floats.forEach((float, index) => view.setFloat32(start + 4 + 4 * index, float, true));
      return start;
    }
    if ("list" in value) {
      const start = vector(value.list.length, 4 * value.list.length);
      value.list.forEach((item, index) => refer(start + 4 + 4 * index, item));
      return start;
    }
    const { table } = value;
    const offsets = take(4 + 2 * table.length);
    const start = take(4 + 4 * table.length);
    view.setUint16(offsets, 4 + 2 * table.length, true);
    view.setUint16(offsets + 2, 4 + 4 * table.length, true);
    view.setInt32(start, start - offsets, true);
    table.forEach((item, index) => {
      if (item === undefined) return;
      view.setUint16(offsets + 4 + 2 * index, 4 + 4 * index, true);
      refer(start + 4 + 4 * index, item);
    });
    return start;
  };

  refer(0, root);
  return bytes;
}
