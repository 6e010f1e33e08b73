import type { IncomingMessage } from "node:http";
import type { Socket } from "socket.io";
import type { WebSocket } from "ws";
import { usualLimits } from "../../protocol/room/message.ts";

/** Milliseconds that requests get at a time. Then everything else has its turn, such as sound and pictures. */
const slice = 10;
/** Bytes of answers that a page may not have read yet while its next requests are still taken. */
const mostUnread = 1_000_000;
/**
 * Letters of requests that may wait here for one connection before it is read no further. Its signs of life come behind
 * them: unread, the people of a busy hall would be taken for lost.
 */
const mostWaiting = 100_000;
/** Steps of cost that count as one: a hall climbs two while costs are halved, and its first ones would come last. */
const alike = 3;
/** Milliseconds after which a cost counts half. */
const forgetting = 1000;

/** A connection that asks, and whom its work is charged to: itself, its room, its network. */
export class Caller {
  readonly payers: readonly string[];
  readonly waiting: { work: () => void; letters: number }[] = [];
  /** Whether it stands in line or is being answered. */
  hasTurn = false;
  waitsSince = 0;
  readonly #websocket: WebSocket;
  readonly #line: IncomingMessage["socket"];

  constructor(socket: Socket, ...payers: string[]) {
    const request = socket.request as IncomingMessage & { websocket: WebSocket };
    this.payers = [socket.id, ...payers];
    this.#websocket = request.websocket;
    this.#line = request.socket;
    socket.on("error", () => {}); // it sent what no page sends, and is cut off
  }

  /** Calls back once the connection has read enough of its answers. */
  whenReady(start: () => void) {
    if (this.#websocket.bufferedAmount < mostUnread) start();
    else this.#line.once("drain", () => this.whenReady(start));
  }

  /** Stops and goes on reading: what isn't read waits with its sender, and takes no memory here. */
  listen(on: boolean) {
    if (on) this.#websocket.resume();
    else this.#websocket.pause();
  }
}

/**
 * Gives turns when more is asked than can be answered at once. Whoever has cost the least lately comes first, so a
 * flood waits for itself and nobody is refused.
 */
export class Turns {
  /** Callers who wait, by what their payers have cost lately: each step stands for twice as much as the one before. */
  readonly #steps = Array.from({ length: 50 }, () => new Set<Caller>());
  /** Costs in milliseconds, by payer. */
  readonly #costs = new Map<string, number>();
  #forgotAt = 0;
  #left = slice;
  #isWorking = false;
  #nextSlice: NodeJS.Immediate | undefined;

  /**
   * Does a request's work at once or in its turn. It has at most so many letters. One connection's requests keep their
   * order.
   */
  take(caller: Caller, work: () => void, letters = usualLimits.letters) {
    caller.waiting.push({ work, letters });
    if (!caller.hasTurn) this.#line(caller);
    void this.#work();
    if (caller.waiting.reduce((sum, one) => sum + one.letters, 0) > mostWaiting) caller.listen(false);
  }

  #line(caller: Caller) {
    caller.hasTurn = true;
    caller.whenReady(() => {
      caller.waitsSince = performance.now();
      const height = caller.payers.reduce((sum, payer) => sum + Math.log2(1 + (this.#costs.get(payer) ?? 0)), 0);
      this.#steps[Math.min(Math.floor(height), this.#steps.length - 1)]?.add(caller);
      void this.#work();
    });
  }

  async #work() {
    if (this.#isWorking) return;
    this.#isWorking = true;
    for (let next = this.#next(); next; next = this.#next()) {
      this.#nextSlice ??= setImmediate(() => this.#startSlice());
      const started = performance.now();
      next.waiting.shift()?.work();
      await allDone();
      const cost = performance.now() - started;
      this.#left -= cost;
      for (const payer of next.payers) this.#costs.set(payer, (this.#costs.get(payer) ?? 0) + cost);
      next.hasTurn = false;
      if (next.waiting.length) this.#line(next);
      else next.listen(true);
    }
    this.#isWorking = false;
  }

  #next() {
    const lowest = this.#left > 0 ? this.#steps.findIndex(({ size }) => size) : -1;
    if (lowest < 0) return undefined;
    const steps = this.#steps.slice(lowest, lowest + alike);
    const next = steps
      .flatMap(([first]) => first ?? [])
      .reduce((one, other) => (other.waitsSince < one.waitsSince ? other : one));
    for (const step of steps) step.delete(next);
    return next;
  }

  #startSlice() {
    this.#nextSlice = undefined;
    this.#left = slice;
    if (performance.now() - this.#forgotAt > forgetting) {
      this.#forgotAt = performance.now();
      for (const [payer, cost] of this.#costs)
        if (cost < 1) this.#costs.delete(payer);
        else this.#costs.set(payer, cost / 2);
    }
    void this.#work();
  }
}

/** Resolves when the work is done, or has begun to wait for something itself. */
const allDone = () => new Promise<void>((resolve) => queueMicrotask(() => process.nextTick(resolve)));
