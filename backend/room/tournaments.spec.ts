/*
 * Counts how many lists go out when something happens in many teams of one tournament at a time.
 * Timers given to `after` land in `due` and run when the test says so.
 */
import type { Server } from "socket.io";
import { expect, it, vi } from "vitest";
import { Listeners } from "../listeners.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { RunningEvent } from "./running-event.ts";
import { Tournaments } from "./tournaments.ts";

it("sends one list for all that happens in a tournament's teams at a time", () => {
  const due: (() => void)[] = [];
  const after = (_pause: number, run: () => void) => due.push(run);
  const emit = vi.fn();
  const roomStore = { tournamentEnds: () => new Map() };
  const platform = { eventByNumber: () => ({}), teamsOf: () => [], roomStore } as unknown as RoomPlatform;
  const tournaments = new Tournaments({ to: () => ({ emit }) } as unknown as Server, platform, new Map());
  const teams = Array.from({ length: 25 }, () => {
    const [arrived, left, closed, changed] = [new Listeners(), new Listeners(), new Listeners(), new Listeners()];
    const team = { room: { event: { tournamentNumber: "100" }, arrived, left, closed, after }, gaming: { changed } };
    tournaments.tellOf(team as unknown as RunningEvent);
    return team.room;
  });
  // The second round shows that sending a list clears the tournament's mark. In each round 25
  // arrivals queue a single run; if the number stayed in `#toTell`, the next arrivals would queue
  // none and `emit` would stay at one call.
  for (const lists of [1, 2]) {
    for (const { arrived } of teams) arrived.call();
    for (const run of due.splice(0)) run();
    expect(emit).toHaveBeenCalledTimes(lists);
  }
});
