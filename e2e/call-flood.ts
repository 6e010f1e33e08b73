// Sends the platform's calls all that they take, by nobody and by an account: from a thread of its own, beside whoever
// feels it.
import { parentPort, workerData } from "node:worker_threads";
import type { RestCall } from "../protocol/rest/call.ts";
import { everyCall } from "./every-call.ts";
import { largest } from "./largest.ts";

export interface CallFlood {
  url: string;
  token: string;
  /** Of this account. */
  event: { eventId: number; eventNumber: string };
  /** What is sent; all without it. */
  only?: string[];
}

/** They end what the others are sent to. */
const ending = ["logout", "deleteMyEventById"];
/** Of one kind at once. */
const most = { bytes: 20_000_000, times: 5 };
/** In the line that names a call, a server reads no more. */
const longestAddress = 12_000;

const { url, token, event, only } = workerData as CallFlood;

const fields = (bytes: number) =>
  `{${Array.from({ length: Math.min(100_000, bytes / 12) }, (_, index) => `"k${String(index)}":0`).join()}}`;
/** Names in a body what is there, so that there is something to do. */
const named = (key: string, value: unknown) => {
  if (!/^event(id|number)$/i.test(key)) return value;
  return typeof value === "number" ? event.eventId : event.eventNumber;
};
const forms: Record<string, (call: RestCall) => string> = {
  "as a text": ({ mostBytes }) => JSON.stringify("a".repeat(mostBytes - 2)),
  "as a list": ({ mostBytes }) => "[".repeat(mostBytes / 2) + "]".repeat(mostBytes / 2),
  "as many things": ({ mostBytes }) => `[${"{},".repeat(mostBytes / 3 - 2)}0]`,
  "as an object": ({ mostBytes }) => fields(mostBytes),
  "as it should be": ({ body, mostBytes }) => JSON.stringify(largest(body, mostBytes / 2), named).slice(0, mostBytes),
};

async function send({ method, path }: RestCall, body: string, authorization: string) {
  const address = url + path.replace(/:\w+/g, String(event.eventId));
  const answer = await (method === "POST"
    ? fetch(address, { method, body, headers: { authorization } })
    : fetch(`${address}?${encodeURIComponent(body.slice(0, longestAddress / 3))}`, {
        method,
        headers: { authorization },
      }));
  await answer.arrayBuffer();
}

for (const [name, call] of await everyCall())
  for (const [form, write] of Object.entries(forms)) {
    const kind = `${name} ${form}`;
    if (ending.includes(name) || (only && !only.includes(kind))) continue;
    const body = write(call);
    const times = Math.min(most.times, Math.ceil(most.bytes / call.mostBytes));
    parentPort?.postMessage(kind);
    for (const sender of ["", token])
      await Promise.all(Array.from({ length: times }, () => send(call, body, sender).catch(() => null)));
  }
parentPort?.postMessage(null);
