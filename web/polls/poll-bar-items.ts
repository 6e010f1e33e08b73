import { inject } from "@angular/core";
import { type BarItem, leads } from "../room/control-bar/bar-items.ts";
import { isAdmitted } from "../room/page/room-screen.ts";
import { PollActions } from "./poll-actions.ts";

/** The polls' entry in the bar under the room: it writes the first poll, then opens the board. */
export function pollItems(): BarItem[] {
  const actions = inject(PollActions);
  const { roomClient: room, pollService: polls } = actions;
  return [
    {
      icon: "bar_chart",
      caption: "Create Poll",
      isShown: () => leads(room) && !polls.hasSavedPolls && !polls.hasActivePoll,
      press: () => actions.openPollCreator(),
    },
    {
      icon: "bar_chart",
      caption: "Poll",
      isShown: () => polls.pollHostPanel && isAdmitted(room),
      isOn: () => polls.pollValueselected,
      press: () => actions.selectionManage(),
    },
  ];
}
