import type { IncomingMessage } from "node:http";
import type { Socket } from "socket.io";
import type { WebSocket } from "ws";
import { usualLimits } from "../../protocol/room/message.ts";

/** Milliseconds that requests get at a time. Then sound, pictures and all that came meanwhile have their turn. */
const slice = 10;
/** Bytes of answers that somebody may still have to read and is heard all the same. */
const mostUnread = 1_000_000;
/**
 * In letters: so much may wait of one connection, and is read on all the same. Where a hall has to wait, those whose signs
 * of life aren't read would be taken for lost.
 */
const mostWaiting = 100_000;
/** So many steps of cost count as one: between two halvings a hall climbs two, and who asked then would come last of all. */
const alike = 3;
/** After this time what somebody cost counts half. */
const forgetting = 1000;

/** A connection that asks, and whom its work is charged to: itself, its room, its network. */
export class Caller {
  readonly payers: readonly string[];
  readonly waiting: { work: () => void; letters: number }[] = [];
  /** Stands in line, or is being answered. */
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

  /** Who has much to read yet can wait for more. */
  whenReady(start: () => void) {
    if (this.#websocket.bufferedAmount < mostUnread) start();
    else this.#line.once("drain", () => this.whenReady(start));
  }

  /** What isn't listened to waits with its sender, and takes no memory here. */
  listen(on: boolean) {
    if (on) this.#websocket.resume();
    else this.#websocket.pause();
  }
}

/**
 * When more is asked than can be answered at once, who has cost the least lately comes first: a flood waits for itself,
 * and nobody is refused.
 */
export class Turns {
  /** Those who wait. Each step stands for twice the cost of the one before, for any of its payers. */
  readonly #steps = Array.from({ length: 50 }, () => new Set<Caller>());
  /** In milliseconds, by payer. */
  readonly #costs = new Map<string, number>();
  #forgotAt = 0;
  #left = slice;
  #isWorking = false;
  #nextSlice: NodeJS.Immediate | undefined;

  /**
   * Does the work of a request, which has at most so many letters, at once or in its turn. Requests of one connection keep
   * their order.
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

/** All that the work does before it waits for something itself. */
const allDone = () => new Promise<void>((resolve) => queueMicrotask(() => process.nextTick(resolve)));
