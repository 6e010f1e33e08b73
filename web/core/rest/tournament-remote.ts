/*
 * Sends requests about a tournament's teams through the inherited `call`, each with its
 * description from `tournamentCalls`. `teamsOf` and `approve` unwrap the answer, so their callers
 * get the teams or the team itself, while the others hand on the whole answer.
 */
import { Service } from "@angular/core";
import type { BodyOf } from "../../../protocol/rest/call.ts";
import { tournamentCalls } from "../../../protocol/rest/tournament-calls.ts";
import { Remote } from "./remote.ts";

/** Calls about tournaments' teams. */
@Service()
export class TournamentRemote extends Remote {
  async teamsOf(tournamentId: string) {
    return (await this.call(tournamentCalls.getRSVPTeams, { tournamentId })).teams;
  }
  async approve(teamId: string) {
    return (await this.call(tournamentCalls.finalizeRSVP, { teamId })).team;
  }
  delete = (teamId: string) => this.call(tournamentCalls.deleteRSVPByTeamId, { teamId });

  tournament = (tournamentId: string) => this.call(tournamentCalls.getRSVPTournament, { tournamentId });
  signUp = (team: BodyOf<typeof tournamentCalls.createRSVP>) => this.call(tournamentCalls.createRSVP, team);
}
