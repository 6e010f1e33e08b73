/*
 * Answers the calls around a webinar's feedback form: what a page needs to show it, the sending of
 * answers, and what the host reads afterwards. A submission goes from the access code to a person,
 * then through the form as it is stored now, and reaches the store only if every check before it
 * passes. Name, address and question labels are taken from the server's own records, never from
 * the submitted body. The calls for the host ask for ownership before they read anything.
 */
import { randomUUID } from "node:crypto";
import { addressesOf, isPremiumWebinar } from "../../protocol/event-record.ts";
import type { RestHandlers, Sender } from "../../protocol/rest/call.ts";
import type { FeedbackAnswer, feedbackCalls } from "../../protocol/rest/feedback-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { feedbackFormConfig, type FeedbackFormConfig, fits } from "../../protocol/webinar/feedback-form.ts";
import { readDocument } from "../../protocol/webinar/kept-fields.ts";
import { provedEmailOf } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { ownEvent } from "../events/event-rights.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { EventDesigns } from "./event-designs.ts";
import type { FeedbackStore } from "./feedback-store.ts";
import type { Registrations } from "./registrations.ts";

/** How often one person may answer about one webinar. */
const mostSent = { person: 10, network: 10, within: 60 * 60_000 };

interface FeedbackParts {
  events: EventStore;
  designs: EventDesigns;
  registrations: Registrations;
  feedbackStore: FeedbackStore;
  runningEvents: RunningEvents;
  attempts: Attempts;
}

export function feedbackHandlers({
  events,
  designs,
  registrations,
  feedbackStore,
  runningEvents,
  attempts,
}: FeedbackParts): RestHandlers<typeof feedbackCalls, UserRecord> {
  // Read anew for each submission, so answers are held against the form as the host last saved it.
  const formOf = (eventId: number) => readDocument(feedbackFormConfig, designs.one(eventId, "feedbackFormConfig"));

  /** Who speaks, by their code, whatever name they give. Presenters have an account instead. */
  function personOf(event: StoredEvent, accessCode: string, caller: UserRecord | null, sender: Sender) {
    // The code is tried first. The signed-in account counts only where the code finds no attendee.
    const attendee = registrations.attendeeOf(event, accessCode, sender);
    if (attendee) return registrations.byAddress(event.eventId, attendee.email);
    const email = provedEmailOf(caller);
    // A presenter needs an account, a proved address and a place on this webinar's list. Null
    // becomes a 403 in submitAttendeeFeedback.
    if (!caller || !email || !addressesOf(event.presenterInviteList).includes(email)) return null;
    return { email, name: `${caller.firstName} ${caller.lastName}`.trim() };
  }

  return {
    getPublicEventConfig: ({ eventId }) => {
      const event = events.eventById(eventId);
      // A missing event and one that is no premium webinar get the same plain answer instead of an
      // error.
      if (!event || !isPremiumWebinar(event)) return { event: { isPaid: false, isWebinarMode: false } };
      const form = designs.one(eventId, "feedbackFormConfig");
      const isRunning = runningEvents.isAttended(event.eventNumber);
      return { event: { isPaid: true, isWebinarMode: true, feedbackFormConfig: form, isRunning } };
    },
    // The store replaces answers that come again with the same sendingId. Without one, each call
    // gets a fresh id and is kept as an entry of its own.
    submitAttendeeFeedback: async ({ accessCode, feedback, sendingId = randomUUID() }, caller, sender) => {
      const event = events.eventById(feedback.eventId);
      const person = event && personOf(event, accessCode, caller, sender);
      if (!person) throw new Refusal("Your access code doesn't belong to this webinar", 403);
      const form = formOf(event.eventId);
      if (!form) throw new Refusal("This webinar asks for no feedback", 404);
      // Counted before the answers are checked, so a try with refused answers uses up one of the
      // ten as well.
      attempts.expectFrom(sender, `feedback of ${person.email} on ${String(event.eventId)}`, mostSent);
      const answers = fittingAnswers(form, feedback.responses);
      // Awaited so that the empty reply goes out only after the answers are written.
      await feedbackStore.add(event.eventId, person, answers, sendingId);
      return {};
    },
    getPeopleCounts: ({ eventId }, caller) => {
      // Called for its refusal alone; the event that it returns isn't needed here.
      ownEvent(events.eventById(eventId), caller);
      return { registered: registrations.countOf(eventId), answered: feedbackStore.peopleOf(eventId) };
    },
    getFeedback: ({ eventId, after }, caller) => {
      ownEvent(events.eventById(eventId), caller);
      // The caller passes the feedbackId of the last entry it has as after, and asks again while
      // hasMore is true.
      const { items, hasMore } = feedbackStore.of(eventId, after);
      return { data: items, hasMore };
    },
  };
}

/** Refuses answers so that the page shows the form as it is now, with what was answered. */
const refused = (reason: string) => new Refusal(reason, 400, { code: "ANSWERS" });

/** The answers with the form's own questions, in its order. Refuses answers to anything else. */
function fittingAnswers({ questions }: FeedbackFormConfig, answers: readonly FeedbackAnswer[]): FeedbackAnswer[] {
  // One unknown question refuses the whole submission, so no answer is dropped silently.
  if (answers.some(({ questionId }) => !questions.some(({ id }) => id === questionId)))
    throw refused("The host has changed the questions. Check your answers, then send them again");
  // Going through the questions rather than the answers gives the form's order. If a question is
  // answered twice, the first answer counts.
  return questions.flatMap((question) => {
    const answer = answers.find(({ questionId }) => questionId === question.id)?.answer;
    // A score of 0 isn't empty: only a missing answer, an empty text and an empty list are.
    const isEmpty = answer === undefined || answer === "" || (Array.isArray(answer) && !answer.length);
    if (isEmpty && question.required) throw refused(`Please answer "${question.label}"`);
    if (isEmpty) return [];
    if (!fits(question, answer)) throw refused(`The answer to "${question.label}" doesn't fit. Please check it`);
    // Label and type are copied from the form, so a stored answer keeps its question even after
    // the host rewords it.
    return { questionId: question.id, questionLabel: question.label, questionType: question.type, answer };
  });
}
