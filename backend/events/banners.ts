/*
 * Takes uploaded banner pictures for events and serves them again. An upload names its event in
 * the form, and the picture is stored under that event once `ownEvent` has accepted the caller;
 * the download route looks it up by the same id.
 */
import type { Hono } from "hono";
import * as v from "valibot";
import { eventImagePath, eventUploads } from "../../protocol/rest/event-calls.ts";
import type { Accounts } from "../accounts/accounts.ts";
import type { KeptPictures } from "../files/kept-pictures.ts";
import { sendFile } from "../files/send-file.ts";
import { takeFile } from "../files/take-file.ts";
import { callerOf } from "../rest.ts";
import { ownEvent } from "./event-rights.ts";
import type { EventStore } from "./event-store.ts";

interface BannerParts {
  accounts: Accounts;
  events: EventStore;
  banners: KeptPictures;
}

/** The pictures at the top of events. */
export function serveBanners(app: Hono, { accounts, events, banners }: BannerParts) {
  for (const path of Object.values(eventUploads))
    app.post(path, async (context) => {
      const caller = await callerOf(context, accounts);
      return takeFile(context, { eventId: v.string() }, async (sent, file) => {
        const { eventId } = ownEvent(events.eventById(Number(sent.eventId)), caller);
        if (!file) return {}; // every saved event sends its form
        return { imagePath: await banners.set(eventId, caller.id, file) };
      });
    });

  app.get(`${eventImagePath}:eventId{[0-9]+}/:name?`, (context) => {
    const eventId = Number(context.req.param("eventId"));
    // A request that carries the picture's current name may be cached for a year (31,536,000
    // seconds). With a name that differs, the stored picture is still sent, but browsers must ask
    // again before they reuse it.
    const isLasting = context.req.param("name") === banners.nameOf(eventId);
    const caching = isLasting ? "public, max-age=31536000, immutable" : "no-cache";
    return sendFile(context, banners.pathOf(eventId), { caching });
  });
}
