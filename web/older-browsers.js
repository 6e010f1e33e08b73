// Functions that the page and its packages need and that browsers of .browserslistrc lack. For workers, too.
URL.parse ??= (address, base) => {
  try {
    return new URL(address, base);
  } catch {
    return null;
  }
};

URL.canParse ??= (address, base) => URL.parse(address, base) !== null;

Map.groupBy ??= (items, keyOf) => {
  const groups = new Map();
  let index = 0;
  for (const item of items) {
    const key = keyOf(item, index++);
    // Keys are compared as a Map does, so 1 and "1" make two groups here.
    if (groups.has(key)) groups.get(key).push(item);
    else groups.set(key, [item]);
  }
  return groups;
};

// Property names are strings, so here 1 and "1" fall into one group.
Object.groupBy ??= (items, keyOf) =>
  Object.fromEntries(Map.groupBy(items, (item, index) => String(keyOf(item, index))));

Promise.withResolvers ??= () => {
  const parts = {};
  // The executor runs at once, so resolve and reject are in parts before it is returned.
  parts.promise = new Promise((resolve, reject) => Object.assign(parts, { resolve, reject }));
  return parts;
};

AbortSignal.any ??= (signals) => {
  const controller = new AbortController();
  const { signal } = controller;
  for (const each of signals) {
    if (each.aborted) controller.abort(each.reason);
    // Tying each listener to the joint signal removes them all once one source aborts, and adds
    // none if it already has.
    each.addEventListener("abort", () => controller.abort(each.reason), { signal });
  }
  return signal;
};

ArrayBuffer.prototype.transferToFixedLength ??= function (length = this.byteLength) {
  const bytes = new Uint8Array(length);
  // A shorter length cuts the end off; a longer one leaves zeros: 4 bytes with length 6 end in two
  // zeros.
  bytes.set(new Uint8Array(this).subarray(0, length));
  return bytes.buffer;
};

// Lines have fewer points then. Workers have no pointer.
if (globalThis.PointerEvent) PointerEvent.prototype.getCoalescedEvents ??= () => [];
