import { TriviaRole } from "../../../protocol/enumerations.ts";
import type { TriviaPhase } from "../../../protocol/trivia-phase.ts";
import type { TriviaPanel } from "./panel-state.ts";

interface Viewer {
  isTriviaHost: boolean;
  triviaRole?: TriviaRole | undefined;
}

interface Game {
  isRunning: boolean;
  /** Whether the final standings are open. */
  hasEnded: boolean;
}

/** Whether somebody has the panel: the host, and players until they leave the final standings. */
export const hasPanel = ({ isTriviaHost, triviaRole }: Viewer, { isRunning, hasEnded }: Game, isWanted: boolean) =>
  isTriviaHost ? isWanted || isRunning : (isRunning || hasEnded) && triviaRole === TriviaRole.TriviaPlaying;

const results: TriviaPanel[] = ["leaderboard", "showParticipantViewCorrectAnswerPanel"];
const preparation: TriviaPanel[] = [
  "triviamainpanel",
  "mainpanel",
  "questionpanel",
  "exportquestion",
  "plalyvimoriapanel",
  "playvimoriamyquestionpanel",
  "triviamodepanel",
  "campustriviaquestionreadypannel",
];

/** The view that the panel shows: the one that was last opened, if the game allows it. */
export function panelViewOf(opened: TriviaPanel, { isRunning, hasEnded }: Game, phase: TriviaPhase): TriviaPanel {
  if (isRunning && phase === "getReady") return "countertimerpanel";
  if (results.includes(opened)) return opened;
  if (hasEnded) return "leaderboard";
  if (isRunning) return "starttriviapanel";
  return preparation.includes(opened) ? opened : "triviamainpanel";
}
