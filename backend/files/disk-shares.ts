import type { MiddlewareHandler } from "hono";
import { usualBytes } from "../../protocol/rest/call.ts";
import type { Accounts } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { Refusal } from "../refusal.ts";
import { senderOf } from "../rest.ts";
import { megabyte } from "./take-file.ts";

const day = 24 * 60 * 60_000;
/** Of a form that doesn't say how long it is: longer than any file that is taken. */
const unknownLength = 500 * megabyte;

/** Whoever stores much within a day leaves as much to the others of what is free. In bytes. */
export class DiskShares {
  readonly #free: () => Promise<number>;
  readonly #stored = new Map<string, number>();
  /** What is on its way counts before the disk shows it. */
  #underway = 0;

  constructor(free: () => Promise<number>) {
    this.#free = free;
  }

  /** Does what stores `most` bytes or fewer, and answers with how many it stored. */
  async use(payer: string, most: number, store: () => Promise<number>) {
    const free = (await this.#free()) - this.#underway;
    if ((this.#stored.get(payer) ?? 0) + most > free - most)
      throw new Refusal("You have uploaded much today, and the platform's disk has little room left", 413);
    this.#underway += most;
    this.#count(payer, most);
    let stored = 0;
    try {
      stored = await store();
    } finally {
      this.#underway -= most;
      this.#count(payer, stored - most);
      if (stored) setTimeout(() => this.#count(payer, -stored), day).unref();
    }
  }

  #count(payer: string, bytes: number) {
    const sum = (this.#stored.get(payer) ?? 0) + bytes;
    if (sum) this.#stored.set(payer, sum);
    else this.#stored.delete(payer);
  }
}

interface UploadParts {
  accounts: Accounts;
  attempts: Attempts;
  disk: DiskShares;
}

/** Every form that may bring a file takes its part of the disk. */
export const shareDisk =
  ({ accounts, attempts, disk }: UploadParts): MiddlewareHandler =>
  async (context, next) => {
    const length = Number(context.req.header("content-length") ?? unknownLength);
    const isForm = context.req.header("content-type")?.startsWith("multipart/form-data");
    if (!isForm || length < usualBytes) return next(); // every saved event sends a form, mostly without a picture
    const user = await accounts.userOfToken(context.req.header("authorization") ?? "");
    await disk.use(attempts.payerOf(senderOf(context, user)), length, async () => {
      await next();
      return context.res.ok ? length : 0;
    });
  };
