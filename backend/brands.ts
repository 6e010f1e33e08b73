import type { DatabaseSync } from "node:sqlite";
import type { BrandConfig, BrandEntry } from "../protocol/brand-record.ts";
import type { brandCalls } from "../protocol/rest/brand-calls.ts";
import type { RestHandlers } from "../protocol/rest/call.ts";
import type { UserRecord } from "../protocol/user-record.ts";
import type { Attempts } from "./attempts.ts";
import { Refusal } from "./refusal.ts";

const mostBrands = 50;
const minute = 60_000;
/** A page saves once a second at most, while its user changes something. */
const writing = { person: 120, network: 3000, all: 10_000, within: minute };

/** The looks that hosts have given their studio events. */
export class BrandStore {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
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

  get(userId: number, id: number) {
    const row = this.#database
      .prepare("SELECT id, name, config FROM brands WHERE userId = ? AND id = ?")
      .get(userId, id) as (BrandEntry & { config: string }) | undefined;
    return row && { ...row, config: JSON.parse(row.config) as BrandConfig };
  }

  add(userId: number, name: string, config: BrandConfig) {
    const { lastInsertRowid } = this.#database
      .prepare("INSERT INTO brands (userId, name, config) VALUES (?, ?, ?)")
      .run(userId, name, JSON.stringify(config));
    return Number(lastInsertRowid);
  }

  /** Whether this user has such a brand. */
  change(userId: number, id: number, name: string, config: BrandConfig) {
    const { changes } = this.#database
      .prepare("UPDATE brands SET name = ?, config = ? WHERE userId = ? AND id = ?")
      .run(name, JSON.stringify(config), userId, id);
    return changes > 0;
  }

  delete(userId: number, id: number) {
    this.#database.prepare("DELETE FROM brands WHERE userId = ? AND id = ?").run(userId, id);
  }
}

const gone = () => new Refusal("This brand was deleted", 404, { code: "BRAND_GONE" });

interface BrandParts {
  brands: BrandStore;
  attempts: Attempts;
}

export const brandHandlers = ({ brands, attempts }: BrandParts): RestHandlers<typeof brandCalls, UserRecord> => ({
  createBrand: ({ brand: { name, config } }, { id: userId }, sender) => {
    attempts.expectFrom(sender, "saved brands", writing);
    if (brands.listOf(userId).length >= mostBrands)
      throw new Refusal(`There is room for ${String(mostBrands)} brands. Delete one first`);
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
    if (!brands.change(userId, id, name, config)) throw gone();
    return { brand: { id, name } };
  },
  deleteBrandById: ({ id }, { id: userId }) => {
    brands.delete(userId, id);
    return {};
  },
});
