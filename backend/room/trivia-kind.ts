import { TriviaRole } from "../../protocol/enumerations.ts";
import type { Groups } from "./groups.ts";
import type { Member, Right } from "./member.ts";

/** What differs between a game with a host and one that everybody plays alone. `Trivia` begins and ends both. */
export interface TriviaKind {
  /** Whether nothing that players tell each other can help them any more. */
  readonly isOver: boolean;
  readonly startedAt: number;
  /** Begins the game, or refuses if something is missing. */
  begin(): void;
  end(): void;
  /** Whether players may see this question by now, or its options. */
  shows(questionId: string, isOption: boolean): boolean;
  stopPlaying(me: Member): void;
  /** Follows somebody who leads the game from now on. */
  takeOver(member: Member): void;
}

/** Whoever is in a group plays, except the game's host. */
export const playersIn =
  (groups: Groups): Right =>
  ({ id, record }) =>
    record.triviaRole === TriviaRole.TriviaPlaying && !record.isTriviaHost && groups.list.of(id) !== undefined;
