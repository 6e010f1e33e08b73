import type { IncomingMessage, ServerResponse } from "node:http";
import type { Socket } from "node:net";
import { setImmediate } from "node:timers/promises";
import type { HttpBindings } from "@hono/node-server";
import type { Context, Hono, HonoRequest, MiddlewareHandler } from "hono";
import { bodyLimit } from "hono/body-limit";
import { HTTPException } from "hono/http-exception";
import * as v from "valibot";
import { type RestCall, type RestHandlers, type Sender, usualBytes } from "../protocol/rest/call.ts";
import { isQuicklyRead } from "../protocol/texts.ts";
import type { UserRecord } from "../protocol/user-record.ts";
import type { Accounts } from "./accounts/accounts.ts";
import type { Answers } from "./answers.ts";
import { atMost } from "./brakes/at-most.ts";
import { type Attempts, callerNetwork } from "./brakes/attempts.ts";
import { Shares } from "./brakes/shares.ts";
import { whileItComes } from "./brakes/while-it-comes.ts";
import { pack, unpacked } from "./packing.ts";
import { diskIsFull, Refusal } from "./refusal.ts";

const tooLong = () => {
  throw new Refusal("This is too much at once. Make it shorter", 413);
};

const expectSmall = bodyLimit({ maxSize: usualBytes, onError: tooLong });

/** For JSON that belongs to no call, such as the request for a file. Its handler begins when all of it is there. */
export const smallBody: MiddlewareHandler = async (context, next) => {
  await bytesOf(context, expectSmall);
  await next();
};

const bytesOf = (context: Context, expectShort: MiddlewareHandler) =>
  whileItComes((context.env as HttpBindings).incoming, async () => {
    await expectShort(context, () => Promise.resolve());
    return context.req.arrayBuffer();
  });

/** Bytes of long bodies that are still coming: many that never end would fill the memory. */
const longBodies = new Shares(120_000_000);

/** Letters from which an answer is packed. */
const worthPacking = 20_000;

/** Requests in line: a hall of 3,000 behind one network opens its event at once, each person with a few. */
const inTurn = atMost(1, 30_000);

/** Lets one request begin after another, with a moment for running events between two. */
export const takeTurn: MiddlewareHandler = async ({ env }, next) => {
  await inTurn(callerNetwork((env as HttpBindings).incoming), () => setImmediate());
  await next();
};

export interface CallParts {
  accounts: Accounts;
  attempts: Attempts;
  answers: Answers;
}

/** Answers a list of calls. Before a handler sees them it checks the right to call, the size, and the body. */
export function serveCalls<Calls extends Record<string, RestCall>>(
  app: Hono,
  { accounts, attempts, answers }: CallParts,
  calls: Calls,
  handlers: RestHandlers<Calls, UserRecord>,
) {
  for (const [name, call] of Object.entries(calls)) {
    const handle = handlers[name] as (body: unknown, caller: UserRecord | null, sender: Sender) => unknown;
    const expectShort = bodyLimit({ maxSize: call.mostBytes, onError: tooLong });
    app.on(call.method, call.path, async (context) => {
      const caller =
        call.who === "signedIn" ? await callerOf(context, accounts) : await accounts.userOfToken(tokenOf(context));
      const sender = senderOf(context, caller);
      const length = Number(context.req.header("content-length") ?? call.mostBytes);
      const read = async () => {
        const bytes = await bytesOf(context, expectShort);
        await inTurn(sender.network, () => setImmediate()); // many bodies may end at once
        return fieldsOf(call, context.req, bytes);
      };
      const fields = await (length > usualBytes ? longBodies.use(attempts.payerOf(sender), length, read) : read());
      const body = v.safeParse(call.body, fields, { abortEarly: true });
      if (!body.success) throw new Refusal(body.issues[0].message);
      const work = async () => (await handle(body.output, caller, sender)) as object;
      const { requestId } = body.output as { requestId?: string };
      const answer = () =>
        call.once && requestId !== undefined
          ? answers.once(attempts.payerOf(sender), [sender.userId, name, requestId].join(" "), work)
          : work();
      const write = async () => written({ success: true, ...(await answer()) });
      return send(context, await (call.forAll ? together(name + JSON.stringify(body.output), write) : write()));
    });
  }
}

/** Long lists, such as of everybody who has registered, are packed to a tenth of their size. */
async function written(fields: object) {
  const text = JSON.stringify(fields);
  return text.length < worthPacking ? text : pack(text);
}
type Written = Awaited<ReturnType<typeof written>>;

const underway = new Map<string, Promise<Written>>();

/** Gives everybody who asks while an answer is being written the same one: a whole hall opens its page at once. */
function together(asked: string, write: () => Promise<Written>) {
  const answer = underway.get(asked) ?? write().finally(() => underway.delete(asked));
  underway.set(asked, answer);
  return answer;
}

function send(context: Context, answer: Written) {
  context.header("Content-Type", "application/json");
  if (typeof answer === "string") return context.body(answer);
  if (!context.req.header("accept-encoding")?.includes("gzip")) return context.body(unpacked(answer));
  context.header("Content-Encoding", "gzip");
  return context.body(answer);
}

/** The sender of a request, for the brakes. */
export const senderOf = (context: Context, caller: UserRecord | null): Sender => ({
  token: tokenOf(context),
  network: callerNetwork((context.env as HttpBindings).incoming),
  userId: caller?.id ?? null,
});

/**
 * Drops what still comes after an early answer, such as the rest of a file that is too large. Browsers read the answer
 * only when all is sent, and would otherwise find a broken connection.
 */
export function hearOut(incoming: IncomingMessage, outgoing: ServerResponse) {
  outgoing.once("finish", () => incoming.removeAllListeners("data").resume());
}

/** Closes a connection that sends on without waiting for answers, as no browser does. */
export function expectPatience({ socket }: IncomingMessage, outgoing: ServerResponse) {
  const open = (unanswered.get(socket) ?? 0) + 1;
  unanswered.set(socket, open);
  outgoing.once("close", () => unanswered.set(socket, (unanswered.get(socket) ?? 1) - 1));
  if (open > 3) socket.destroy();
}
const unanswered = new WeakMap<Socket, number>();

/** The fields that the call names, without anything else that was sent. */
function fieldsOf({ method, body }: RestCall, request: HonoRequest, bytes: ArrayBuffer) {
  const inAddress: Record<string, string> = request.param();
  const inQuery = method === "POST" ? {} : request.query();
  const inBody = method === "POST" ? objectIn(new TextDecoder().decode(bytes)) : {};
  const fields: Record<string, unknown> = {};
  for (const [name, field] of Object.entries(body.entries)) {
    const text = fieldIn(inAddress, name) ?? fieldIn(inQuery, name);
    const value = text === undefined ? fieldIn(inBody, name) : meaningOf(text, field);
    if (value !== undefined) fields[name] = value;
  }
  return fields;
}

const fieldIn = <Value>(sent: Record<string, Value>, name: string) =>
  Object.hasOwn(sent, name) ? sent[name] : undefined;

/** Text from an address, as the type that the call expects. */
const meaningOf = (text: string, field: v.GenericSchema) =>
  [text, Number(text), text === "true"].find((meaning) => v.is(field, meaning)) ?? text;

/** What a JSON text holds. Anything but an object counts as an empty one. */
function objectIn(json: string) {
  if (!isQuicklyRead(json)) tooLong();
  try {
    return Object(JSON.parse(json)) as Record<string, unknown>;
  } catch {
    return {};
  }
}

const tokenOf = (context: Context) => context.req.header("authorization") ?? "";

/** The signed-in user of a request that isn't a JSON call, such as an upload. */
export async function callerOf(context: Context, accounts: Accounts) {
  const user = await accounts.userOfToken(tokenOf(context));
  if (!user) throw new Refusal("Sign in first", 401);
  return user;
}

export function answerError(error: Error, context: Context) {
  if (error instanceof Refusal) {
    const { message, status, details } = error;
    const isOpened = context.req.method === "GET" && context.req.header("accept")?.includes("text/html");
    if (isOpened) return context.text(message, status); // a link was opened: somebody reads it
    return context.json({ success: false, error: details ? { message, ...details } : message }, status);
  }
  if (error instanceof HTTPException)
    return context.json({ success: false, error: error.message || "Too large" }, error.status);
  const { incoming } = context.env as Partial<HttpBindings>;
  if (!incoming?.readableAborted) console.error(`${context.req.method} ${context.req.path}`, error); // nobody waits
  return context.json({ success: false, error: isFull(error) ? diskIsFull : "The server could not do this" }, 500);
}

const isFull = (error: Error & { errcode?: number; code?: string }) => error.errcode === 13 || error.code === "ENOSPC";
