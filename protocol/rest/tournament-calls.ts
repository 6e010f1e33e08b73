import * as v from "valibot";
import { readableName } from "../person-name.ts";
import { anyId, eventNumber, shortList } from "../texts.ts";
import { emailAddress } from "../email-address.ts";
import { anyone, signedIn } from "./call.ts";

/** A tournament may have this many teams, and each of them this many players. */
export const mostTeams = 25;
export const mostPlayers = 4;

const name = (missing: string) =>
  v.pipe(v.string(), v.transform(readableName), v.nonEmpty(missing), v.maxLength(100, "Use a shorter name"));

const player = v.object({ name: name("Enter the name of each player"), email: emailAddress });
const yes = v.picklist([0, 1]);

const tournamentTeam = v.object({
  /** The number of its event, once it is approved. */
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

/** Teams sign up for a tournament by a public form, and its host approves them: each then has an event of its own. */
export const tournamentCalls = {
  getRSVPTeams: signedIn(
    `POST ${service}/getRSVPTeams`,
    { tournamentId: eventNumber },
    { teams: v.array(tournamentTeam) },
  ),
  /** Approves a team whose players all have accounts with proved addresses. The answer tells who hasn't. */
  finalizeRSVP: signedIn(`POST ${service}/finalizeRSVP`, { teamId }, { team: tournamentTeam }),
  deleteRSVPByTeamId: signedIn(`POST ${service}/deleteRSVPByTeamId`, { teamId }, {}, { once: true }),
  /** What a team is about to sign up for. */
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
      /** Of one form: who didn't hear the answer, and sends it again with changes, changes the team. */
      signUpId: v.optional(anyId),
    },
    {},
    { once: true },
  ),
};
