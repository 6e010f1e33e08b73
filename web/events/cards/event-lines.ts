/*
 * Builds the lines of an event's menu as data: an icon, a caption, a condition and an action each.
 * The menu asks isShown with the event, its stage of life and whose it is, and calls press on a
 * click, so the conditions here are all that decides what is offered. Captions have to differ from
 * one another, because the menu tracks its lines by them.
 */
import { inject } from "@angular/core";
import { isOn } from "../../../protocol/enumerations.ts";
import { type EventRecord, isPremiumWebinar, isTeamEvent } from "../../../protocol/event-record.ts";
import type { EventLine } from "../../core/event-line.ts";
import { recordingLines } from "../public/recording-lines.ts";
import { EventActions } from "./event-actions.ts";

/** A team's event can't be changed by itself: it follows its tournament. */
const isEditable = (event: EventRecord) => !isTeamEvent(event);

/** The menu of an event, from top to bottom. Each feature's lines come from a function in its own folder. */
export function eventLines(): EventLine[] {
  // Because of this inject, the function can only be called in an injection context, such as a
  // field initializer.
  const actions = inject(EventActions);
  return [
    {
      icon: "link",
      caption: "Copy Event Link",
      // The one line of this function that doesn't ask for isOwn, so guests can copy the link too.
      isShown: ({ life }) => life !== "over",
      press: (event) => actions.copy(event),
    },
    {
      icon: "how_to_reg",
      caption: "Requests to join",
      isShown: ({ event, isOwn, life }) => isOwn && life !== "over" && isOn(event.isMakeitPrivate),
      press: (event) => actions.openWatchPartyRsvp(event),
    },
    {
      icon: "edit",
      caption: "Edit Event",
      // Premium webinars are left out because they have "Manage Event" in its place, with the same
      // action.
      isShown: ({ event, isOwn, life }) => isOwn && life !== "over" && isEditable(event) && !isPremiumWebinar(event),
      press: (event) => actions.editReScheduleEvent(event),
    },
    {
      icon: "edit",
      caption: "Manage Event",
      isShown: ({ event, isOwn, life }) => isOwn && life !== "over" && isPremiumWebinar(event),
      press: (event) => actions.editReScheduleEvent(event),
    },
    {
      icon: "group",
      caption: "View Registrations",
      isShown: ({ event, isOwn }) => isOwn && isPremiumWebinar(event) && isOn(event.enableRegistrationForm),
      press: (event) => actions.viewRegistrations(event),
    },
    {
      icon: "group",
      caption: "View Attendees",
      // The counterpart of "View Registrations": the form's flag picks one of the two captions,
      // and both open the same view.
      isShown: ({ event, isOwn }) => isOwn && isPremiumWebinar(event) && !isOn(event.enableRegistrationForm),
      press: (event) => actions.viewRegistrations(event),
    },
    {
      icon: "monitoring",
      caption: "View Feedback Responses",
      // There is no test of life, so the line shows before, during and after the webinar.
      isShown: ({ event, isOwn }) => isOwn && isPremiumWebinar(event),
      press: (event) => actions.viewFeedbackResponses(event),
    },
    {
      icon: "event_repeat",
      caption: "Reschedule Event",
      // Takes the place of editing once the event is over. Premium webinars have it as well.
      isShown: ({ event, isOwn, life }) => isOwn && life === "over" && isEditable(event),
      press: (event) => actions.editReScheduleEvent(event, "reSchedule"),
    },
    {
      icon: "group",
      caption: "View Log",
      isShown: ({ isOwn, life }) => isOwn && life !== "to come",
      press: (event) => actions.openLog(event),
    },
    ...recordingLines(),
  ];
}
