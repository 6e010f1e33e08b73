import * as v from "valibot";
import { readableName } from "../person-name.ts";
import { anyId, eventNumber, shortList } from "../texts.ts";
import { emailAddress } from "../email-address.ts";
import { anyone, signedIn } from "./call.ts";

/** Most teams of a tournament, and players of a team. */
export const mostTeams = 25;
export const mostPlayers = 4;

const name = (missing: string) =>
  v.pipe(v.string(), v.transform(readableName), v.nonEmpty(missing), v.maxLength(100, "Use a shorter name"));

const player = v.object({ name: name("Enter the name of each player"), email: emailAddress });
const yes = v.picklist([0, 1]);

const tournamentTeam = v.object({
  /** The number of the team's event, once it is approved. */
  teamId: v.string(),
  teamName: v.string(),
  playerDetails: v.array(v.object({ ...player.entries, isVerifiedUser: yes })),
  isFinalized: yes,
  /** The tournament's number. */
  tournamentId: v.string(),
});
export interface TournamentTeam extends v.InferOutput<typeof tournamentTeam> {}

const service = "/form/rest/gaming/rsvp";
const teamId = anyId;

/**
 * Teams sign up for a tournament by a public form. Each is approved, and gets an event of its own, as soon as all its
 * players have proved their addresses.
 */
export const tournamentCalls = {
  getRSVPTeams: signedIn(
    `POST ${service}/getRSVPTeams`,
    { tournamentId: eventNumber },
    { teams: v.array(tournamentTeam) },
  ),
  /** Approves a team. All its players need accounts with proved addresses; a refusal says who hasn't. */
  finalizeRSVP: signedIn(`POST ${service}/finalizeRSVP`, { teamId }, { team: tournamentTeam }),
  deleteRSVPByTeamId: signedIn(`POST ${service}/deleteRSVPByTeamId`, { teamId }, {}, { once: true }),
  /** The tournament for which a team is about to sign up. */
  getRSVPTournament: anyone(
    `POST ${service}/getRSVPTournament`,
    { tournamentId: eventNumber },
    { eventName: v.string(), hostName: v.string(), startTime: v.number(), mostPlayers: v.number() },
  ),
  createRSVP: anyone(
    `POST ${service}/createRSVP`,
    {
      tournamentId: eventNumber,
      teamName: name("Enter the name of your team"),
      playerDetails: v.pipe(shortList(player, mostPlayers), v.minLength(1, "Name at least one player")),
      /** An id of the form: sent again with changes by somebody who missed the answer, it changes the team. */
      signUpId: v.optional(anyId),
    },
    {},
    { once: true },
  ),
};
