/*
 * Keeps brands as rows of the database and their pictures as files in the data folder, and answers
 * the calls for both. A picture is uploaded first and gets an address; the page then saves a brand
 * whose config holds that address, and saving is refused if the file is gone. Nothing links file
 * and row but the address in the config's text, so unused files are found by searching those
 * texts. This happens now and then during uploads. Rows are read and written together with their
 * user's id, while pictures are served by name alone.
 */
import type { Readable } from "node:stream";
import type { DatabaseSync } from "node:sqlite";
import type { Hono } from "hono";
import { type BrandConfig, type BrandEntry, brandPicturePath } from "../protocol/brand-record.ts";
import type { brandCalls } from "../protocol/rest/brand-calls.ts";
import type { RestHandlers } from "../protocol/rest/call.ts";
import type { UserRecord } from "../protocol/user-record.ts";
import type { Accounts } from "./accounts/accounts.ts";
import type { Attempts } from "./brakes/attempts.ts";
import { brandFolder } from "./brand-pictures.ts";
import { unlessDamaged } from "./damaged-rows.ts";
import { type FileFolder, ofUser } from "./files/file-folder.ts";
import { expectKind } from "./files/file-kinds.ts";
import { noPicture } from "./files/kept-pictures.ts";
import { sendFile } from "./files/send-file.ts";
import { takeFile } from "./files/take-file.ts";
import { Refusal } from "./refusal.ts";
import { callerOf, senderOf } from "./rest.ts";

const mostBrands = 50;
const minute = 60_000;
/** How often brands may be saved: a page saves once a second at most, while its user changes something. */
const writing = { person: 120, network: 3000, all: 10_000, within: minute };
/**
 * Counted over an hour, in milliseconds like all times here: 60 * 60,000 = 3,600,000.
 */
const newPictures = { person: 300, network: 5000, within: 60 * minute };

/** How long new pictures wait for the brand that will show them. Saved later, the page hears that they are gone. */
const keptUnused = 10 * minute;

/** The looks that hosts have given their studio events. */
export class BrandStore {
  readonly #database: DatabaseSync;
  readonly #files: FileFolder;
  /** When each user's unused pictures were last deleted, as finding them takes reading all brands. */
  readonly #cleared = new Map<number, number>();

  constructor(database: DatabaseSync, dataFolder: string) {
    this.#database = database;
    this.#files = brandFolder(dataFolder);
    // This runs at each start but changes nothing in a table that exists. A new column therefore
    // also needs a step in the list of database changes. Ids are not used again after a delete, so
    // an old id can't lead to a newer brand.
    database.exec(`
      CREATE TABLE IF NOT EXISTS brands (
        id INTEGER PRIMARY KEY AUTOINCREMENT, userId INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
        name TEXT NOT NULL, config TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS brandsOfUser ON brands (userId, name);
    `);
  }

  /** A user's brands, without their pictures. */
  listOf(userId: number) {
    return this.#database
      .prepare("SELECT id, name FROM brands WHERE userId = ? ORDER BY id")
      .all(userId) as unknown as BrandEntry[];
  }

  /**
   * Gives undefined where this user has no such brand and null where its config can't be parsed.
   * Callers treat both as gone.
   */
  get(userId: number, id: number) {
    const row = this.#database
      .prepare("SELECT id, name, config FROM brands WHERE userId = ? AND id = ?")
      .get(userId, id) as (BrandEntry & { config: string }) | undefined;
    return (
      row && unlessDamaged(`brand ${String(id)}`, () => ({ ...row, config: JSON.parse(row.config) as BrandConfig }))
    );
  }

  add(userId: number, name: string, config: BrandConfig) {
    const { lastInsertRowid } = this.#database
      .prepare("INSERT INTO brands (userId, name, config) VALUES (?, ?, ?)")
      .run(userId, name, JSON.stringify(config));
    return Number(lastInsertRowid);
  }

  /**
   * Changes no row, and doesn't say so, when the brand is missing or belongs to someone else. The
   * caller has to look first.
   */
  change(userId: number, id: number, name: string, config: BrandConfig) {
    this.#database
      .prepare("UPDATE brands SET name = ?, config = ? WHERE userId = ? AND id = ?")
      .run(name, JSON.stringify(config), userId, id);
  }

  delete(userId: number, id: number) {
    this.#database.prepare("DELETE FROM brands WHERE userId = ? AND id = ?").run(userId, id);
    this.#cleared.delete(userId); // whoever has no room left deletes a brand
  }

  /** Stores a picture for a user's brands and resolves with its address. Pictures that no brand shows are deleted. */
  async keepPicture(userId: number, picture: Readable | null) {
    // A user who isn't in the map counts as cleared at time 0, so the first upload after a start
    // clears. After clearing at 12:00, an upload at 12:09 does not clear again, but one at 12:11
    // does.
    if (Date.now() - (this.#cleared.get(userId) ?? 0) > keptUnused) this.#forgetUnused(userId);
    const name = await this.#files.keep(ofUser(userId), "", picture, {
      expectKind: expectKind(/^image\//, noPicture),
    });
    return brandPicturePath + name;
  }

  #forgetUnused(userId: number) {
    this.#cleared.set(userId, Date.now());
    // The configs are searched as text and not parsed, so a damaged one still protects the
    // pictures whose addresses can be read in it.
    const shown = new Set<string>();
    for (const { config } of this.#database.prepare("SELECT config FROM brands WHERE userId = ?").iterate(userId))
      for (const [, name = ""] of String(config).matchAll(pictureNames)) shown.add(name);
    this.#files.forgetAllBut(ofUser(userId), shown, keptUnused);
  }

  /**
   * Expects addresses that begin with the picture path, as it cuts off that many characters
   * without looking. The files are sought among this user's own, so another user's picture counts
   * as missing. A brand without pictures passes.
   */
  hasPictures(userId: number, { logoList, bgFile }: BrandConfig) {
    const pictures = bgFile ? [...logoList, bgFile] : logoList;
    return pictures.every(({ url }) => this.#files.has(ofUser(userId), url.slice(brandPicturePath.length)));
  }

  pathOf(name: string) {
    return this.#files.pathOf(name);
  }

  /** Deletes the pictures of an account that is gone. */
  forget(userId: number) {
    // The rows go with the user by the foreign key, but files have no such link and need this
    // call.
    this.#files.forget(ofUser(userId));
  }
}

/**
 * The quotes on both sides make this match only a whole JSON string, not a path within a longer
 * text. The g flag is required by matchAll, which works on a copy of the expression, so sharing
 * this constant is fine.
 */
const pictureNames = new RegExp(`"${brandPicturePath}([\\w.-]{1,80})"`, "g");

const gone = () => new Refusal("This brand was deleted", 404, { code: "BRAND_GONE" });

/** Makes the page send the picture again. */
const pictureGone = () =>
  new Refusal("A picture of this brand is missing. Add it again", 409, { code: "PICTURE_GONE" });

interface BrandParts {
  brands: BrandStore;
  attempts: Attempts;
}

/** Serves the logos and backgrounds of brands. Whoever knows a picture's name may see it. */
export function serveBrandPictures(app: Hono, { accounts, attempts, brands }: BrandParts & { accounts: Accounts }) {
  // The caller is known before the attempt is counted, and the attempt is counted before the file
  // is taken, so an upload over the limit is refused without storing anything.
  app.post(brandPicturePath, async (context) => {
    const caller = await callerOf(context, accounts);
    attempts.expectFrom(senderOf(context, caller), "pictures of brands", newPictures);
    return takeFile(context, {}, async (_, file) => ({ url: await brands.keepPicture(caller.id, file) }));
  });
  // Browsers may keep the answer for a year without asking again, so a name must stand for the
  // same bytes for good.
  app.get(`${brandPicturePath}:name`, (context) =>
    sendFile(context, brands.pathOf(context.req.param("name")), { caching: "public, max-age=31536000, immutable" }),
  );
}

/**
 * The user's id comes from the signed-in caller, not from the body, so no call can name another
 * owner.
 */
export const brandHandlers = ({ brands, attempts }: BrandParts): RestHandlers<typeof brandCalls, UserRecord> => ({
  createBrand: ({ brand: { name, config } }, { id: userId }, sender) => {
    attempts.expectFrom(sender, "saved brands", writing);
    // With 49 brands one more fits; with 50 the call is refused. Nothing is awaited between
    // counting and adding, so two calls in this process can't both take the last place.
    if (brands.listOf(userId).length >= mostBrands)
      throw new Refusal(`There is room for ${String(mostBrands)} brands. Delete one first`);
    if (!brands.hasPictures(userId, config)) throw pictureGone();
    return { brand: { id: brands.add(userId, name, config), name } };
  },
  getMyBrands: (_body, { id: userId }) => ({ brands: brands.listOf(userId) }),
  getBrandById: ({ id }, { id: userId }) => {
    const brand = brands.get(userId, id);
    if (!brand) throw gone();
    return { brand };
  },
  updateBrandConfig: ({ brand: { id, name, config } }, { id: userId }, sender) => {
    attempts.expectFrom(sender, "saved brands", writing);
    // Without this look, saving a deleted brand would report success, as the update simply matches
    // no row.
    if (!brands.listOf(userId).some((brand) => brand.id === id)) throw gone();
    if (!brands.hasPictures(userId, config)) throw pictureGone();
    brands.change(userId, id, name, config);
    return { brand: { id, name } };
  },
  // Succeeds also when the brand is gone already, so repeating the call does no harm.
  deleteBrandById: ({ id }, { id: userId }) => {
    brands.delete(userId, id);
    return {};
  },
});
