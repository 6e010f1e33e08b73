import { inject, Service } from "@angular/core";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

const firstQuestions = 8;
const mostAnswers = 8;
const pause = 10_000;

/** Between asking and hearing, the room's clock was `ahead` of this page's, give or take half the way there and back. */
interface Answer {
  ahead: number;
  doubt: number;
}

/** The room's time, by which all pages do things at the same moment, however their computers' clocks are set. */
@Service()
export class RoomClock implements Topic {
  readonly #socket = inject(RoomSocket);
  #answers: Answer[] = [];
  #ahead = performance.timeOrigin;
  #askedAt = 0;

  constructor() {
    inject(RoomSession).entered.subscribe(() => void this.#ask(firstQuestions));
  }

  /** In milliseconds, as `Date.now()`. Asks the room from time to time while it is read. */
  now() {
    if (performance.now() - this.#askedAt > pause) void this.#ask(1);
    return performance.now() + this.#ahead;
  }

  /** The time goes on without the room; on the way back in it is asked anew. */
  clear() {
    this.#answers = [];
  }

  /**
   * The room's clock read `time` at some moment between `askedAt`, by `performance.now()`, and this one. The quickest
   * answer counts, until a later one proves it wrong: the computer may have slept.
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
