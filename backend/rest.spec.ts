/*
 * Serves a few made-up calls through `serveCalls` and checks how requests become fields, how
 * refusals become answers, and how answers are kept, shared and packed. Requests go straight to
 * the Hono app, so each passes an `incoming` object in place of Node's request. Tests share the
 * counter `made`, so the test that expects numbers from 1 must run before the one that shows
 * pages.
 */
import { DatabaseSync } from "node:sqlite";
import { setImmediate } from "node:timers/promises";
import { gunzipSync } from "node:zlib";
import { Hono } from "hono";
import * as v from "valibot";
import { expect, it } from "vitest";
import { anyone } from "../protocol/rest/call.ts";
import type { Accounts } from "./accounts/accounts.ts";
import { Answers } from "./answers.ts";
import { Attempts } from "./brakes/attempts.ts";
import { Refusal } from "./refusal.ts";
import { answerError, serveCalls } from "./rest.ts";

/**
 * `number` arrives as text in the path, so the calls work only if it is turned into the type that
 * the schema expects.
 */
const choice = { poll: v.string(), number: v.number() };
const calls = {
  read: anyone("GET /poll/:poll/:number", { ...choice, isShort: v.optional(v.boolean()) }, { asked: v.unknown() }),
  change: anyone(
    "POST /poll/:poll/:number",
    { ...choice, text: v.string() },
    { asked: v.unknown() },
    { mostBytes: 1_000_000 },
  ),
  forget: anyone("DELETE /poll/:poll/:number", choice),
  make: anyone("POST /poll", { text: v.string() }, { number: v.number() }, { once: true }),
  show: anyone("GET /page/:name", { name: v.string() }, { text: v.string() }, { forAll: true }),
};
/**
 * Goes up when a handler really does its work, so a repeated number shows that an answer was
 * reused.
 */
let made = 0;
const app = new Hono();
// Without this, a Refusal would not reach the tests as JSON with its message and details.
app.onError(answerError);
/**
 * Nobody is signed in, which is enough because `anyone` made all of these calls.
 */
const accounts = { userOfToken: () => Promise.resolve(null) } as unknown as Accounts;
const answers = new Answers(new DatabaseSync(":memory:"));
serveCalls(app, { accounts, attempts: new Attempts(), answers }, calls, {
  read: (asked) => ({ asked }),
  change: (asked) => ({ asked }),
  forget: ({ number }) => {
    throw new Refusal("This poll is running", 409, { code: "RUNNING", number });
  },
  make: async ({ text }) => {
    await Promise.resolve();
    if (!text) throw new Refusal("Write something");
    return { number: ++made };
  },
  show: async ({ name }) => {
    for (let turn = 0; turn < 20; turn++) await setImmediate(); // the other requests get their turns
    // Even "tea 6 " repeated 10,000 times has 60,000 letters, more than the 20,000 from which
    // answers are packed.
    return { text: `${name} ${String(++made)} `.repeat(10_000) };
  },
});

// In the POST with 8 in its body, the 7 of the path wins. "constructor" is no field of the call
// and is dropped. The long array is about 180,000 bytes, far below this call's limit of 1,000,000,
// so the check before parsing refuses it, not the size limit.
it.each([
  ["GET", "/poll/12/7?isShort=true", undefined, { asked: { poll: "12", number: 7, isShort: true } }],
  ["GET", "/poll/a%2Fb/7", undefined, { asked: { poll: "a/b", number: 7 } }],
  ["GET", "/poll/12/seven", undefined, { success: false }],
  ["POST", "/poll/12/7", { text: "Tea?", number: 8 }, { asked: { poll: "12", number: 7, text: "Tea?" } }],
  ["GET", "/poll/12/7?constructor=1", undefined, { asked: { poll: "12", number: 7 } }],
  ["POST", "/poll/12/7", "a text", { success: false }],
  ["POST", "/poll/12/7", Array(60_000).fill({}), { error: "This is too much at once. Make it shorter" }],
  ["DELETE", "/poll/12/7", undefined, { error: { message: "This poll is running", code: "RUNNING", number: 7 } }],
])("%s %s", async (method, address, body, answer) => {
  const incoming = { socket: { setTimeout: () => {} }, headers: {} };
  const reply = await app.request(address, { method, ...(body && { body: JSON.stringify(body) }) }, { incoming });
  expect(await reply.json()).toMatchObject(answer);
});

it("makes a thing once, however often its page asks for an answer that it doesn't hear", async () => {
  const incoming = { socket: { setTimeout: () => {} }, headers: {} };
  // `JSON.stringify` leaves out an undefined `requestId`, so such a request carries none.
  const make = async (requestId?: string, text = "Tea?") => {
    const reply = await app.request(
      "/poll",
      { method: "POST", body: JSON.stringify({ text, requestId }) },
      { incoming },
    );
    return ((await reply.json()) as { number?: number }).number;
  };
  // The second request comes while the first may still be at work, and must get its answer instead
  // of running the handler again.
  expect(await Promise.all([make("a"), make("a")])).toEqual([1, 1]);
  // "a" is answered from what was kept, "b" is new, and requests without an id do the work each
  // time: 1, 2, 3, 4.
  expect([await make("a"), await make("b"), await make(), await make()]).toEqual([1, 2, 3, 4]);
  // The empty text is refused before `made` goes up, so the same id can then succeed with 5.
  expect([await make("c", ""), await make("c")], "a refusal isn't kept").toEqual([undefined, 5]);
  // All of these count as one sender, as they share network and user, and must not push out the
  // answer to "a".
  for (let neighbour = 0; neighbour < 200; neighbour++) await make(String(neighbour));
  expect(await make("a"), "after a class that shares the network").toBe(1);
});

it("writes what is the same for all once, for all who ask at the same moment", async () => {
  const show = async (name: string, packing: string) => {
    const incoming = { socket: { setTimeout: () => {} }, headers: {} };
    const reply = await app.request(`/page/${name}`, { headers: { "accept-encoding": packing } }, { incoming });
    const bytes = Buffer.from(await reply.arrayBuffer());
    // The first ten letters include the counter, as in "tea 206 te", so equal texts mean one run
    // of the handler.
    return (JSON.parse(String(packing ? gunzipSync(bytes) : bytes)) as { text: string }).text.slice(0, 10);
  };
  // The request without gzip shares the same writing, because an answer is unpacked only when it
  // is sent.
  const [first, same, plain, other] = await Promise.all([
    show("tea", "gzip"),
    show("tea", "gzip"),
    show("tea", ""),
    show("cake", "gzip"),
  ]);
  expect([same, plain]).toEqual([first, first]);
  expect(other).toContain("cake");
  // An answer is shared only while it is being written. Asking afterwards runs the handler again
  // and gives a new number.
  expect(await show("tea", "gzip")).not.toBe(first);
});

it("packs a long answer, and no short one", async () => {
  const ask = async (text: string) => {
    const incoming = { socket: { setTimeout: () => {} }, headers: {} };
    const request = { method: "POST", body: JSON.stringify({ text }), headers: { "accept-encoding": "gzip" } };
    const reply = await app.request("/poll/12/7", request, { incoming });
    const bytes = Buffer.from(await reply.arrayBuffer());
    const isPacked = reply.headers.get("content-encoding") === "gzip";
    expect(String(isPacked ? gunzipSync(bytes) : bytes)).toContain(text);
    return bytes.length;
  };
  // 50,000 repeating letters shrink to under 1,000 bytes, while the short answer stays below the
  // limit for packing and goes out as plain JSON.
  expect(await ask("Tea? ".repeat(10_000))).toBeLessThan(1000);
  expect(await ask("Tea?")).toBeGreaterThan(30);
});
