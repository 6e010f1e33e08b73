import type { DatabaseSync } from "node:sqlite";
import type { MiddlewareHandler } from "hono";
import { usualBytes } from "../../protocol/rest/call.ts";
import { summaryCalls } from "../../protocol/rest/summary-calls.ts";
import type { Accounts } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { diskIsFull, Refusal } from "../refusal.ts";
import { senderOf } from "../rest.ts";
import { Shares } from "../brakes/shares.ts";
import { megabyte } from "./take-file.ts";

const day = 24 * 60 * 60_000;
/** What a request is taken for that doesn't say how long it is: more than any file may have. */
const unknownLength = 500 * megabyte;

/** Shares the free disk, in bytes: whoever stores much within a day leaves as much to the others. */
export class DiskShares {
  readonly #database: DatabaseSync;
  readonly #free: () => Promise<number>;
  readonly #stored = new Shares(Infinity);
  /** Bytes that are being stored, which count before the disk shows them. */
  #underway = 0;

  constructor(database: DatabaseSync, free: () => Promise<number>) {
    this.#database = database;
    this.#free = free;
    database.exec(`
      CREATE TABLE IF NOT EXISTS uploads (
        id INTEGER PRIMARY KEY, payer TEXT NOT NULL, bytes INTEGER NOT NULL, storedAt INTEGER NOT NULL
      ) STRICT;
    `);
    for (const upload of database.prepare("SELECT * FROM uploads").all() as unknown as Upload[]) {
      this.#stored.change(upload.payer, upload.bytes);
      this.#forgetLater(upload);
    }
  }

  /** Calls `store`, which stores at most `most` bytes and resolves with how many it has stored. */
  async use(payer: string, most: number, store: () => Promise<number>) {
    const free = (await this.#free()) - this.#underway;
    if (!this.#stored.fits(payer, most, free)) {
      const isFull = !this.#stored.fits("nobody", most, free);
      const muchToday = "You have uploaded much today, and the platform's disk has little room left";
      throw new Refusal(isFull ? diskIsFull : muchToday, 413);
    }
    this.#underway += most;
    this.#stored.change(payer, most);
    let bytes = 0;
    try {
      bytes = await store();
    } finally {
      this.#underway -= most;
      this.#stored.change(payer, bytes - most);
      if (bytes) this.#remember({ payer, bytes, storedAt: Date.now() });
    }
  }

  #remember(upload: Omit<Upload, "id">) {
    const { lastInsertRowid } = this.#database
      .prepare("INSERT INTO uploads (payer, bytes, storedAt) VALUES (:payer, :bytes, :storedAt)")
      .run(upload);
    this.#forgetLater({ id: Number(lastInsertRowid), ...upload });
  }

  #forgetLater({ id, payer, bytes, storedAt }: Upload) {
    setTimeout(
      () => {
        this.#stored.change(payer, -bytes);
        this.#database.prepare("DELETE FROM uploads WHERE id = ?").run(id);
      },
      storedAt + day - Date.now(),
    ).unref();
  }
}

interface Upload {
  id: number;
  payer: string;
  bytes: number;
  storedAt: number;
}

interface UploadParts {
  accounts: Accounts;
  attempts: Attempts;
  disk: DiskShares;
}

/** Reserves a part of the disk for each long request, as it may store a file or long texts. */
export const shareDisk =
  ({ accounts, attempts, disk }: UploadParts): MiddlewareHandler =>
  async (context, next) => {
    const { method, path } = context.req;
    const length = Number(context.req.header("content-length") ?? unknownLength);
    const isKept = method === "POST" && path !== summaryCalls.getMeetingSummary.path;
    if (!isKept || length < usualBytes) return next(); // every saved event sends a form, mostly without a picture
    const user = await accounts.userOfToken(context.req.header("authorization") ?? "");
    await disk.use(attempts.payerOf(senderOf(context, user)), length, async () => {
      await next();
      return context.res.ok ? length : 0;
    });
  };
