import type { DatabaseSync } from "node:sqlite";
import { mostPlayers, mostTeams } from "../../protocol/rest/tournament-calls.ts";
import type { Accounts } from "../accounts/accounts.ts";
import type { Asker, Attempts } from "../brakes/attempts.ts";
import { oneByOne } from "../brakes/in-parts.ts";
import { transaction } from "../database.ts";
import { newEvents } from "../events/event-fields.ts";
import type { EventPeople } from "../events/event-people.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { TournamentTeams } from "./tournament-teams.ts";

export const limitsOf = ({ maxnumofteams, maxnumofplayersperteam }: StoredEvent) => ({
  teams: Math.min(Number(maxnumofteams ?? mostTeams), mostTeams),
  players: Math.min(Number(maxnumofplayersperteam ?? mostPlayers), mostPlayers),
});

interface PlaceParts {
  database: DatabaseSync;
  events: EventStore;
  eventPeople: EventPeople;
  teams: TournamentTeams;
  accounts: Accounts;
  runningEvents: RunningEvents;
  attempts: Attempts;
}

/** Approves teams whose players have all proved their addresses, as long as their tournament has places. */
export class TeamPlaces {
  readonly #parts: PlaceParts;

  constructor(parts: PlaceParts) {
    this.#parts = parts;
    const { accounts, teams, attempts } = parts;
    accounts.proved.add(async (userId, email) => {
      for await (const { teamId } of oneByOne(teams.waitingWith(email)))
        this.approveUnasked(teamId, attempts.askerOf(userId));
    });
  }

  /** Refuses when all places for approved teams are taken. */
  expectPlace(tournament: StoredEvent) {
    if (this.#parts.teams.approvedIn(tournament.eventId).length >= limitsOf(tournament).teams)
      throw new Refusal("All places of this tournament are taken", 409, { code: "FULL" });
  }

  /** Approves a team and invites its players, if it is ready. Whoever asks pays for its event. Answers with the team. */
  approve(teamId: string, asker: Asker) {
    const { database, events, eventPeople, teams, accounts, attempts } = this.#parts;
    return transaction(database, () => {
      const team = teams.team(teamId);
      const tournament = team && events.eventById(team.tournamentId);
      if (!tournament) throw new Refusal("This team was deleted", 404);
      if (team.eventId !== null || !team.players.every(({ email }) => accounts.hasProved(email))) return team;
      this.expectPlace(tournament);
      attempts.expectFrom(asker, "events of teams", newEvents); // their own are left to people whom others sign up
      const event = teams.approve(team, tournament);
      eventPeople.tell(null, event);
      return { ...team, eventId: event.eventId };
    });
  }

  /**
   * The same without the host, for a team that has just signed up or become ready. It waits for them if it is refused,
   * or if one of its players has a place already: strangers could sign somebody up again and again.
   */
  approveUnasked(teamId: string, asker: Asker) {
    const { events, teams, runningEvents } = this.#parts;
    const team = teams.team(teamId);
    const tournament = team && events.eventById(team.tournamentId);
    if (!tournament || runningEvents.isOver(tournament.eventNumber)) return;
    const playing = new Set(
      teams.approvedIn(tournament.eventId).flatMap(({ players }) => players.map(({ email }) => email)),
    );
    if (team.players.some(({ email }) => playing.has(email))) return;
    try {
      this.approve(teamId, asker);
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
    }
  }

  /** The same for all teams that wait, as a changed tournament may have places again, or another day. */
  async approveWaiting({ eventId: tournamentId }: StoredEvent, asker: Asker) {
    const waiting = this.#parts.teams.teamsOf(tournamentId).filter(({ eventId }) => eventId === null);
    for await (const { teamId } of oneByOne(waiting)) this.approveUnasked(teamId, asker);
  }
}
