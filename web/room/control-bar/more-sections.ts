import { EventKind } from "../../../protocol/enumerations.ts";
import { leads, type BarItem } from "./bar-items.ts";
import type { ViewActions } from "./view-actions.ts";

/** Lines of the More menu under one heading, which shows while one of them does. */
export interface MoreSection {
  heading: string;
  items: BarItem[];
}

/** The More menu from top to bottom. The lines of a feature come from a function in its own folder. */
export function moreSections(actions: ViewActions): MoreSection[] {
  const room = actions.roomClient;
  const isConference = () => room.Event_mode === EventKind.Conference;
  const isTrivia = () => room.Event_mode === EventKind.Trivia;
  const maySwitch = () => leads(room) && !room.isTriviaRunning;
  const showsAll = () =>
    !(room.Event_isBreakoutRoomEnabled ? room.ME_isShowGroupOnlyVideo : room.ME_isShowStageOnlyVideo);
  return [
    {
      heading: "Vimoverse",
      items: [
        {
          icon: "trophy",
          caption: "Begin Trivia",
          isShown: () => maySwitch() && !isTrivia() && !!room.ME_me?.isTriviaHost,
          press: () => actions.switchTriviaEvent(),
        },
        {
          icon: "co_present",
          caption: "Begin Conference",
          isShown: () => maySwitch() && !isConference(),
          press: () => actions.switchConferenceEvent(),
        },
        {
          icon: "groups",
          caption: "Start Normal Event",
          isShown: () => maySwitch() && (isConference() || isTrivia()),
          press: () => actions.switchNormalEvent(),
        },
      ],
    },
    {
      heading: "Actions",
      items: [
        {
          icon: "trophy",
          caption: "Show Trivia",
          isShown: () => isTrivia() && !!room.ME_me?.isTriviaHost && !actions.trivia.TS_triviaHostPanel,
          press: () => (actions.trivia.TS_triviaHostPanel = true),
        },
        {
          icon: "grid_view",
          caption: "Show All Videos",
          isShown: () => isConference() && !showsAll(),
          press: () => actions.showAllVideoConference(),
        },
        {
          icon: "center_focus_strong",
          caption: "Show only My Group Videos",
          isShown: () => isConference() && showsAll() && room.Event_isBreakoutRoomEnabled,
          press: () => actions.showOnlyGroupVideo(),
        },
        {
          icon: "co_present",
          caption: "Show only the stage",
          isShown: () => isConference() && showsAll() && !room.Event_isBreakoutRoomEnabled,
          press: () => actions.onlyStageVideo(),
        },
      ],
    },
    {
      heading: "Settings",
      items: [
        {
          icon: "settings",
          caption: "Audio & Video Settings",
          isShown: () => true,
          press: () => actions.onSettings(),
        },
        {
          icon: "help",
          caption: "Help & FAQs",
          isShown: () => true,
          press: () => actions.onHelp(),
        },
      ],
    },
  ];
}
