import type { IncomingMessage } from "node:http";
import type { Socket } from "socket.io";
import { Refusal } from "./refusal.ts";

/** More than any page sends: only to read it would hold up all others. */
const mostMessages = { most: 5000, within: 10_000 };

/** Slows down who tries the same thing again and again: guesses at passwords and codes, floods of messages. */
export class Attempts {
  readonly #counts = new Map<string, { attempts: number; endsAt: number }>();

  /**
   * Counts one more attempt, or several at once, or refuses them with the time to wait. `who` says what is tried and by
   * whom: `attempts.expect(`support mails of ${user.id}`, { most: 10, within: day })`.
   */
  expect(who: string, { most, within }: { most: number; within: number }, times = 1) {
    const count = this.#counts.get(who) ?? this.#start(who, within);
    if (count.attempts + times > most) throw tooMany(count.endsAt - Date.now());
    count.attempts += times;
  }

  /** The attempt went well and doesn't count. */
  takeBack(who: string) {
    const count = this.#counts.get(who);
    if (count?.attempts) count.attempts--;
  }

  #start(who: string, within: number) {
    const count = { attempts: 0, endsAt: Date.now() + within };
    this.#counts.set(who, count);
    setTimeout(() => this.#counts.delete(who), within).unref();
    return count;
  }
}

function tooMany(wait: number) {
  const waitSeconds = Math.max(1, Math.ceil(wait / 1000));
  const [amount, unit] = waitSeconds > 90 ? [Math.ceil(waitSeconds / 60), "minute"] : [waitSeconds, "second"];
  const time = `${String(amount)} ${unit}${amount === 1 ? "" : "s"}`;
  return new Refusal(`Too many attempts. Try again in ${time}`, 429, { code: "TOO_MANY_ATTEMPTS", waitSeconds });
}

/** Who calls, by their network address. A proxy on this machine tells whom it speaks for. */
export function callerAddress({ socket, headers }: IncomingMessage) {
  const address = socket.remoteAddress ?? "";
  const isThisMachine = /^(::1|(::ffff:)?127\.)/.test(address);
  const [spokenFor] = String(headers["x-forwarded-for"] ?? "")
    .split(",")
    .slice(-1);
  return (isThisMachine && spokenFor?.trim()) || address;
}

/** Cuts off a page that floods its connection. Pages come back by themselves. */
export function cutOffFloods({ id, conn }: Socket, attempts: Attempts) {
  conn.on("packet", () => {
    try {
      attempts.expect(`messages of ${id}`, mostMessages);
    } catch {
      conn.close();
    }
  });
}

/** Runs a few of its tasks at a time; the others wait for their turn. */
export function atMost(places: number) {
  const waiting: (() => void)[] = [];
  let free = places;
  return async <T>(task: () => Promise<T>) => {
    if (free) free--;
    else await new Promise<void>((start) => waiting.push(start));
    try {
      return await task();
    } finally {
      const next = waiting.shift();
      if (next) next();
      else free++;
    }
  };
}
