import { inject, Service } from "@angular/core";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

const firstQuestions = 8;
const mostAnswers = 8;
const pause = 10_000;

/** How far the room's clock is ahead of this page's, give or take `doubt`, half the time until the answer. */
interface Answer {
  ahead: number;
  doubt: number;
}

/** The room's time, by which all pages do things at the same moment, whatever their computers' clocks say. */
@Service()
export class RoomClock implements Topic {
  readonly #socket = inject(RoomSocket);
  #answers: Answer[] = [];
  #ahead = performance.timeOrigin;
  #askedAt = 0;

  constructor() {
    inject(RoomSession).entered.subscribe(() => void this.#ask(firstQuestions));
  }

  /** The time in milliseconds, as `Date.now()`. While it is read, it is compared with the room's now and then. */
  now() {
    if (performance.now() - this.#askedAt > pause) void this.#ask(1);
    return performance.now() + this.#ahead;
  }

  /** Goes on without the room, and asks again after a reconnect. */
  clear() {
    this.#answers = [];
  }

  /**
   * Learns that the room's clock read `time` at some moment since `askedAt`, by `performance.now()`. The quickest
   * answer counts until a later one proves it wrong, as the computer may have slept.
   */
  learn(time: number, askedAt: number) {
    const heardAt = performance.now();
    const answer: Answer = { ahead: time - (askedAt + heardAt) / 2, doubt: (heardAt - askedAt) / 2 };
    const agreeing = this.#answers.filter(({ ahead, doubt }) => Math.abs(ahead - answer.ahead) <= doubt + answer.doubt);
    this.#answers = [answer, ...agreeing].slice(0, mostAnswers);
    this.#ahead = this.#answers.reduce((best, other) => (other.doubt < best.doubt ? other : best)).ahead;
  }

  async #ask(questions: number) {
    this.#askedAt = performance.now();
    if (!this.#socket.socket?.connected) return;
    for (let count = 0; count < questions; count++) {
      const askedAt = performance.now();
      const answer = await this.#socket.attempt("getServerTime");
      if (!answer) return;
      this.learn(answer.data, askedAt);
    }
  }
}
