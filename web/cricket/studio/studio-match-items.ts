/*
 * Builds the control bar's items for a studio's match: pairs that allow or withdraw the highlights
 * and the score card, and a pair that starts or stops HLS generation. The list is made once, but
 * each isShown is a function that reads the current state, so at most one item of a pair shows. It
 * calls inject, so it must run in an injection context, such as a field initializer.
 */
import { inject } from "@angular/core";
import { type BarItem } from "../../room/control-bar/bar-items.ts";
import { isDirector } from "../../room/page/room-screen.ts";
import { RoomClient } from "../../room/room-client.ts";
import { CricketEventService } from "../cricket-event-service.ts";

/** What hosts allow the viewers of a studio's match, and what its director does with the programme. */
export function studioMatchItems(): BarItem[] {
  const room = inject(RoomClient);
  const cricket = inject(CricketEventService);
  const mayAllow = () => room.watchesStudio && room.isHostOrCoHost;
  const broadcasts = () => room.watchesStudio && isDirector(room);
  // Both items share one press because the room's methods toggle. Their conditions are opposite: a
  // host sees "Hide Scorecard" while it is allowed, and "Allow Scorecard" otherwise.
  const toggle = (icon: string, isAllowed: () => boolean, allow: string, withdraw: string, press: () => unknown) => [
    { icon, caption: allow, isShown: () => mayAllow() && !isAllowed(), press },
    { icon, caption: withdraw, isShown: () => mayAllow() && isAllowed(), press },
  ];
  return [
    ...toggle(
      "smart_display",
      () => cricket.allowLiveHighlights,
      "Allow Live Highlights",
      "Stop Live Highlights",
      () => room.toggleLiveHighlights(),
    ),
    ...toggle(
      "scoreboard",
      () => cricket.allowScorecard,
      "Allow Scorecard",
      "Hide Scorecard",
      () => room.toggleScorecard(),
    ),
    {
      icon: "stream",
      caption: "Start studio HLS Generation",
      isShown: () => broadcasts() && !room.generateStudioHLS,
      press: () => room.startRTC2HLS(),
    },
    {
      icon: "stop_circle",
      caption: "Stop studio HLS Generation",
      isShown: () => broadcasts() && room.generateStudioHLS,
      press: () => room.stopRTC2HLS(),
    },
  ];
}
