import { inject } from "@angular/core";
import { isPanelist } from "../../protocol/room/rules.ts";
import { isMobileWebBrowser } from "../core/device.ts";
import { type BarItem } from "../room/control-bar/bar-items.ts";
import { isAdmitted } from "../room/page/room-screen.ts";
import { PollActions } from "./poll-actions.ts";

/** The polls' entry in the room's bar. It opens the form for the first poll, and then the board. */
export function pollItems(): BarItem[] {
  const actions = inject(PollActions);
  const { roomClient: room, pollService: polls } = actions;
  return [
    {
      icon: "bar_chart",
      caption: "Create Poll",
      isShown: () => room.isHostOrCoHost && !polls.hasSavedPolls && !polls.hasActivePoll,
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

/** The same for a webinar's stage, as one button. The audience has it while it can vote. */
export function webinarPollItems(): BarItem[] {
  const actions = inject(PollActions);
  const { roomClient: room, pollService: polls } = actions;
  return [
    {
      icon: "bar_chart",
      caption: "Polls",
      isShown: () => isPanelist(room.ME_me) || (polls.hasActivePoll && !isMobileWebBrowser),
      isOn: () => polls.pollValueselected,
      news: () => (polls.hasActivePoll && !polls.pollValueselected ? "Polls: one is running" : ""),
      press: () => actions.openPolls(),
    },
  ];
}
