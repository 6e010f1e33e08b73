/*
 * Ties video files on disk to two tables: one row per recording, and one "way" per person who may
 * open it, with a random address of its own. The folder decides what exists: `mine` makes rows for
 * new files, and ways whose file is gone are left out of results. A new video therefore has no id
 * to share until its owner's list has been asked for. Rights are checked here, and a failed check
 * throws a Refusal.
 */
import { randomUUID } from "node:crypto";
import { existsSync, readdirSync, readFileSync, rmSync, statSync } from "node:fs";
import { extname, join, parse } from "node:path";
import type { DatabaseSync } from "node:sqlite";
import { readFileName } from "../../protocol/recording-name.ts";
import type { CloudRecording, RecordingShare, SharedRecording } from "../../protocol/rest/recording-calls.ts";
import { Refusal } from "../refusal.ts";

/**
 * Counts people who already have the recording together with new ones, but not the owner.
 */
const mostShares = 2000;
const videos = [".mp4", ".webm", ".mkv"];

/** Somebody's right to a video: its owner's, or that of a person with whom it was shared. */
interface Way {
  /** The address of the video for this person, which can't be guessed. */
  address: string;
  /**
   * Shared by all ways to one video, while `address` differs per person.
   */
  recordingId: string;
  owner: string;
  /**
   * The name inside the owner's folder, with its extension.
   */
  file: string;
  /**
   * Who holds this right. It equals `owner` on the owner's own way, which is how queries tell own
   * from shared videos.
   */
  email: string;
  download: 0 | 1;
}

/**
 * Recordings that the platform keeps: videos in `recordings/<address of an account>` of the data folder, each with
 * its captions under the same name and ".cc".
 */
export class CloudRecordings {
  readonly #database: DatabaseSync;
  readonly #folder: string;

  constructor(database: DatabaseSync, dataFolder: string) {
    this.#database = database;
    this.#folder = join(dataFolder, "recordings");
    // The UNIQUE rules carry the methods below: they let `mine` insert a known file without
    // effect, and let `#open` update a person's right instead of adding a second one. The cascade
    // removes all ways with their recording, as long as the connection enforces foreign keys.
    database.exec(`
      CREATE TABLE IF NOT EXISTS recordings (
        recordingId TEXT PRIMARY KEY, owner TEXT NOT NULL, file TEXT NOT NULL, UNIQUE (owner, file)
      ) STRICT;
      CREATE TABLE IF NOT EXISTS recordingWays (
        address TEXT PRIMARY KEY, recordingId TEXT NOT NULL REFERENCES recordings ON DELETE CASCADE,
        email TEXT NOT NULL, download INTEGER NOT NULL, UNIQUE (recordingId, email)
      ) STRICT;
    `);
  }

  mine(owner: string): CloudRecording[] {
    for (const file of this.#videosOf(owner)) {
      const recordingId = randomUUID();
      const { changes } = this.#database
        .prepare("INSERT INTO recordings VALUES (?, ?, ?) ON CONFLICT DO NOTHING")
        .run(recordingId, owner, file);
      // No change means that the file was known: the new id is dropped and the old one stays.
      if (changes) this.#open(recordingId, owner, true);
    }
    return this.#waysOf("email = ? AND owner = email", owner).map((way) => this.#describe(way));
  }

  shared(email: string): SharedRecording[] {
    return this.#waysOf("email = ? AND owner <> email", email).map((way) => ({
      ...this.#describe(way),
      sharedBy: way.owner,
      download: way.download === 1,
    }));
  }

  share(recordingId: string, owner: string, shares: readonly RecordingShare[]) {
    this.#expectOwner(recordingId, owner);
    // Without this filter, owners who list themselves could take away their own right to download.
    const others = shares.filter(({ email }) => email !== owner);
    // A set counts people once: with 1,999 earlier ones, a list of one of them and one new person
    // makes 2,000 and passes. The check comes before the first insert, so a refused call changes
    // nothing.
    const people = new Set([...this.sharedTo(recordingId, owner), ...others.map(({ email }) => email)]);
    if (people.size > mostShares)
      throw new Refusal(`A recording can be shared with up to ${String(mostShares)} people`, 413);
    for (const { email, download_access } of others) this.#open(recordingId, email, download_access);
    return others.map(({ email }) => email);
  }

  sharedTo(recordingId: string, owner: string) {
    this.#expectOwner(recordingId, owner);
    return this.#waysOf("recordingId = ? AND owner <> email", recordingId).map(({ email }) => email);
  }

  delete(address: string, owner: string) {
    const way = this.wayAt(address);
    // Compares the video's owner, not the holder of this way, so a person with whom it was shared
    // is refused. An unknown address gives undefined and is refused too.
    if (way?.owner !== owner) throw new Refusal("This recording is not yours", 403);
    // Files go before the row: if removing the video fails, the row still stands, and a file left
    // without a row would be listed as new. `force` allows for missing captions.
    rmSync(this.pathOf(way), { force: true });
    rmSync(this.#captionsOf(way), { force: true });
    this.#database.prepare("DELETE FROM recordings WHERE recordingId = ?").run(way.recordingId);
  }

  /** Deletes all recordings of an account: the next owner of its address gets none of them. */
  forget(owner: string) {
    // With an empty owner, `#folderOf` gives the folder of all accounts, and the next line would
    // delete everything.
    if (!owner) return;
    rmSync(this.#folderOf(owner), { recursive: true, force: true });
    this.#database.prepare("DELETE FROM recordings WHERE owner = ?").run(owner);
    // The line before removed this account's videos with their ways. This one removes ways to
    // videos that others shared with it.
    this.#database.prepare("DELETE FROM recordingWays WHERE email = ?").run(owner);
  }

  /** The captions of a video, only for the person whose address this is. */
  captions(address: string, email: string) {
    const way = this.wayAt(address);
    if (way?.email !== email) throw new Refusal("This recording is not yours", 403);
    return existsSync(this.#captionsOf(way)) ? readFileSync(this.#captionsOf(way), "utf8") : "";
  }

  /**
   * Measures the files on each call, without captions.
   */
  usedBy(owner: string) {
    return this.#videosOf(owner).reduce((sum, file) => sum + statSync(join(this.#folderOf(owner), file)).size, 0);
  }

  wayAt(address: string) {
    return this.#waysOf("address = ?", address, false)[0];
  }

  pathOf({ owner, file }: Way) {
    return join(this.#folderOf(owner), file);
  }

  /** Rights to videos that are still there. */
  #waysOf(condition: string, value: string, isListed = true) {
    // `condition` becomes part of the SQL, so it must be fixed text from this class. What users
    // send belongs in `value`, which is bound. Row ids give lists the order in which recordings
    // became known.
    const order = isListed ? "ORDER BY recordings.rowid" : "";
    const ways = this.#database
      .prepare(`SELECT * FROM recordingWays JOIN recordings USING (recordingId) WHERE ${condition} ${order}`)
      .all(value) as unknown as Way[];
    return ways.filter((way) => existsSync(this.pathOf(way)));
  }

  /**
   * On a conflict only `download` changes and the new random address is dropped, so a link that a
   * person already has keeps working.
   */
  #open(recordingId: string, email: string, download: boolean) {
    this.#database
      .prepare(
        `INSERT INTO recordingWays VALUES (?, ?, ?, ?)
         ON CONFLICT (recordingId, email) DO UPDATE SET download = excluded.download`,
      )
      .run(randomUUID(), recordingId, email, Number(download));
  }

  #expectOwner(recordingId: string, owner: string) {
    const known = this.#database.prepare("SELECT owner FROM recordings WHERE recordingId = ?").get(recordingId);
    // An unknown recording gives undefined, and so the same refusal as somebody else's.
    if (known?.owner !== owner) throw new Refusal("This recording is not yours", 403);
  }

  #describe(way: Way): CloudRecording {
    const { size, mtimeMs } = statSync(this.pathOf(way));
    // For a file name in another form, the name without extension is the title, the last change is
    // the start, and the length is zero.
    const { title, startedAt, durationMs } = readFileName(way.file) ?? {
      title: parse(way.file).name,
      startedAt: Math.round(mtimeMs),
      durationMs: 0,
    };
    return {
      recordingId: way.recordingId,
      recordingUrl: `/recording/file/${way.address}`,
      eventName: title,
      eventId: "",
      recordingStartTime: startedAt,
      recordingEndTime: startedAt + durationMs,
      size,
      isCCAvailable: existsSync(this.#captionsOf(way)),
      ccFileName: way.address,
    };
  }

  #captionsOf(way: Way) {
    const path = this.pathOf(way);
    // "talk.mp4" gives "talk.cc". This needs an extension, which files from `#videosOf` have: with
    // none, `slice(0, -0)` would give an empty text.
    return `${path.slice(0, -extname(path).length)}.cc`;
  }

  #videosOf(owner: string) {
    const folder = this.#folderOf(owner);
    if (!owner || !existsSync(folder)) return [];
    return readdirSync(folder).filter((file) => videos.includes(extname(file).toLowerCase()));
  }

  /** An owner's folder. Addresses may hold characters that would lead to other folders. */
  #folderOf(owner: string) {
    return join(this.#folder, encodeURIComponent(owner).replaceAll("%40", "@").replaceAll("%2B", "+"));
  }
}
