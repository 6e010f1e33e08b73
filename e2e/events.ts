/*
 * Creates an event by the platform's own calls, sent from the host's page so that the login in its
 * `localStorage` counts. It first fetches an event number, then stores an event under it that
 * starts now and lasts an hour.
 */
import type { Page } from "@playwright/test";
import type { EventRecord } from "../protocol/event-record.ts";

/** An event of this person's, as the page would store it: for scenarios that begin after its creation. */
export async function eventOf(
  host: Page,
  event: Partial<EventRecord> = {},
): Promise<EventRecord & { eventNumber: string }> {
  return host.evaluate(async (wanted) => {
    const post = async (path: string, body: unknown) => {
      const headers = { Authorization: localStorage.getItem("jwt") ?? "" };
      const answer = await fetch(path, { method: "POST", headers, body: JSON.stringify(body) });
      return (await answer.json()) as {
        eventNumber: string;
        event: EventRecord & { eventNumber: string };
        error?: string;
      };
    };
    const { eventNumber } = await post("/event/generateEventDetail", {});
    const startTime = Date.now();
    const event = { eventNumber, eventName: "Spring launch planning", layout: "square", isRapidEvent: true };
    // `wanted` comes last, so a caller's values replace the defaults, times included.
    const made = await post("/event/createEvent", {
      event: { ...event, startTime, endTime: startTime + 3_600_000, ...wanted },
      img: null,
    });
    // `fetch` also resolves for refusals, so the answer's body has to tell.
    if (made.error) throw new Error(made.error);
    return made.event;
  }, event);
}
