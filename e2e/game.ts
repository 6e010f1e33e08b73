import type { Page } from "@playwright/test";
import type { TriviaQuestion } from "../protocol/trivia-question.ts";
import { ask, type Meeting } from "./meeting.ts";

export const triviaEvent = { isScheduleMode: false, isTriviaMode: true };
const answerTime = 15_000;

/** Adds a question whose first option of two is right, without using the editor. */
export const addQuestion = (
  host: Page,
  { eventNumber }: Meeting,
  questionText: string,
  time = answerTime,
  media: Partial<TriviaQuestion> = {},
) =>
  ask(host, "/trivia/submitNewQuestion", {
    questionBank: {
      eventId: eventNumber,
      triviaType: "normal",
      questionText,
      optionA: "Right",
      optionB: "Wrong",
      correctOption: "A",
      time,
      ...media,
    },
  });

/** Presses the button for the host's next step, as soon as the game allows it. */
export const take = (host: Page, name: string) => host.getByRole("button", { name, exact: true }).click();

/** An event of the game in which everybody plays alone. */
export const campusEvent = { ...triviaEvent, isCampusTriviaMode: true };

/** Leaves the tab and comes back, as somebody who looks something up elsewhere. */
export const leaveTab = (page: Page) =>
  page.evaluate(() => {
    for (const isHidden of [true, false]) {
      Object.defineProperty(document, "hidden", { get: () => isHidden, configurable: true });
      document.dispatchEvent(new Event("visibilitychange"));
    }
  });
