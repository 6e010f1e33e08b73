import type { Server, Socket } from "socket.io";
import type { EventRecord } from "../../protocol/event-record.ts";
import { type NotificationData, SOCK_NOTIFICATION } from "../../protocol/room/room.ts";
import type { TournamentTeamEntry } from "../../protocol/room/tournament.ts";
import { contained } from "../listeners.ts";
import { others } from "./member.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { RunningEvent } from "./running-event.ts";

export const halfDay = 12 * 60 * 60_000;

/** Milliseconds between two lists of teams for people who choose one. */
const pause = 300;

const ended: NotificationData<"tournamentEnded"> = { message: "The host has ended this tournament." };

/** The socket room of people who look at a tournament's teams. No event's id has a space. */
export const lobbyOf = (tournamentNumber: string) => `teams of ${tournamentNumber}`;

/** Tournaments take place in the rooms of their teams. */
export class Tournaments {
  readonly #io: Server;
  readonly #platform: RoomPlatform;
  readonly #running: ReadonlyMap<string, RunningEvent>;
  /** Numbers of tournaments whose list is about to be sent. */
  readonly #toTell = new Set<string>();
  /** When tournaments were ended by their host, by the event's id, unless they were begun anew. */
  readonly #ends: Map<number, number>;

  constructor(io: Server, platform: RoomPlatform, running: ReadonlyMap<string, RunningEvent>) {
    this.#io = io;
    this.#platform = platform;
    this.#running = running;
    this.#ends = platform.roomStore.tournamentEnds();
  }

  /** The open rooms of a tournament's teams. */
  roomsOf(tournament: EventRecord) {
    return this.#platform.teamsOf(tournament).flatMap(({ eventNumber = "" }) => this.#running.get(eventNumber) ?? []);
  }

  /** A tournament and its teams, as they have one end. */
  eventsOf(number: string) {
    const tournament = this.#platform.eventByNumber(number);
    return tournament ? [tournament, ...this.#platform.teamsOf(tournament)] : [];
  }

  /** Whether a tournament is over. A rehearsal doesn't count, and each of several days begins anew. */
  isOver({ eventId = 0, startTime }: EventRecord) {
    return (this.#ends.get(eventId) ?? -1) >= Math.max(startTime ?? 0, Date.now() - halfDay);
  }

  begin({ eventId = 0 }: EventRecord) {
    if (this.#ends.delete(eventId)) this.#keepEnd(eventId);
  }

  /** Ends a tournament for everybody, in its teams and between them. Whoever ends it knows already. */
  end(tournament: EventRecord, by: Socket) {
    const { eventId = 0 } = tournament;
    this.#ends.set(eventId, Date.now());
    this.#keepEnd(eventId);
    this.sendOut(tournament, by);
  }

  /** Sends everybody out, also when the tournament is deleted. */
  sendOut(tournament: EventRecord, from: Server | Socket = this.#io) {
    for (const { room } of this.roomsOf(tournament)) {
      room.tellEverybody(others(), "tournamentEnded", ended);
      room.close();
    }
    from.to(lobbyOf(tournament.eventNumber ?? "")).emit(SOCK_NOTIFICATION, { type: "tournamentEnded", data: ended });
  }

  teamsInfo(tournament: EventRecord): TournamentTeamEntry[] {
    return this.#platform.teamsOf(tournament).map(({ eventNumber: id = "", eventName }) => {
      const team = this.#running.get(id);
      const viewers = team?.room.people.filter(({ record }) => !record.isTeamHost) ?? [];
      return { id, name: eventName ?? "", viewers: viewers.length, isActive: team?.gaming.isPlayed ?? false };
    });
  }

  /** Tells people who choose a team about this one. All teams of a tournament come as one list. */
  tellOf({ room, gaming }: RunningEvent) {
    const number = room.event.tournamentNumber;
    if (!number) return;
    const tell = () => this.#tell(number);
    const tellSoon = () => {
      if (this.#toTell.has(number)) return;
      this.#toTell.add(number);
      room.after(pause, tell);
    };
    for (const change of [room.arrived, room.left, gaming.changed]) change.add(tellSoon);
    room.closed.add(tell); // and what it was about to tell
  }

  /** Follows a team that was approved or is gone. */
  follow(number: string) {
    if (this.#io.sockets.adapter.rooms.has(lobbyOf(number))) this.#tell(number);
  }

  /** Stores the end. With a full disk the tournament ends all the same. */
  #keepEnd(eventId: number) {
    const keep = () => this.#platform.roomStore.keepTournamentEnd(eventId, this.#ends.get(eventId) ?? null);
    void contained("Keeping a tournament's end", keep);
  }

  #tell(number: string) {
    this.#toTell.delete(number);
    const tournament = this.#platform.eventByNumber(number);
    const data: NotificationData<"updateTeamsInfo"> = { teamsInfo: tournament ? this.teamsInfo(tournament) : [] };
    this.#io.to(lobbyOf(number)).emit(SOCK_NOTIFICATION, { type: "updateTeamsInfo", data });
  }
}
