import { isTeamEvent, isTournament } from "../../protocol/event-record.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { TournamentTeams } from "../tournaments/tournament-teams.ts";
import { freshNumber } from "./event-fields.ts";
import type { EventStore, StoredEvent } from "./event-store.ts";

interface NumberParts {
  events: EventStore;
  runningEvents: RunningEvents;
  teams: TournamentTeams;
}

/** The host's own event that has this number and is over, so that their next one may have it. */
export function formerEvent({ events, runningEvents }: NumberParts, eventNumber: string, caller: UserRecord) {
  const event = events.eventByNumber(eventNumber);
  if (event?.userId !== caller.id || isTeamEvent(event)) return null;
  return event.endTime < Date.now() && !runningEvents.isAttended(event.eventNumber) ? event : null;
}

/** Takes the number from an event that is over. People may still be in its room: the next event gets a new one. */
export function giveUpNumber({ events, runningEvents, teams }: NumberParts, former: StoredEvent) {
  queueMicrotask(() => runningEvents.end(former.eventNumber)); // after the transaction
  const event = events.update({ ...former, eventNumber: freshNumber() });
  if (event && isTournament(event)) teams.follow(event);
}
