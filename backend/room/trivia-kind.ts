import { TriviaRole } from "../../protocol/enumerations.ts";
import type { Groups } from "./groups.ts";
import type { Member, Right } from "./member.ts";

/** What differs between a game that its host leads and one that everybody plays alone. `Trivia` begins and ends both. */
export interface TriviaKind {
  /** Nothing that players tell each other can help them any more. */
  readonly isOver: boolean;
  readonly startedAt: number;
  /** Refuses where something is missing. */
  begin(): void;
  end(): void;
  /** Players may see this question by now, or its options. */
  shows(questionId: string, isOption: boolean): boolean;
  stopPlaying(me: Member): void;
  /** Somebody else hosts the game from now on. */
  takeOver(member: Member): void;
}

/** Whoever is in a group plays, but the host of the game. */
export const playersIn =
  (groups: Groups): Right =>
  ({ id, record }) =>
    record.triviaRole === TriviaRole.TriviaPlaying && !record.isTriviaHost && groups.list.of(id) !== undefined;
