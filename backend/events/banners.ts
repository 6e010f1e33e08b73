import type { DatabaseSync } from "node:sqlite";
import type { Hono } from "hono";
import * as v from "valibot";
import { eventImagePath, eventUploads } from "../../protocol/rest/event-calls.ts";
import type { Accounts } from "../accounts/accounts.ts";
import { bytesOf, megabyte, takeFile } from "../files/take-file.ts";
import { answerPicture, type Picture, pictureOf } from "../pictures.ts";
import { Refusal } from "../refusal.ts";
import { callerOf } from "../rest.ts";
import { ownEvent } from "./event-rights.ts";
import type { EventStore } from "./event-store.ts";

/** The picture at the top of an event. It goes when its event goes. */
export class Banners {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS banners (
        eventId INTEGER PRIMARY KEY REFERENCES events ON DELETE CASCADE,
        name TEXT NOT NULL, type TEXT NOT NULL, bytes BLOB NOT NULL
      ) STRICT;
    `);
  }

  set(eventId: number, { name, type, bytes }: Picture) {
    this.#database.prepare("REPLACE INTO banners VALUES (?, ?, ?, ?)").run(eventId, name, type, bytes);
  }

  delete(eventId: number) {
    this.#database.prepare("DELETE FROM banners WHERE eventId = ?").run(eventId);
  }

  nameOf(eventId: number) {
    const row = this.#database.prepare("SELECT name FROM banners WHERE eventId = ?").get(eventId);
    return row ? (row as unknown as Picture).name : null;
  }

  pictureOf(eventId: number) {
    const row = this.#database.prepare("SELECT name, type, bytes FROM banners WHERE eventId = ?").get(eventId);
    return row ? (row as unknown as Picture) : null;
  }
}

export function serveBanners(app: Hono, accounts: Accounts, events: EventStore, banners: Banners) {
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
