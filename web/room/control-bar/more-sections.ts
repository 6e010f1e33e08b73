/*
 * Builds the More menu as plain data: headings with lines, each of which has a test for showing
 * and an action for pressing. The tests are closures over the RoomClient and read its state
 * whenever they are called, so a list that was built once still follows the room. Presses go to
 * ViewActions. The helpers at the top separate the kind that the event was made as from the mode
 * the room is in now, which differ during a break.
 */
import { EventKind } from "../../../protocol/enumerations.ts";
import { mayBecome, roomModeOf } from "../../../protocol/event-kinds.ts";
import { isStudioParty } from "../../../protocol/party-kinds.ts";
import { studioMatchItems } from "../../cricket/studio/studio-match-items.ts";
import { gamingLines } from "../../gaming/gaming-bar-items.ts";
import { type BarItem, videoHint } from "./bar-items.ts";
import type { ViewActions } from "./view-actions.ts";

/** Lines of the More menu under one heading. It shows while any of them does. */
export interface MoreSection {
  heading: string;
  items: BarItem[];
}

/** The More menu, from top to bottom. Each feature's lines come from a function in its own folder. */
export function moreSections(actions: ViewActions): MoreSection[] {
  const room = actions.roomClient;
  const isConference = () => room.Event_mode === EventKind.Conference;
  const isTrivia = () => room.Event_mode === EventKind.Trivia;
  // The kind by the event's own data, not by Event_mode. In a film event that has switched to
  // trivia this still gives WatchParty, which is how the "Back to" lines know where to return.
  const made = () => roomModeOf(room.ME_event ?? {});
  const isStreamed = () => made() === EventKind.Studio || isStudioParty(room.ME_event ?? {});
  // Refuses the kind that is on already, so a line for it disappears once the switch is done. A
  // running trivia and a gaming tournament block each change.
  const canBecome = (kind: EventKind) =>
    !room.isGamingTournamentEvent &&
    !room.isTriviaRunning &&
    room.Event_mode !== kind &&
    mayBecome(room.ME_event ?? {}, kind);
  const maySwitchTo = (kind: EventKind) => room.isHostOrCoHost && canBecome(kind);
  // Which flag counts depends on the groups: with breakout rooms the group-only flag, otherwise
  // the stage-only flag. The other may be set without effect. With breakout rooms on and
  // ME_isShowGroupOnlyVideo true, this is false, and "Show All Videos" appears. In a conference
  // exactly one of the three lines for videos shows at a time.
  const showsAll = () =>
    !(room.Event_isBreakoutRoomEnabled ? room.ME_isShowGroupOnlyVideo : room.ME_isShowStageOnlyVideo);
  return [
    {
      heading: "Vimoverse",
      items: [
        {
          icon: "trophy",
          caption: "Begin Trivia",
          // Uses canBecome and not maySwitchTo, because a trivia host may begin trivia without
          // being host or co-host of the room.
          isShown: () => canBecome(EventKind.Trivia) && !!room.ME_me?.isTriviaHost,
          press: () => actions.switchTriviaEvent(),
        },
        {
          icon: "co_present",
          caption: "Begin Conference",
          isShown: () => maySwitchTo(EventKind.Conference),
          press: () => actions.switchConferenceEvent(),
        },
        {
          icon: "groups",
          caption: "Start Normal Event",
          isShown: () => maySwitchTo(EventKind.Normal),
          press: () => actions.switchNormalEvent(),
        },
        {
          icon: "movie",
          caption: "Back to the film",
          // A streamed party can also count as a watch party, so it is excluded here and gets the
          // line for the stream instead.
          isShown: () => !isStreamed() && made() === EventKind.WatchParty && maySwitchTo(EventKind.WatchParty),
          press: () => actions.endBreak(),
        },
        {
          icon: "sensors",
          caption: "Back to the stream",
          isShown: () => isStreamed() && maySwitchTo(made()),
          press: () => actions.endBreak(),
        },
        {
          icon: "sports_esports",
          caption: "Back to the games",
          isShown: () => made() === EventKind.Gaming && maySwitchTo(EventKind.Gaming),
          press: () => actions.endBreak(),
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
          // Setting the panel's flag also hides this line, whose test requires the panel to be
          // closed.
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
        ...studioMatchItems(),
        ...gamingLines(room),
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
          icon: "queue_music",
          caption: "Video Share Settings",
          hint: videoHint,
          isShown: () => true,
          press: () => actions.onSettings("videos"),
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
