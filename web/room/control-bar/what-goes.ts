/*
 * Puts together a warning for whoever ends the event. The outer call only collects services by
 * injection, so it must run where Angular allows inject; the function it returns reads their state
 * afresh each time, so one instance can serve for the whole event.
 */
import { inject } from "@angular/core";
import { PollService } from "../../polls/poll-service.ts";
import { ResultsCache } from "../../polls/results-cache.ts";
import { TriviaService } from "../../trivia/trivia-service.ts";
import { WebinarService } from "../../webinar/webinar-service.ts";
import { RoomClient } from "../room-client.ts";

/** Finds what nobody has any more when the event ends, in words for who ends it. */
export function whatGoes() {
  const [room, polls, webinar] = [inject(RoomClient), inject(PollService), inject(WebinarService)];
  const results = inject(ResultsCache);
  const hasVotes = () => polls.savedPolls.some((poll, place) => Object.keys(results.resultsOf(poll, place)).length);
  const trivia = inject(TriviaService);
  return () => {
    const texts = [
      trivia.TS_isTriviaStatus && "Results of the trivia stay only in the file that you have downloaded.",
      polls.hasActivePoll && "A poll is still open.",
      hasVotes() && "Results of polls stay only in the files that you have exported.",
      webinar._webinarDocData.some(({ ispublic }) => ispublic) && "The shared documents go with it.",
      room.isWhiteBoardRunning && "What is drawn on the board goes with it.",
    ];
    // A condition that doesn't hold leaves false in the list, and the filter drops it. With no
    // sentence left, join gives an empty string, which becomes undefined.
    return texts.filter((text) => text !== false).join(" ") || undefined;
  };
}
