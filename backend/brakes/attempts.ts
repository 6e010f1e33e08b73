import { hash } from "node:crypto";
import type { IncomingMessage } from "node:http";
import { isIPv6 } from "node:net";
import { Refusal } from "../refusal.ts";

/** Whom a brake counts: somebody's account, if any, and their network. */
export interface Asker {
  readonly userId: number | null;
  readonly network: string;
}

/** How often something may be asked for `within` a time, in milliseconds. */
export interface Brake {
  readonly within: number;
  /** By one account. */
  readonly person?: number;
  /** By one account that was made today, where that is less. */
  readonly newcomer?: number;
  /** By one network: everybody without an account and all accounts made today. A whole hall may sit behind it. */
  readonly network?: number;
  /**
   * By all accounts that are older than a day together; everybody else has half as much. One asker gets at most half of
   * what the others leave, and neighbours two thirds, so that a few can't use it up.
   */
  readonly all?: number;
  /** What the refusal says in place of "Too many attempts". */
  readonly words?: string;
}

/** What an account shares with those that were made together with it, by its id; null when it stands alone. */
type MadeWith = (userId: number) => string | null;

interface Limit extends Pick<Brake, "within" | "words"> {
  readonly who: string;
  readonly most: number;
}

interface Count {
  attempts: number;
  readonly endsAt: number;
}
type Counts = Map<string, Count>;

/** For limits that a whole network shares, so that whoever reads it may have done nothing yet. */
export const ofNetwork = { words: "Too many requests from your network" };

const minute = 60_000;
const day = 24 * 60 * minute;
/** Networks or accounts that may be one person's: together they get as much as this many single ones. */
const mostNeighbours = 5;

/** Slows down repeated tries, such as guesses at passwords and codes, or floods of messages. */
export class Attempts {
  readonly #counts: Counts = new Map();
  readonly #ofPeople = new WeakMap<object, Counts>();
  /** Accounts made today, and the network from which each signed up. */
  readonly #newcomers = new Map<number, string>();
  readonly #madeWith: MadeWith;

  constructor(madeWith: MadeWith = () => null) {
    this.#madeWith = madeWith;
  }

  /**
   * Counts one more attempt, or several at once, or refuses them with the time to wait: `attempts.expectFrom(sender,
   * "new events", { person: 100, network: 1000, all: 10_000, within: hour })`. `what` may name somebody, as "codes to
   * ada@example.com" does, so that each asker uses up only their own.
   */
  expectFrom(
    asker: Asker,
    what: string,
    { person = Infinity, newcomer = person, network = Infinity, all, ...brake }: Brake,
    times = 1,
  ) {
    const { userId } = asker;
    const isKnown = this.#isKnown(userId);
    const [payer, neighbours] = payersOf(this.payerOf(asker));
    const [who, around] = [`${what} of ${payer}`, `${what} of ${neighbours ?? "nobody"}`];
    const shared = isKnown ? brake : { ...ofNetwork, ...brake };
    const limits = [{ who, most: isKnown ? person : network, ...shared }];
    if (neighbours) limits.push({ who: around, most: mostNeighbours * network, ...shared });
    if (userId !== null && !isKnown)
      limits.push({ who: `${what} of account ${String(userId)}`, most: newcomer, ...brake });
    if (all !== undefined) {
      const left = (isKnown ? all : all / 2) - Math.max(this.#had(who) + times, (this.#had(around) + times) / 2);
      limits.push({ who: `${what} of all ${isKnown ? "known" : "others"}`, most: left, ...brake });
    }
    this.#count(limits, times);
  }

  /** Counts what somebody does in a room, by their member or socket. */
  expectOf(me: object, what: string, limit: Omit<Limit, "who">) {
    const own = this.#ofPeople.get(me) ?? new Map<string, Count>();
    this.#ofPeople.set(me, own);
    this.#count([{ who: what, ...limit }], 1, own);
  }

  /**
   * Resolves with what a guess finds, such as the account that a password opens. Only a wrong guess counts, for each of
   * the limits, which may name whom it is about.
   */
  async guess<Found>(limits: readonly Limit[], find: () => Promise<Found | null>) {
    const counts = this.#count(limits);
    const found = await find();
    if (found) for (const count of counts) count.attempts--;
    return found;
  }

  /**
   * Whether a guess at a short secret, such as a host's passcode, is right. After some wrong ones the next has to wait.
   * A network may make more mistakes if more of its people know the secret.
   */
  isRight(asker: Asker, secret: string, check: () => boolean, mostWrong = 20) {
    const payers = payersOf(this.payerOf(asker));
    const shared = this.#isKnown(asker.userId) ? {} : ofNetwork;
    const knowing = payers.map((payer) => ({
      who: `right ${secret} of ${payer}`,
      most: Infinity,
      within: 10 * minute,
    }));
    const wrong = this.#count(
      payers.map((payer, index) => {
        const most = (index ? mostNeighbours : 1) * mostWrong + this.#had(`right ${secret} of ${payer}`);
        return { who: `wrong ${secret} of ${payer}`, most, within: minute, ...shared };
      }),
    );
    if (!check()) return false;
    for (const count of wrong) count.attempts--;
    this.#count(knowing);
    return true;
  }

  /** Who pays for a request: an account that is a day old or more, otherwise the network. */
  payerOf({ userId, network }: Asker) {
    if (userId === null || !this.#isKnown(userId)) return network;
    const others = this.#madeWith(userId);
    return `account ${String(userId)}${others === null ? "" : ` of ${others}`}`;
  }

  /** Lets a new account count with its neighbours for a day, as accounts cost nothing. */
  addNewcomer(userId: number, network: string) {
    this.#newcomers.set(userId, network);
    setTimeout(() => this.#newcomers.delete(userId), day).unref();
  }

  /** An account as an asker, for what it wanted and is done later. */
  askerOf(userId: number): Asker {
    return { userId, network: this.#newcomers.get(userId) ?? "" };
  }

  #isKnown(userId: number | null) {
    return userId !== null && !this.#newcomers.has(userId);
  }

  #had(who: string) {
    return countOf(this.#counts, keyOf(who))?.attempts ?? 0;
  }

  /** Counts an attempt for all limits or, if one refuses it, for none. Refused names aren't remembered. */
  #count(limits: readonly Limit[], times = 1, counts = this.#counts) {
    const counted = limits.map(({ who, most, within, words }) => {
      const count = countOf(counts, keyOf(who)) ?? { attempts: 0, endsAt: Date.now() + within };
      if (count.attempts + times > most) throw tooMany(count.endsAt - Date.now(), words);
      return { key: keyOf(who), count, within };
    });
    return counted.map(({ key, count, within }) => {
      if (counts.get(key) !== count) {
        counts.set(key, count);
        setTimeout(() => counts.get(key) === count && counts.delete(key), within).unref();
      }
      count.attempts += times;
      return count;
    });
  }
}

/** The count that still runs. Its time is checked here, as timers stand still while a computer sleeps. */
function countOf(counts: Counts, key: string) {
  const count = counts.get(key);
  return count && count.endsAt > Date.now() ? count : undefined;
}

/** The name to count by. People write parts of it, so a long one is kept as its hash. */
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

/** The network from which somebody calls. A proxy on this machine says for whom it speaks, perhaps another proxy. */
export function callerNetwork({ socket, headers }: Pick<IncomingMessage, "socket" | "headers">) {
  const network = networkOf(socket.remoteAddress ?? "");
  if (!isThisMachine(network)) return network;
  const spokenFor = String(headers["x-forwarded-for"] ?? "").split(/[, ]+/);
  return networkOf(spokenFor.findLast((one) => one && !isThisMachine(networkOf(one))) ?? "") || network;
}

const isThisMachine = (network: string) => network === networkOf("::1") || network.startsWith("127.");

/** The part of an address that a home or machine is given: the end of an IPv6 address is anybody's free choice. */
function networkOf(address: string) {
  const plain = address.replace(/^::ffff:(?=\d+\.)/i, "");
  if (!isIPv6(plain)) return plain;
  const [first = [], last = []] = plain.split("::").map((half) => half.split(":").filter(Boolean));
  const groups = [...first, ...Array<string>(8 - first.length - last.length).fill("0"), ...last];
  const numbers = groups.slice(0, 4).map((group) => Number.parseInt(group, 16));
  return `${numbers.map((number, index) => (index === 3 ? number & 0xff00 : number).toString(16)).join(":")}::/56`;
}

/**
 * A payer and the neighbours with whom it is counted, as one person may bring hundreds of them: for a network those
 * around it, for an account those made on the same day around the same network.
 */
export function payersOf(payer: string): [payer: string, ...neighbours: string[]] {
  const madeWith = /^account \d+ of (\w+)$/.exec(payer)?.[1];
  if (madeWith !== undefined) return [payer, madeWith];
  const around = /^(?<start>\w+:\w+:\w+):\w+::\/56$|^(?<first>\d+\.\d+\.\d+)\.\d+$/.exec(payer)?.groups;
  if (!around) return [payer];
  return [payer, around["start"] ? `${around["start"]}::/48` : `${around["first"] ?? ""}.0/24`];
}
