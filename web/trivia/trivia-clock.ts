import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { RoomClock } from "../room/client/room-clock.ts";

/** The seconds of the game by the room's clock: what counts down is drawn anew at the edge of each. */
@Service()
export class TriviaClock {
  readonly #clock = inject(RoomClock);
  #timer: ReturnType<typeof setTimeout> | undefined;
  now = 0;
  readonly ticked = new Subject<void>();

  /** Seconds begin at this instant, which may still come. */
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
