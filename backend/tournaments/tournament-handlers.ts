/*
 * Answers the calls about teams in tournaments, for hosts who list, approve and delete teams and
 * for anybody who signs one up. Host calls first find the tournament and check that it is the
 * caller's, since the stores below check no rights. Sign-ups need no such right, so they are held
 * back by counted attempts and by the tournament's limits instead. A stored team is then offered
 * to TeamPlaces, which gives it an event at once or leaves it waiting.
 */
import { isDeepStrictEqual } from "node:util";
import { isTournament } from "../../protocol/event-record.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { tournamentCalls, TournamentTeam } from "../../protocol/rest/tournament-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Accounts } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { expectToCome, ownEvent } from "../events/event-rights.ts";
import type { EventPeople } from "../events/event-people.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import { limitsOf, type TeamPlaces } from "./team-places.ts";
import type { Team, TournamentTeams } from "./tournament-teams.ts";

const signUps = { person: 30, network: 300, within: 10 * 60_000 };
const signUpsForOne = { person: 30, network: 100, within: 24 * 60 * 60_000 };

interface TournamentParts {
  events: EventStore;
  eventPeople: EventPeople;
  teams: TournamentTeams;
  teamPlaces: TeamPlaces;
  accounts: Accounts;
  runningEvents: RunningEvents;
  attempts: Attempts;
}

export function tournamentHandlers({
  events,
  eventPeople,
  teams,
  teamPlaces,
  accounts,
  runningEvents,
  attempts,
}: TournamentParts): RestHandlers<typeof tournamentCalls, UserRecord> {
  const shown = (team: Team, tournament: StoredEvent): TournamentTeam => ({
    teamId: team.teamId,
    teamName: team.teamName,
    playerDetails: team.players.map((player) => ({
      ...player,
      isVerifiedUser: accounts.hasProved(player.email) ? 1 : 0,
    })),
    isFinalized: team.eventId === null ? 0 : 1,
    tournamentId: tournament.eventNumber,
  });

  const ownTeam = (teamId: string, caller: UserRecord) => {
    const team = teams.team(teamId);
    return { team, tournament: ownEvent(team && events.eventById(team.tournamentId), caller) };
  };

  const openTournament = (eventNumber: string) => {
    const event = events.eventByNumber(eventNumber);
    if (!event || !isTournament(event)) throw new Refusal("There is no such tournament, or it was deleted", 404);
    expectToCome(event, runningEvents);
    return event;
  };

  return {
    getRSVPTeams: ({ tournamentId }, caller) => {
      const tournament = ownEvent(events.eventByNumber(tournamentId), caller);
      return { teams: teams.teamsOf(tournament.eventId).map((team) => shown(team, tournament)) };
    },
    finalizeRSVP: ({ teamId }, caller, sender) => {
      // This must come before the approval, which would approve a team for whoever asks.
      const { tournament } = ownTeam(teamId, caller);
      return { team: shown(teamPlaces.approve(teamId, sender), tournament) };
    },
    deleteRSVPByTeamId: async ({ teamId }, caller) => {
      const { team, tournament } = ownTeam(teamId, caller);
      const event = team?.eventId ? events.eventById(team.eventId) : null;
      if (team?.eventId) {
        // Players are told while the event still exists, and not at all once the tournament is
        // over.
        if (event && !runningEvents.isOver(tournament.eventNumber)) await eventPeople.tellLast(event, "uninvited");
        runningEvents.end(teamId);
        events.delete(team.eventId); // the team goes with it
        events.changed.call(tournament.eventNumber);
      } else teams.delete(teamId);
      return {};
    },
    getRSVPTournament: ({ tournamentId }) => {
      const event = openTournament(tournamentId);
      teamPlaces.expectPlace(event);
      const { eventName, hostName, startTime } = event;
      return {
        eventName: eventName ?? "",
        hostName: hostName ?? "",
        startTime,
        mostPlayers: limitsOf(event).players,
      };
    },
    createRSVP: ({ tournamentId, teamName, playerDetails: players, signUpId = null }, _, sender) => {
      attempts.expectFrom(sender, "tournament sign-ups", signUps);
      const tournament = openTournament(tournamentId);
      const signedUp = teams.teamsOf(tournament.eventId);
      // A form without an id matches no team; otherwise two such forms, both with null, would
      // overwrite each other.
      const former = signedUp.find((team) => signUpId !== null && team.signUpId === signUpId);
      if (former?.eventId) {
        // The same form sent twice, as after a lost answer, succeeds again without a change. This
        // precedes the check for places, so an approved team isn't told that the tournament is
        // full.
        if (isDeepStrictEqual([former.teamName, former.players], [teamName, players])) return {};
        throw new Refusal("Your team has its place already. Ask the host to change it", 409);
      }
      // Only approved teams take places, so more teams than the limit may sign up and wait.
      teamPlaces.expectPlace(tournament);
      const { players: most } = limitsOf(tournament);
      if (players.length > most) throw new Refusal(`A team of this tournament has at most ${String(most)} players`);
      if (new Set(players.map(({ email }) => email)).size < players.length)
        throw new Refusal("Each player needs an address of their own");
      // The former team is left out, so that a form sent again can keep its own name.
      if (signedUp.some((team) => team !== former && team.teamName.toLowerCase() === teamName.toLowerCase()))
        throw new Refusal("Another team has this name. Choose a different one", 409);
      // Counted apart for each tournament and only after the checks above, so that forms refused
      // for a name or a player don't use it up.
      attempts.expectFrom(sender, `teams for ${tournament.eventNumber}`, signUpsForOne);
      const signUp = { teamName, players, signUpId };
      // Changing keeps the team's id and its turn in the order of sign-ups, and needs no new share
      // of the waiting teams.
      if (former) teams.change(former.teamId, signUp);
      const teamId = former?.teamId ?? teams.signUp(tournament.eventId, signUp, attempts.payerOf(sender));
      if (teamId === null) throw new Refusal("Too many teams wait for an answer. Ask the host", 409);
      // A refusal in here is swallowed: the team stays stored and waits for the host, and the
      // sender still gets a success.
      teamPlaces.approveUnasked(teamId, sender);
      return {};
    },
  };
}
