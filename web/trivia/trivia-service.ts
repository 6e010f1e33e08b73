import { inject, Service } from "@angular/core";
import { compose } from "../room/client/compose.ts";
import { CampusGame } from "./campus/campus-game.ts";
import { TriviaPanelState } from "./panel/panel-state.ts";
import { TriviaGame } from "./trivia-game.ts";

/** Everything that this page knows of trivia, from three services. Where one of them is enough, inject that one. */
@Service()
export class TriviaService extends compose(TriviaGame, CampusGame, TriviaPanelState) {
  readonly #game = inject(TriviaGame);
  readonly #campus = inject(CampusGame);

  /** Forgets everything about another game than the one that began at this time. */
  follow(startedAt: number) {
    if (startedAt === this.startedAt) return;
    this.TS_clearTriviaDetails();
    this.startedAt = startedAt;
    this.dialogRefStopTrivia?.close();
  }

  /** Forgets the game. */
  TS_clearTriviaDetails() {
    this.#game.clear();
    this.#campus.clear();
    this.TS_showpanel = "triviamainpanel";
  }
}
