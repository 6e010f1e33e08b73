import type { Hono } from "hono";
import * as v from "valibot";
import { eventImagePath, eventUploads } from "../../protocol/rest/event-calls.ts";
import type { Accounts } from "../accounts/accounts.ts";
import { bytesOf, megabyte, takeFile } from "../files/take-file.ts";
import { answerPicture, type KeptPictures, pictureOf } from "../pictures.ts";
import { Refusal } from "../refusal.ts";
import { callerOf } from "../rest.ts";
import { ownEvent } from "./event-rights.ts";
import type { EventStore } from "./event-store.ts";

/** The pictures at the top of events. */
export function serveBanners(app: Hono, accounts: Accounts, events: EventStore, banners: KeptPictures) {
  for (const path of Object.values(eventUploads))
    app.post(path, async (context) => {
      const caller = await callerOf(context, accounts);
      return takeFile(context, { eventId: v.string() }, async (sent, file) => {
        const { eventId } = ownEvent(events.eventById(Number(sent.eventId)), caller);
        if (!file) return {}; // every saved event sends its form
        const picture = pictureOf(await bytesOf(file, 25 * megabyte));
        banners.set(eventId, picture);
        return { imagePath: picture.name };
      });
    });

  app.get(`${eventImagePath}:eventId{[0-9]+}/:name?`, (context) => {
    const picture = banners.pictureOf(Number(context.req.param("eventId")));
    if (!picture) throw new Refusal("This event has no picture", 404);
    const isLasting = context.req.param("name") === picture.name;
    return answerPicture(context, picture, isLasting ? "public, max-age=31536000, immutable" : "no-cache");
  });
}
