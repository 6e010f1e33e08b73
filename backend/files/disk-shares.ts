import type { MiddlewareHandler } from "hono";
import { usualBytes } from "../../protocol/rest/call.ts";
import type { Accounts } from "../accounts/accounts.ts";
import type { Attempts } from "../attempts.ts";
import { Refusal } from "../refusal.ts";
import { senderOf } from "../rest.ts";
import { megabyte } from "./take-file.ts";

const day = 24 * 60 * 60_000;
/** Of a form that doesn't say how long it is: longer than any file that is taken. */
const unknownLength = 500 * megabyte;

interface DiskParts {
  accounts: Accounts;
  attempts: Attempts;
}

/** Whoever uploads much within a day leaves as much to the others of what is `free`, in bytes. */
export function shareDisk(free: () => Promise<number>, { accounts, attempts }: DiskParts): MiddlewareHandler {
  const uploaded = new Map<string, number>();
  const count = (payer: string, bytes: number) => {
    const sum = (uploaded.get(payer) ?? 0) + bytes;
    if (sum) uploaded.set(payer, sum);
    else uploaded.delete(payer);
  };
  return async (context, next) => {
    if (!context.req.header("content-type")?.startsWith("multipart/form-data")) return next();
    const length = Number(context.req.header("content-length") ?? unknownLength);
    if (length < usualBytes) return next(); // every saved event sends a form, mostly without a picture
    const user = await accounts.userOfToken(context.req.header("authorization") ?? "");
    const payer = attempts.payerOf(senderOf(context, user));
    if ((uploaded.get(payer) ?? 0) + length > (await free()) - length)
      throw new Refusal("You have uploaded much today, and the platform's disk has little room left", 413);
    count(payer, length);
    await next();
    if (context.res.ok) setTimeout(() => count(payer, -length), day).unref();
    else count(payer, -length);
  };
}
