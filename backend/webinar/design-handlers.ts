/*
 * Saves a webinar together with its documents, and gives out what a registration page needs to
 * know. A save checks the caller's right, stores media, then reads the event again and merges the
 * address lists with what others have saved meanwhile. One transaction writes event and documents.
 * Removing files and telling people come after it, so a refused save has no such effects.
 */
import * as v from "valibot";
import { addressesOf, type EventRecord, isPremiumWebinar } from "../../protocol/event-record.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import { type AddressLists, eventDesignCalls } from "../../protocol/rest/event-design-calls.ts";
import { mostPresenters } from "../../protocol/room/audience.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { transaction } from "../database.ts";
import { dropBanner, type EventParts, saveEvent } from "../events/event-handlers.ts";
import { expectToCome, ownEvent } from "../events/event-rights.ts";
import { Refusal } from "../refusal.ts";
import { sentDesigns } from "./event-designs.ts";

/** How often a webinar may be moved, as everybody who comes gets a mail each time. */
const mostMoves = {
  person: 8,
  within: 24 * 60 * 60_000,
  words: "You moved this webinar often today, and everybody who comes got an email each time",
};

/** Saves webinars with their documents. People hear of changes once all of that is stored. */
export function designHandlers(parts: EventParts): RestHandlers<typeof eventDesignCalls, UserRecord> {
  const { events, eventPeople, designs, registrations, runningEvents, attempts } = parts;
  return {
    updateWebinarEventById: async (change, caller, sender) => {
      const before = ownEvent(events.eventById(change.event.eventId ?? 0), caller);
      const { eventId } = before;
      const { startTime = before.startTime, endTime = before.endTime } = change.event;
      // A time that isn't sent falls back to the stored one and so counts as unmoved. Moves are
      // limited only once somebody has registered.
      const isMoved = startTime !== before.startTime || endTime !== before.endTime;
      if (isMoved && registrations.countOf(eventId))
        attempts.expectFrom(sender, `moves of webinar ${String(eventId)}`, mostMoves);
      // Has to come before the transaction, whose callback is synchronous and can't wait for
      // files.
      const documents = await designs.media.ownedBy(eventId, sentDesigns(change.event));
      const now = ownEvent(events.eventById(eventId), caller); // storing the documents took a while
      const lists = mergedLists(now, change);
      // Counted after merging, as two windows can exceed the limit together while each stays
      // within it.
      if (addressesOf(lists.presenterInviteList).length > mostPresenters)
        throw new Refusal(`A webinar has up to ${String(mostPresenters)} presenters. Load the page to see them all`);
      // Read before the write, so that forgetUnused can compare the former documents with the new
      // ones.
      const former = designs.of(eventId) ?? {};
      const saved = transaction(parts.database, () => {
        const saved = saveEvent(parts, { ...change, event: { ...change.event, ...lists } }, caller);
        // Refuses when another window has saved meanwhile. Inside the transaction, that takes back
        // the saved event too.
        designs.keep(eventId, documents, change.savedBy);
        return saved;
      });
      dropBanner(parts, change);
      designs.media.forgetUnused(eventId, former, designs.of(eventId) ?? {});
      await eventPeople.tellRest(saved.event);
      return saved;
    },
    getRegistrationPageData: ({ eventNumber }) => {
      const event = events.eventByNumber(eventNumber);
      if (!event || !isPremiumWebinar(event)) throw new Refusal("There is no such webinar, or it was deleted", 404);
      expectToCome(event, runningEvents);
      const page = designs.one(event.eventId, "registrationPageConfig");
      // The schema leaves out what is nobody's business, such as passcode and addresses.
      return v.parse(eventDesignCalls.getRegistrationPageData.reply, {
        data: { ...event, ticketsSold: registrations.seatsTaken(event.eventId), registrationPageConfig: page },
      });
    },
  };
}

/** Lists as they are by now, with the people whom this window has added and without those whom it has removed. */
function mergedLists(
  stored: AddressLists,
  { event, listsBefore }: { event: Partial<EventRecord>; listsBefore: AddressLists },
): AddressLists {
  // Compares what the window had read, what it sends and what is stored. Read "bo,cy", sent
  // "bo,eva", stored "bo,cy,di": bo was sent, di is unknown to the window and stays, cy was
  // removed by it, eva is new. The result is "bo,di,eva".
  const merged = Object.entries<string | null | undefined>({ ...listsBefore }).flatMap(([name, list]) => {
    const field = name as keyof AddressLists;
    // A list that wasn't sent is left out, so the save doesn't touch it.
    if (event[field] === undefined) return [];
    const [before, sent] = [new Set(addressesOf(list)), new Set(addressesOf(event[field]))];
    const left = addressesOf(stored[field]).filter((address) => sent.has(address) || !before.has(address));
    const added = [...sent].filter((address) => !before.has(address));
    return [[field, [...new Set([...left, ...added])].join(",")]];
  });
  return Object.fromEntries(merged) as AddressLists;
}
