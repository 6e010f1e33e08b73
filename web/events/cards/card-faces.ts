import { inject, Service } from "@angular/core";
import { isOn } from "../../../protocol/enumerations.ts";
import { type EventRecord, isTeamEvent, isTournament } from "../../../protocol/event-record.ts";
import { hasRecording } from "../../../protocol/recordings.ts";
import { EventActions } from "./event-actions.ts";

/** How a card shows an event, by what the user is in it. */
export interface CardFace {
  badge?: string;
  datePattern?: string;
  /** Whether there is anything to manage. */
  hasMenu?: boolean;
  /** The words on its main button: the way in, or what comes before that. */
  entry: string;
  icon?: string;
  enter: () => unknown;
  /** A second button: the event's link, teams, requests or recording, or a way to watch it without the others. */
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
