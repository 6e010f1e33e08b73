import { inject, Service } from "@angular/core";
import { isOn } from "../../../protocol/enumerations.ts";
import { type EventRecord, isTeamEvent, isTournament } from "../../../protocol/event-record.ts";
import { hasRecording } from "../../../protocol/recordings.ts";
import { EventActions } from "./event-actions.ts";

/** What a card shows of an event, by what the user is in it. */
export interface CardFace {
  badge?: string;
  datePattern?: string;
  /** There is something to manage. */
  hasMenu?: boolean;
  /** The way in, or what else is done first with the event. */
  entry: string;
  icon?: string;
  enter: () => unknown;
  /** Beside the way in: its link, its teams, those who ask for it, its recording, or a way to watch it without its people. */
  beside?: "link" | "requests" | "solo" | "teams" | "recording" | undefined;
}

@Service()
export class CardFaces {
  readonly #actions = inject(EventActions);

  own = (event: EventRecord): CardFace => {
    if (this.#actions.isAttendeeCard(event))
      return { badge: "Registered", entry: "Join", enter: () => this.#actions.joinAsAttendee(event) };
    return {
      hasMenu: true,
      entry: isOn(event.isTournamentMode) ? "Start Event" : "Start",
      enter: () => this.#actions.startEvent(event),
      beside: isTournament(event) ? "teams" : isOn(event.isMakeitPrivate) ? "requests" : "link",
    };
  };

  invited = (event: EventRecord): CardFace => ({
    enter: () => this.#actions.joinEvent(event),
    ...(this.#actions.isInvitedPresenter(event)
      ? { badge: "Presenter", entry: "Join Event", beside: "link" }
      : {
          datePattern: "MMM d, y",
          entry: isTeamEvent(event) ? "Start Streaming" : "Join",
          beside: isOn(event.isMakeitPrivate) ? "solo" : "link",
        }),
  });

  past = (event: EventRecord): CardFace => ({
    datePattern: "MMM d, y",
    hasMenu: true,
    ...(isTeamEvent(event)
      ? { entry: "View Log", icon: "group", enter: () => this.#actions.openLog(event) }
      : {
          entry: "Reschedule",
          icon: "event_repeat",
          enter: () => this.#actions.editReScheduleEvent(event, "reSchedule"),
          beside: hasRecording(event) ? "recording" : undefined,
        }),
  });
}
