import { execFile } from "node:child_process";
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync, utimesSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { youTubeIdOf } from "../../protocol/video-link.ts";
import { atMost } from "../brakes/at-most.ts";
import { freeIn } from "../files/file-folder.ts";
import { Refusal } from "../refusal.ts";

const minute = 60_000;
const gigabyte = 1_000_000_000;
/** Bytes of all copies, and half of the disk at most. The copy that was played longest ago goes first. */
const mostBytes = 20 * gigabyte;
const fileName = /^[\w-]{1,64}\.mp4$/;

/** YouTube's videos, copied by a program that those who run the platform have chosen. */
export class VideoCopies {
  readonly #folder: string;
  readonly #copier: string | undefined;
  readonly #inTurn = atMost(2);
  readonly #coming = new Map<string, Promise<void>>();

  constructor(dataFolder: string, copier: string | undefined) {
    this.#folder = join(dataFolder, "videos");
    this.#copier = copier;
  }

  /** Resolves with the copy's id once all of it is here. */
  async copy(link: string, who: string) {
    const id = youTubeIdOf(link);
    if (!this.#copier) throw new Refusal("This platform can't copy YouTube videos. Choose a file");
    if (!id) throw new Refusal("This isn't a link to a YouTube video");
    if (!this.pathOf(id)) {
      const coming =
        this.#coming.get(id) ?? this.#inTurn(who, () => this.#fetch(id)).finally(() => this.#coming.delete(id));
      this.#coming.set(id, coming);
      await coming;
    }
    return id;
  }

  /** Where a copy is; null without one. */
  pathOf(id: string) {
    const path = this.#at(id);
    if (!fileName.test(`${id}.mp4`) || !existsSync(path)) return null;
    utimesSync(path, new Date(), new Date());
    return path;
  }

  async #fetch(id: string) {
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
    const draft = join(this.#folder, `${id}.new.mp4`);
    try {
      const link = `https://www.youtube.com/watch?v=${id}`;
      await promisify(execFile)(this.#copier ?? "", [link, draft], { timeout: 10 * minute });
      utimesSync(draft, new Date(), new Date()); // copiers may date it back to the day of its release
      renameSync(draft, this.#at(id));
    } catch (error) {
      console.error("videos: not copied:", String(error));
      throw new Refusal("This video could not be copied. Try another link", 502);
    } finally {
      rmSync(draft, { force: true });
    }
    await this.#makeRoom();
    if (!this.pathOf(id)) throw new Refusal("The platform has no room for a video of this length", 413);
  }

  async #makeRoom() {
    const copies = readdirSync(this.#folder).flatMap((name) => {
      const path = join(this.#folder, name);
      return fileName.test(name) ? { path, size: statSync(path).size, played: statSync(path).mtimeMs } : [];
    });
    let used = copies.reduce((sum, { size }) => sum + size, 0);
    const most = Math.min(mostBytes, (used + (await freeIn(this.#folder))) / 2);
    for (const { path, size } of copies.sort((a, b) => a.played - b.played)) {
      if (used <= most) return;
      rmSync(path, { force: true }); // two may make room at once
      used -= size;
    }
  }

  #at = (id: string) => join(this.#folder, `${id}.mp4`);
}
