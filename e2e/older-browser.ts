import type { BrowserContext } from "@playwright/test";

/** Features that at least one browser of `.browserslistrc` lacks, by the object that has them. */
const young = {
  AbortSignal: "any",
  Array: "fromAsync",
  "ArrayBuffer.prototype": "transfer transferToFixedLength",
  "Blob.prototype": "bytes",
  "Document.prototype": "caretPositionFromPoint",
  "OffscreenCanvasRenderingContext2D.prototype": "reset",
  Error: "isError",
  "Iterator.prototype": "drop every filter find flatMap forEach map reduce some take toArray",
  Map: "groupBy",
  "Map.prototype": "getOrInsert getOrInsertComputed",
  Math: "f16round sumPrecise",
  Object: "groupBy",
  "PointerEvent.prototype": "getCoalescedEvents",
  Promise: "try withResolvers",
  RegExp: "escape",
  "Response.prototype": "bytes",
  "Set.prototype": "difference intersection isDisjointFrom isSubsetOf isSupersetOf symmetricDifference union",
  URL: "canParse parse",
  Uint8Array: "fromBase64 fromHex",
  "Uint8Array.prototype": "setFromBase64 setFromHex toBase64 toHex",
  "WeakMap.prototype": "getOrInsert getOrInsertComputed",
  globalThis: "AsyncDisposableStack DisposableStack Float16Array Iterator Temporal", // named after these
};

/** Removes from all pages and workers what the oldest browsers lack. `first` is a script that workers begin with. */
export async function growOld(context: BrowserContext, first: string) {
  await context.addInitScript(
    ({ young, first }) => {
      type Owner = Record<string, object | undefined>;
      const forget = (young: Record<string, string>) => {
        for (const [place, names] of Object.entries(young)) {
          let owner: object | undefined = globalThis;
          for (const name of place.split(".")) owner = (owner as Owner | undefined)?.[name];
          for (const name of names.split(" ")) if (owner) Reflect.deleteProperty(owner, name);
        }
        Reflect.deleteProperty(ReadableStream.prototype, Symbol.asyncIterator);
      };
      forget(young);
      const addressOf = (script: string) => URL.createObjectURL(new Blob([script], { type: "text/javascript" }));
      // Such a worker has no address, so it needs the platform's files by their whole address.
      const ask = `const ask = fetch; globalThis.fetch = (file, how) => ask(new URL(file, "${location.origin}"), how);`;
      const before = addressOf(`${first} (${String(forget)})(${JSON.stringify(young)}); ${ask}`);
      globalThis.Worker = class extends Worker {
        constructor(address: string | URL, options?: WorkerOptions) {
          const own = new URL(address, location.href).href;
          const isModule = options?.type === "module";
          super(isModule ? addressOf(`import "${before}"; import "${own}";`) : address, options);
        }
      };
    },
    { young, first },
  );
}
