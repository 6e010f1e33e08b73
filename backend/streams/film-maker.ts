import { spawn } from "node:child_process";
import { hash, randomBytes } from "node:crypto";
import { once } from "node:events";
import { existsSync, linkSync, mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { readdir, readFile, rm } from "node:fs/promises";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { lockFolder } from "../database.ts";
import { contained } from "../listeners.ts";
import { Refusal } from "../refusal.ts";
import { pieceLength } from "./clip-playlists.ts";

const filmLength = 180;
export const filmPieces = filmLength / pieceLength;

/** An evening sky, the seconds in large digits, a light that crosses each piece's picture, and a beep a second. */
export const sampleScene = `
  gradients=s=320x180:r=25:n=4:c0=0x0c1a2b:c1=0x274458:c2=0xb5735a:c3=0xf0b07a:x0=160:y0=0:x1=160:y1=179,
  scale=1280:720,format=yuv420p,trim=end_frame=1,loop=-1:1,setpts=N/25/TB [sky];
  testsrc=s=320x180:r=1,crop=96:52:192:64,format=rgba,geq=r=255:g=255:b=255:a='255*gt(min(min(r(X,Y),g(X,Y)),b(X,Y)),128)',
  scale=384:208:flags=neighbor,format=yuva420p [seconds];
  color=0xfff3d0:s=14x14:r=1 [light];
  [sky][seconds] overlay=416:220 [scene];
  [scene][light] overlay=x='mod(t,${String(pieceLength)})/${String(pieceLength)}*1294-14':y=560 [pictures];
  aevalsrc='0.25*sin(1760*PI*t)*lt(mod(t,1),0.08)':s=48000 [sound]
`;
const sampleFilm = [
  ...["-filter_complex", sampleScene.replace(/\s+/g, " "), "-map", "[pictures]", "-map", "[sound]"],
  ...["-t", String(filmLength), "-c:v", "libx264", "-preset", "ultrafast", "-profile:v", "baseline"],
  ...["-g", String(25 * pieceLength), "-sc_threshold", "0", "-c:a", "aac", "-b:a", "64k"],
];

export const listName = "film.m3u8";

const patience = 60_000;

/**
 * Makes streams of films: FFmpeg cuts them into encrypted pieces, each readable as soon as it is there. The sample film
 * and the key are made once for all back ends of this user.
 */
export class FilmMaker {
  readonly #shared = join(process.env["XDG_CACHE_HOME"] || join(homedir(), ".cache"), "vimo", "streams");
  /** Named after how it is made, so that another film gets another name. */
  readonly #sampleFilm = join(this.#shared, `film-${hash("sha256", sampleFilm.join(" ")).slice(0, 8)}`);
  readonly #keyFile = join(this.#shared, "key.key");
  readonly #ownFilms: string;
  readonly #making = new Map<string, Promise<void>>();
  /** Films that are cut, with the time of their last change: a camera's clock may run ahead. */
  readonly #cutFilms = new Map<string, number>();

  constructor(dataFolder: string) {
    this.#ownFilms = join(dataFolder, "films");
    void contained("Tidying up films", () => this.#tidyUp());
  }

  /** The key that opens every film. */
  key() {
    if (!existsSync(this.#keyFile)) {
      mkdirSync(this.#shared, { recursive: true, mode: 0o700 });
      const draft = `${this.#keyFile}.${String(process.pid)}`;
      writeFileSync(draft, randomBytes(16), { mode: 0o600 });
      try {
        linkSync(draft, this.#keyFile); // unless another back end was faster
      } catch (error) {
        if (!existsSync(this.#keyFile)) throw error;
      } finally {
        rmSync(draft);
      }
    }
    return readFileSync(this.#keyFile);
  }

  /** Resolves with the file of a piece of the sample film once it is there. */
  async samplePiece(piece: number) {
    if (piece >= filmPieces) throw notHere();
    const places = [this.#sampleFilm, draftOf(this.#sampleFilm)].map((folder) => join(folder, `${String(piece)}.ts`));
    for (let isMade = false; ;) {
      const found = places.find((file) => existsSync(file));
      if (found) return found;
      if (isMade) throw notHere(); // somebody tidied up the folder
      const making = this.#make(this.#sampleFilm, sampleFilm).then(() => true);
      isMade = await Promise.race([making, setTimeout(100, false)]);
    }
  }

  /** The folder with the playlist and pieces of a film from `films` in the data folder. */
  async ownFilm(name: string) {
    const films = await readdir(this.#ownFilms).catch(() => null);
    if (!films?.includes(`${name}.mp4`)) throw notHere();
    const film = join(this.#ownFilms, `${name}.mp4`);
    const folder = join(this.#ownFilms, ".pieces", name);
    const { mtimeMs } = statSync(film);
    const isOld = existsSync(folder) && statSync(folder).mtimeMs < mtimeMs;
    const isCutNow = this.#cutFilms.get(name) === mtimeMs;
    if ((isOld && !isCutNow) || this.#isLocked(folder)) rmSync(folder, { recursive: true });
    this.#cutFilms.set(name, mtimeMs);
    await this.#make(folder, ["-i", film, "-c", "copy", "-sn", "-dn"]); // pieces hold no subtitles
    return folder;
  }

  /** Whether its pieces have another key, as after a move to another machine or user. */
  #isLocked(folder: string) {
    if (!existsSync(folder)) return false;
    const file = join(folder, keyHash);
    return !existsSync(file) || readFileSync(file, "utf8") !== hash("sha256", this.key());
  }

  /** Deletes the pieces of films that are gone, at the start. */
  async #tidyUp() {
    const cut = join(this.#ownFilms, ".pieces");
    if (!existsSync(cut)) return;
    const films = await readdir(this.#ownFilms);
    for (const entry of await readdir(cut, { withFileTypes: true }))
      if (entry.isDirectory() && !films.includes(`${entry.name.replace(/\.new$/, "")}.mp4`))
        await rm(join(cut, entry.name), { recursive: true, force: true });
  }

  async ownList(name: string) {
    return readFile(join(await this.ownFilm(name), listName), "utf8");
  }

  #make(folder: string, film: readonly string[]) {
    if (existsSync(folder)) return Promise.resolve();
    const running = this.#making.get(folder);
    if (running) return running;
    const making = this.#cut(folder, film).finally(() => this.#making.delete(folder));
    this.#making.set(folder, making);
    return making;
  }

  async #cut(folder: string, film: readonly string[]) {
    const lock = await turnIn(dirname(folder));
    try {
      if (existsSync(folder)) return;
      const draft = draftOf(folder);
      rmSync(draft, { recursive: true, force: true, maxRetries: 10 }); // left by one that was killed
      mkdirSync(draft);
      this.key();
      writeFileSync(join(draft, "key-info"), `key.key\n${this.#keyFile}\n`);
      writeFileSync(join(draft, keyHash), hash("sha256", this.key()));
      await runFfmpeg([...film, ...cutting], draft);
      renameSync(draft, folder);
    } finally {
      lock.close();
    }
  }
}

/** Names the file that says which key opens the pieces beside it. */
const keyHash = "key-hash";
const draftOf = (folder: string) => `${folder}.new`;

const cutting = [
  ...["-f", "hls", "-hls_time", String(pieceLength), "-hls_playlist_type", "vod", "-hls_flags", "temp_file"],
  ...["-hls_key_info_file", "key-info", "-hls_segment_filename", "%d.ts", listName],
];

async function runFfmpeg(words: readonly string[], cwd: string) {
  const ffmpeg = spawn(process.env["FFMPEG_BIN"] || "ffmpeg", ["-nostdin", "-loglevel", "error", ...words], {
    cwd,
    stdio: ["ignore", "ignore", "inherit"],
  });
  ffmpeg.unref(); // a back end that ends doesn't wait for it
  const end = () => ffmpeg.kill();
  process.once("exit", end);
  const [code] = (await once(ffmpeg, "exit").finally(() => process.off("exit", end))) as [number | null];
  if (code === 0) return;
  const advice = words.includes("libx264")
    ? ". If it lacks libx264, on Fedora take the package ffmpeg of RPM Fusion"
    : "";
  throw new Error(`FFmpeg could not make a stream${advice}`);
}

/** Waits until no other back end is making the same film, and keeps them waiting in turn. */
async function turnIn(folder: string) {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  for (const started = Date.now(); ; await setTimeout(200)) {
    try {
      return lockFolder(folder);
    } catch (error) {
      if (Date.now() - started > patience) throw error;
    }
  }
}

export const notHere = () => new Refusal("There is no such film here", 404);
