/*
 * Adds the routes for playlists, film pieces and their key, for copied videos, and for the sample
 * over WebRTC. Playlists of the samples are put together in memory and point to pieces of the one
 * sample film, while a film from the data folder has both its list and its pieces in the folder
 * that FilmMaker cuts. Calls such as personOf and expectFrom refuse by throwing, so they have to
 * come before the work they guard.
 */
import { join } from "node:path";
import type { Hono } from "hono";
import * as v from "valibot";
import { songCalls } from "../../protocol/rest/song-calls.ts";
import { placeInRoom } from "../../protocol/room/session.ts";
import { copiesPath } from "../../protocol/room/songs.ts";
import { shortText } from "../../protocol/texts.ts";
import type { Accounts } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { sendFile } from "../files/send-file.ts";
import { Refusal } from "../refusal.ts";
import { type CallParts, senderOf, serveCalls, smallBody } from "../rest.ts";
import { outsideToo } from "../room/member.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import { livePlaylist, playlistOf } from "./clip-playlists.ts";
import { type FilmMaker, filmPieces, listName, notHere } from "./film-maker.ts";
import { matchFile } from "./match-files.ts";
import { type RunningMatch, sampleIds } from "./running-match.ts";
import { karaokeFiles } from "./sample-karaoke.ts";
import { sampleMatch } from "./sample-match.ts";
import type { SampleStreamer } from "./sample-streamer.ts";
import type { VideoCopies } from "./video-copies.ts";

const hour = 60 * 60_000;

const wholeFilm = playlistOf([...Array(filmPieces).keys()]);

/** Streams to try watch parties with, by folder. */
const samplesOf = (match: RunningMatch) =>
  new Map<string, (file: string) => string | undefined>([
    ["film", (file) => (file === "/film.m3u8" ? wholeFilm : undefined)],
    ["live", (file) => (file === "/live.m3u8" ? livePlaylist(filmPieces, Date.now()) : undefined)],
    ["karaoke", (file) => (file === "/karaoke.m3u8" ? wholeFilm : karaokeFiles[file])],
    ["trivia", (file) => (file === "/trivia.m3u8" ? wholeFilm : undefined)],
    ["match", (file) => (file === "/match.m3u8" ? wholeFilm : matchFile(file, sampleMatch))],
    ["live-match", (file) => matchFile(file, match.state().balls, sampleIds)],
  ]);

/** Whether a page asks for one picture and one sound. More would open further sockets here. */
const isForOneFilm = (sdp: string) => sdp.split(/^m=/m).length <= 3;
/**
 * Two lines that start with m= split an offer into three parts and pass; with a third such line it
 * is refused before the streamer sees it.
 */
const watchOffer = v.object({ sdp: v.pipe(shortText(30_000), v.check(isForOneFilm, "Ask for one film at a time")) });

/**
 * A guest sends their place in the event as JSON, in the header where others send a token. Broken
 * JSON becomes an issue of the schema instead of an exception, so safeParse can report it.
 */
const guestsPass = v.pipe(v.string(), v.parseJson(), placeInRoom);

interface StreamParts {
  films: FilmMaker;
  match: RunningMatch;
  accounts: Accounts;
  runningEvents: RunningEvents;
}

/** Serves this platform's streams, and their key to people with an account or a place in an event. */
export function serveStreams(app: Hono, { films, match, accounts, runningEvents }: StreamParts) {
  const samples = samplesOf(match);
  app.get("/user/getHLSKey", async (context) => {
    const pass = context.req.header("authorization") ?? "";
    if (!(await accounts.userOfToken(pass))) {
      const guest = v.safeParse(guestsPass, pass);
      const place = guest.success ? guest.output : { eventId: "", peerId: "", secret: "" };
      // Called only for its refusal, as the result isn't used. A pass that can't be read gets here
      // too, with a blank place, and ends in 403 like a guessed secret.
      runningEvents.personOf(place, outsideToo);
    }
    return context.body(films.key(), 200, { "Cache-Control": "no-store" });
  });

  app.get("/streams/:folder/:file", async (context) => {
    const { folder, file } = context.req.param();
    const sample = samples.get(folder);
    const [, piece] = /^(\d{1,6})\.ts$/.exec(file) ?? [];
    // The other samples have no pieces of their own, as their playlists point to ../film. A piece
    // of the sample film can go out while later ones are still being made, whereas ownFilm below
    // waits until the whole film is cut.
    if (piece && sample) return sendFile(context, folder === "film" ? await films.samplePiece(Number(piece)) : null);
    if (piece) return sendFile(context, join(await films.ownFilm(folder), file));
    const list = sample ? sample(`/${file}`) : file === listName && (await films.ownList(folder));
    if (!list) throw notHere();
    // Players have to ask again each time, as the live lists change.
    return context.body(list, 200, { "Content-Type": "application/vnd.apple.mpegurl", "Cache-Control": "no-cache" });
  });
  // Catches paths of another shape than the route above, which would otherwise go on to handlers
  // that are registered later.
  app.get("/streams/*", () => {
    throw notHere();
  });
}

interface CopyParts extends CallParts {
  videoCopies: VideoCopies;
  runningEvents: RunningEvents;
}

/** Serves videos that people get ready to play them to their event. */
export function serveVideoCopies(app: Hono, { videoCopies, runningEvents, ...parts }: CopyParts) {
  const { attempts } = parts;
  serveCalls(app, parts, songCalls, {
    downloadYTVideo: async ({ url, ...place }, _, sender) => {
      runningEvents.personOf(place);
      // The place is checked first, so people without one use up no attempts.
      attempts.expectFrom(sender, "copied videos", { person: 50, network: 200, all: 1000, within: hour });
      return { videoId: await videoCopies.copy(url, sender.network) };
    },
  });
  app.get(`${copiesPath}:id`, (context) => sendFile(context, videoCopies.pathOf(context.req.param("id"))));
}

/** Serves the sample streamer: its list of films, and answers to pages that want to watch one. */
export function serveStreamer(app: Hono, { streamer, attempts }: { streamer: SampleStreamer; attempts: Attempts }) {
  app.get("/streamer/api/getMediaList", (context) => context.json([{ video: "film", audio: "film" }]));
  app.post("/streamer/api/call", smallBody, async (context) => {
    // Broken JSON becomes null, which fails the schema and so ends in a Refusal like any other
    // wrong offer.
    const offer = v.safeParse(watchOffer, await context.req.json().catch(() => null));
    if (!offer.success) throw new Refusal(offer.issues[0].message);
    const sender = senderOf(context, null);
    attempts.expectFrom(sender, "sample streams", { network: 300, all: 2000, within: 60_000 });
    // The limit above counts requests per minute; the streamer itself limits how many watch at a
    // time, by the same network.
    return context.json({ type: "answer", sdp: await streamer.answer(offer.output.sdp, sender.network) });
  });
}
