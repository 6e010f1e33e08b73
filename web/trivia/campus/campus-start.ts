import { inject, Service } from "@angular/core";
import type { TriviaQuestion } from "../../../protocol/trivia-question.ts";
import { RoomClient } from "../../room/room-client.ts";
import { HostSteps } from "../game/host-steps.ts";
import { TriviaService } from "../trivia-service.ts";

/** The way of the host to a game that everybody plays alone. */
@Service()
export class CampusStart {
  readonly #room = inject(RoomClient);
  readonly #trivia = inject(TriviaService);
  readonly #steps = inject(HostSteps);
  questions: readonly TriviaQuestion[] = [];

  /** The room gets the questions first: thousands of words take a moment. */
  async startTriviaMode(questions: TriviaQuestion[]) {
    this.questions = questions;
    this.#trivia.TS_preparingCampusTriviaQuestion = true;
    this.#trivia.TS_showpanel = "campustriviaquestionreadypannel";
    const isThere = await this.#steps.take(() => this.#room.sendCampusTriviaQuestions(questions));
    this.#trivia.TS_preparingCampusTriviaQuestion = false;
    if (!isThere) this.#trivia.TS_showpanel = "mainpanel";
  }

  startCampusTrivia() {
    return this.#steps.begin(async () => {
      await this.#room.distributeQuestionsToAll(true);
      await this.#room.startTrivia(true, true);
    });
  }
}
