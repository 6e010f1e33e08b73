import type { DatabaseSync } from "node:sqlite";
import { passcodeInLinks } from "../../protocol/event-record.ts";
import { unlessDamaged } from "../damaged-rows.ts";
import { freshTeamId } from "../events/event-fields.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { sharesOf } from "../brakes/shares.ts";

/** How many teams may wait for the host's answer, and how many of one network always may. */
const [mostWaiting, fewWaiting] = [500, 10];

interface Player {
  name: string;
  email: string;
}
export interface Team {
  teamId: string;
  /** The id of the tournament's event. */
  tournamentId: number;
  teamName: string;
  players: Player[];
  /** The id by which the form that signed it up knows it. */
  signUpId: string | null;
  /** The id of the event in which it plays, once it is approved. */
  eventId: number | null;
}

type SignUp = Pick<Team, "teamName" | "players" | "signUpId">;

/** What a team's event takes over from its tournament. */
const sharedWith = (tournament: StoredEvent) => ({
  startTime: tournament.startTime,
  endTime: tournament.endTime,
  plannedEnd: tournament.plannedEnd,
  clientInfo: tournament.clientInfo,
  eventDate: tournament.eventDate,
  layout: tournament.layout,
  tournamentNumber: tournament.eventNumber,
  tournamentPass: passcodeInLinks(tournament),
});

/** The teams that signed up for tournaments, and the events of those that were approved. */
export class TournamentTeams {
  readonly #database: DatabaseSync;
  readonly #events: EventStore;

  constructor(database: DatabaseSync, events: EventStore) {
    this.#database = database;
    this.#events = events;
    database.exec(`
      CREATE TABLE IF NOT EXISTS tournamentTeams (
        teamId TEXT PRIMARY KEY, tournamentId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE,
        teamName TEXT NOT NULL, players TEXT NOT NULL,
        eventId INTEGER REFERENCES events ON DELETE CASCADE, -- of an approved team: who deletes the one deletes the other
        payer TEXT NOT NULL DEFAULT '', -- who signed it up: an account, or a network
        signUpId TEXT
      ) STRICT;
      CREATE INDEX IF NOT EXISTS teamsOfTournament ON tournamentTeams (tournamentId);
      CREATE INDEX IF NOT EXISTS teamOfEvent ON tournamentTeams (eventId);
    `);
  }

  /** The teams in the order in which they signed up. */
  teamsOf(tournamentId: number) {
    return this.#all("tournamentId = ? ORDER BY rowid", tournamentId);
  }

  /** Those that have a place. */
  approvedIn(tournamentId: number) {
    return this.#all("tournamentId = ? AND eventId IS NOT NULL", tournamentId);
  }

  /** Those of all tournaments that wait for a place, and in which somebody with this address plays. */
  waitingWith(email: string) {
    const waiting = this.#all("eventId IS NULL AND instr(players, ?) ORDER BY rowid", JSON.stringify(email));
    return waiting.filter(({ players }) => players.some((player) => player.email === email));
  }

  team(teamId: string) {
    return this.#all("teamId = ?", teamId)[0] ?? null;
  }

  /** Signs a team up. Returns its id, or null if too many wait for an answer already. */
  signUp(tournamentId: number, { teamName, players, signUpId }: SignUp, payer: string) {
    const waiting = this.#database
      .prepare(
        "SELECT payer, count(*) AS held FROM tournamentTeams WHERE tournamentId = ? AND eventId IS NULL GROUP BY payer",
      )
      .all(tournamentId);
    if (!sharesOf(waiting, mostWaiting, fewWaiting).fits(payer, 1)) return null;
    const teamId = freshTeamId();
    this.#database
      .prepare(
        "INSERT INTO tournamentTeams (teamId, tournamentId, teamName, players, payer, signUpId) VALUES (?, ?, ?, ?, ?, ?)",
      )
      .run(teamId, tournamentId, teamName, JSON.stringify(players), payer, signUpId);
    return teamId;
  }

  change(teamId: string, { teamName, players }: SignUp) {
    this.#database
      .prepare("UPDATE tournamentTeams SET teamName = ?, players = ? WHERE teamId = ?")
      .run(teamName, JSON.stringify(players), teamId);
  }

  /** Makes the team's event, which begins and ends with the tournament, and to which its players are invited. */
  approve({ teamId, teamName, players }: Team, tournament: StoredEvent) {
    const event = this.#events.create({
      ...sharedWith(tournament),
      userId: tournament.userId,
      eventNumber: teamId,
      eventName: teamName,
      eventType: { eventTypeId: 1 },
      inviteEmaillist: [...new Set(players.map(({ email }) => email))].map((email) => `${email},`).join(""),
      isTournamentMode: 1,
      isGamingMode: 1,
      lockLobby: 0,
    });
    if (!event) throw new Error(`The number ${teamId} is taken`);
    this.#database.prepare("UPDATE tournamentTeams SET eventId = ? WHERE teamId = ?").run(event.eventId, teamId);
    queueMicrotask(() => this.#events.changed.call(tournament.eventNumber));
    return event;
  }

  delete(teamId: string) {
    this.#database.prepare("DELETE FROM tournamentTeams WHERE teamId = ?").run(teamId);
  }

  /** The events of the approved teams, with their invitations. */
  eventsOf(tournamentId: number) {
    return this.teamsOf(tournamentId).flatMap(({ eventId }) => (eventId && this.#events.eventById(eventId)) || []);
  }

  /** Changes the teams' events as the tournament was changed. Answers with each as it was before and is now. */
  follow(tournament: StoredEvent) {
    return this.eventsOf(tournament.eventId).map((before) => {
      const event = { ...before, ...sharedWith(tournament) };
      this.#events.update(event);
      return { before, event };
    });
  }

  #all(conditionAndOrder: string, value: number | string): Team[] {
    return this.#database
      .prepare(`SELECT * FROM tournamentTeams WHERE ${conditionAndOrder}`)
      .all(value)
      .flatMap((row) => {
        const team = row as unknown as Team & { players: string };
        return (
          unlessDamaged(`team ${team.teamId}`, () => ({ ...team, players: JSON.parse(team.players) as Player[] })) ?? []
        );
      });
  }
}
