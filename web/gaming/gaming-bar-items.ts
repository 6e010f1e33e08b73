/*
 * Supplies the room's control bar with the buttons of game events, and its More menu with the
 * lines that hide or show others' games. Each item asks the room afresh in isShown, so a list that
 * was built once still follows the room's state. gamingItems calls inject and therefore needs an
 * injection context, while gamingLines is handed its room.
 */
import { inject } from "@angular/core";
import type { BarItem } from "../room/control-bar/bar-items.ts";
import { ViewActions } from "../room/control-bar/view-actions.ts";
import { isAdmitted } from "../room/page/room-screen.ts";
import type { RoomClient } from "../room/room-client.ts";

/** The controls of game events. */
export function gamingItems(): BarItem[] {
  const actions = inject(ViewActions);
  const room = actions.roomClient;
  if (room.isGameEvent) void import("./streamers-list.ts").catch(() => {}); // shows the first game without a wait
  return [
    {
      icon: "sports_esports",
      caption: "Start Streaming",
      // An empty key leaves nothing to stream under, so the button stays away until a key has
      // arrived.
      isShown: () =>
        room.mayPlay &&
        room.status === "connected" &&
        isAdmitted(room) &&
        !room.Game_isMeStreaming &&
        room.Game_myStreamKey !== "",
      press: () => room.startGameStreaming(),
    },
    {
      icon: "stop_circle",
      caption: "Stop Streaming",
      isShown: () => room.isGameEvent && room.Game_isMeStreaming,
      isOnAir: () => true,
      press: () => room.stopGameStreaming(),
    },
    {
      icon: "trophy",
      caption: "All teams",
      isShown: () => room.isGamingTournamentEvent && room._tournamentTeamId !== null,
      press: () => actions.leaveTeam(),
    },
  ];
}

/** What a game event has in the bar's More menu. */
export function gamingLines(room: RoomClient): BarItem[] {
  return [
    {
      icon: "visibility_off",
      caption: "Hide game streams",
      // This line and the next test one flag in opposite ways, so at most one shows, and both
      // press the same toggle.
      isShown: () => room.isGameEvent && isAdmitted(room) && !room.Game_isStopIncomingGamingStream,
      press: () => room.toggleIncomingGameStreams(),
    },
    {
      icon: "visibility",
      caption: "Show game streams",
      isShown: () => room.isGameEvent && isAdmitted(room) && room.Game_isStopIncomingGamingStream,
      press: () => room.toggleIncomingGameStreams(),
    },
  ];
}
