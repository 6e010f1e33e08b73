import * as v from "valibot";
import { eventRecord } from "../event-record.ts";
import { eventNumber, shortText } from "../texts.ts";
import { nothing, request, requestUpTo } from "./message.ts";
import { newcomer } from "./session.ts";

const team = v.object({
  /** The number of its event. */
  id: v.string(),
  name: v.string(),
  viewers: v.number(),
  /** Whether one of its players streams. */
  isActive: v.boolean(),
});
export interface TournamentTeamEntry extends v.InferOutput<typeof team> {}

/**
 * A tournament has no room of its own: people who are in it see its teams, and enter the room of one. Until
 * `leaveTheater` their page is then in that room as in any other.
 */
export const tournament = {
  requests: {
    GAME_REGISTER_PEER: requestUpTo({ letters: 10_000 })(
      v.object({ ...newcomer, tournamentId: eventNumber, isNewTournament: v.boolean() }),
      v.object({ serverTime: v.number() }),
    ),
    getTeamsInfo: request(nothing, v.array(team)),
    joinTeamInTournament: requestUpTo({ letters: 10_000 })(
      v.object({
        teamId: eventNumber,
        token: v.nullable(shortText(5000)),
        /** Set after a lost connection, so that a player doesn't begin again what has ended. */
        isBack: v.optional(v.boolean(), false),
      }),
    ),
    /** Leaves a team's room. The answer has the tournament's event. */
    leaveTheater: request(v.object({ teamId: eventNumber }), eventRecord),
    /** Ends the rooms of all teams, for everybody. */
    endTournament: request(nothing),
  },
  notifications: {
    updateTeamsInfo: v.object({ teamsInfo: v.array(team) }),
    tournamentEnded: v.object({ message: v.string() }),
  },
  snapshot: {},
};
