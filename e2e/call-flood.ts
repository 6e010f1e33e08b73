// Sends the platform as many calls as it takes, by nobody and by an account, from a thread of its own beside whoever
// feels it.
import { parentPort, workerData } from "node:worker_threads";
import type { RestCall } from "../protocol/rest/call.ts";
import { everyCall } from "./every-call.ts";
import { largest } from "./largest.ts";

export interface CallFlood {
  url: string;
  token: string;
  /** An event of this account. */
  event: { eventId: number; eventNumber: string };
  /** The names of the calls to send, or all if left out. */
  only?: string[];
}

/** Calls that would end what the others need. */
const ending = ["logout", "deleteMyEventById"];
/** Bytes and number of calls of one kind that are under way at once. */
const most = { bytes: 20_000_000, times: 5 };
/** Most letters that a server reads of the line that names a call. */
const longestAddress = 12_000;

const { url, token, event, only } = workerData as CallFlood;

const fields = (bytes: number) =>
  `{${Array.from({ length: Math.min(100_000, bytes / 12) }, (_, index) => `"k${String(index)}":0`).join()}}`;
/** Puts the event's own ids into a body, so that there is something to do. */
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
