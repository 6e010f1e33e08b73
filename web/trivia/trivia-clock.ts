import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { RoomClock } from "../room/client/room-clock.ts";

/** The game's seconds by the room's clock. Countdowns are redrawn at the start of each. */
@Service()
export class TriviaClock {
  readonly #clock = inject(RoomClock);
  #timer: ReturnType<typeof setTimeout> | undefined;
  now = 0;
  readonly ticked = new Subject<void>();

  /** Counts seconds from this instant, which may lie ahead. */
  countFrom(instant: number) {
    this.stop();
    this.now = this.#clock.now();
    const sinceEdge = (((this.now - instant) % 1000) + 1000) % 1000;
    this.#timer = setTimeout(() => {
      this.countFrom(instant);
      this.ticked.next();
    }, 1001 - sinceEdge);
  }

  stop() {
    clearTimeout(this.#timer);
  }
}
