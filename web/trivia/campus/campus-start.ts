import { inject, Service } from "@angular/core";
import type { TriviaQuestion } from "../../../protocol/trivia-question.ts";
import { codeOf } from "../../core/rest/remote.ts";
import { RoomClient } from "../../room/room-client.ts";
import { HostSteps } from "../game/host-steps.ts";
import { TriviaService } from "../trivia-service.ts";

/** How the host starts a game that everybody plays alone. */
@Service()
export class CampusStart {
  readonly #room = inject(RoomClient);
  readonly #trivia = inject(TriviaService);
  readonly #steps = inject(HostSteps);

  /** Sends the questions to the room first, as thousands of words take a moment. */
  async startTriviaMode(questions: TriviaQuestion[]) {
    this.#trivia.preparedTimes = questions.map(({ time }) => time);
    this.#trivia.TS_preparingCampusTriviaQuestion = true;
    this.#trivia.TS_showpanel = "campustriviaquestionreadypannel";
    const isThere = await this.#steps.take(() => this.#room.sendCampusTriviaQuestions(questions));
    this.#trivia.TS_preparingCampusTriviaQuestion = false;
    if (!isThere) this.#trivia.TS_showpanel = "mainpanel";
  }

  startCampusTrivia() {
    return this.#steps.begin(async () => {
      await this.#room.distributeQuestionsToAll(true);
      try {
        await this.#room.startTrivia(true, true);
      } catch (error) {
        if (codeOf(error) === "NO_QUESTIONS") this.#trivia.TS_showpanel = "mainpanel"; // lost with the former room
        throw error;
      }
    });
  }
}
