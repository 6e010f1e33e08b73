import type { DatabaseSync } from "node:sqlite";
import type { Hono } from "hono";
import { profilePicturePath } from "../../protocol/rest/profile-calls.ts";
import { megabyte } from "../files/take-file.ts";
import { answerPicture, type Picture, pictureOf } from "../pictures.ts";
import { Refusal } from "../refusal.ts";
import { callerOf } from "../rest.ts";
import type { Accounts } from "./accounts.ts";

/** What users look like. A picture goes with its account. */
export class ProfilePictures {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS profilePictures (
        userId INTEGER PRIMARY KEY REFERENCES users ON DELETE CASCADE,
        name TEXT NOT NULL, type TEXT NOT NULL, bytes BLOB NOT NULL
      ) STRICT;
    `);
  }

  /** Takes Base64. */
  set(userId: number, image: string) {
    const file = Buffer.from(image, "base64");
    if (file.length > 2 * megabyte) throw new Refusal("Use a picture of at most 2 MB", 413);
    const { name, type, bytes } = pictureOf(file);
    this.#database.prepare("REPLACE INTO profilePictures VALUES (?, ?, ?, ?)").run(userId, name, type, bytes);
  }

  delete(userId: number) {
    this.#database.prepare("DELETE FROM profilePictures WHERE userId = ?").run(userId);
  }

  pictureOf(userId: number) {
    const row = this.#database.prepare("SELECT name, type, bytes FROM profilePictures WHERE userId = ?").get(userId);
    return row ? (row as unknown as Picture) : null;
  }
}

export function serveProfilePictures(app: Hono, accounts: Accounts, pictures: ProfilePictures) {
  app.post(profilePicturePath, async (context) => {
    const { id } = await callerOf(context, accounts);
    const picture = pictures.pictureOf(id);
    return picture ? answerPicture(context, picture, "no-store") : context.json({ success: true });
  });
}
