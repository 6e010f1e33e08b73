import { hash } from "node:crypto";
import type { IncomingMessage } from "node:http";
import { isIPv6 } from "node:net";
import { Refusal } from "./refusal.ts";

/** Whom a brake counts: somebody's account, if any, and their network. */
export interface Asker {
  readonly userId: number | null;
  readonly address: string;
}

/** How often something may be asked for `within` a time, in milliseconds. */
export interface Brake {
  readonly within: number;
  /** With one account. */
  readonly person?: number;
  /** From one network, by all without an account and with one of today: a whole hall may sit behind it. */
  readonly network?: number;
  /** By everybody. Half of it is for accounts that are older than a day. */
  readonly all?: number;
}

const day = 24 * 60 * 60_000;

/** Slows down who tries the same thing again and again: guesses at passwords and codes, floods of messages. */
export class Attempts {
  readonly #counts = new Map<string, { attempts: number; endsAt: number }>();
  readonly #newcomers = new Set<number>();

  /**
   * Counts one more attempt, or several at once, or refuses them with the time to wait:
   * `attempts.expectFrom(sender, "new events", { person: 100, network: 1000, all: 10_000, within: hour })`.
   */
  expectFrom({ userId, address }: Asker, what: string, { within, person, network, all }: Brake, times = 1) {
    const isKnown = userId !== null && !this.#newcomers.has(userId);
    const counted = [
      userId !== null && { who: `${what} of account ${String(userId)}`, most: person },
      !isKnown && { who: `${what} from ${address}`, most: network },
      { who: `${what} of all`, most: all && (isKnown ? all : all / 2) },
    ];
    this.#count(
      counted.flatMap((one) => (one && one.most !== undefined ? { who: one.who, most: one.most } : [])),
      within,
      times,
    );
  }

  /** The same where `who` says what is tried and by whom: `attempts.expect(`votes of ${me.id}`, { most: 50, within })`. */
  expect(who: string, { most, within, words }: { most: number; within: number; words?: string }, times = 1) {
    this.#count([{ who, most }], within, times, words);
  }

  /**
   * Whether a guess at a secret is right, such as a passcode or an access code. After some wrong ones the next has to wait,
   * right or not. The more of a network know the secret, the more of its people may mistype it.
   */
  isRight({ userId, address }: Asker, secret: string, check: () => boolean) {
    const who = userId !== null && !this.#newcomers.has(userId) ? `account ${String(userId)}` : address;
    const knowing = `right ${secret} from ${who}`;
    const wrong = `wrong ${secret} from ${who}`;
    const known = this.#counts.get(keyOf(knowing))?.attempts ?? 0;
    this.expect(wrong, { most: 20 + known, within: 60_000 });
    if (!check()) return false;
    this.takeBack(wrong);
    this.expect(knowing, { most: Infinity, within: 10 * 60_000 });
    return true;
  }

  /** The attempt went well and doesn't count. */
  takeBack(who: string) {
    const count = this.#counts.get(keyOf(who));
    if (count?.attempts) count.attempts--;
  }

  /** Accounts cost nothing: a new one counts with its neighbours for a day. */
  addNewcomer(userId: number) {
    this.#newcomers.add(userId);
    setTimeout(() => this.#newcomers.delete(userId), day).unref();
  }

  /** What one of them refuses counts for none. */
  #count(limits: { who: string; most: number }[], within: number, times: number, words?: string) {
    const counts = limits.map(({ who, most }) => {
      const count = this.#counts.get(keyOf(who)) ?? this.#start(keyOf(who), within);
      if (count.attempts + times > most) throw tooMany(count.endsAt - Date.now(), words);
      return count;
    });
    for (const count of counts) count.attempts += times;
  }

  #start(key: string, within: number) {
    const count = { attempts: 0, endsAt: Date.now() + within };
    this.#counts.set(key, count);
    setTimeout(() => this.#counts.delete(key), within).unref();
    return count;
  }
}

/** People write parts of it: a long one isn't kept as it came. */
const keyOf = (who: string) => (who.length > 200 ? hash("sha256", who) : who);

function tooMany(wait: number, words = "Too many attempts") {
  const waitSeconds = Math.max(1, Math.ceil(wait / 1000));
  const [amount, unit] =
    waitSeconds > 2 * 3600
      ? [Math.ceil(waitSeconds / 3600), "hour"]
      : waitSeconds > 90
        ? [Math.ceil(waitSeconds / 60), "minute"]
        : [waitSeconds, "second"];
  const time = `${String(amount)} ${unit}${amount === 1 ? "" : "s"}`;
  return new Refusal(`${words}. Try again in ${time}`, 429, { code: "TOO_MANY_ATTEMPTS", waitSeconds });
}

/** Who calls, by their network's address. A proxy on this machine tells whom it speaks for. */
export function callerAddress({ socket, headers }: IncomingMessage) {
  const address = networkOf(socket.remoteAddress ?? "");
  const isThisMachine = address === networkOf("::1") || address.startsWith("127.");
  const [spokenFor] = String(headers["x-forwarded-for"] ?? "")
    .split(",")
    .slice(-1);
  return (isThisMachine && spokenFor && networkOf(spokenFor.trim())) || address;
}

/** Of IPv6 the first half: the other half each machine chooses for itself, as often as it likes. */
function networkOf(address: string) {
  const plain = address.replace(/^::ffff:(?=\d+\.)/i, "");
  if (!isIPv6(plain)) return plain;
  const [first = [], last = []] = plain.split("::").map((half) => half.split(":").filter(Boolean));
  const groups = [...first, ...Array<string>(8 - first.length - last.length).fill("0"), ...last];
  return `${groups.slice(0, 4).join(":")}::/64`;
}
