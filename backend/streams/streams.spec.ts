/*
 * Tries the streams over HTTP against a test backend, much as a player would: fetch a playlist,
 * fetch a piece, and open it with the key. FFmpeg has to be installed, as the films are really
 * made and cut. The tests of the live playlist and the running match pass the time as an argument
 * instead of waiting for it.
 */
import { execFileSync } from "node:child_process";
import { createDecipheriv } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it, onTestFinished, vi } from "vitest";
import { documentOf, nightDocument } from "../../protocol/karaoke-night.ts";
import { parse } from "valibot";
import { clipFile } from "../../protocol/match-clips.ts";
import { highlightScoreCard } from "../../protocol/scorecard.ts";
import { testBackend } from "../testing.ts";
import { livePlaylist } from "./clip-playlists.ts";
import { matchFile } from "./match-files.ts";
import { RunningMatch, sampleIds } from "./running-match.ts";

const { call, url, dataFolder, signUp, restart } = testBackend();

const ask = (path: string, authorization = "") => fetch(url() + path, { headers: { authorization } });
const textOf = async (path: string) => (await ask(path)).text();
/** Reads a playlist and its pieces as a player does. */
async function open(path: string, key: Buffer) {
  // FFmpeg is given no IV, and HLS then takes a piece's sequence number, which is 0 for the first
  // piece. So this fits only the 0.ts of a film.
  const decipher = createDecipheriv("aes-128-cbc", key, Buffer.alloc(16));
  const piece = Buffer.from(await (await ask(path)).arrayBuffer());
  return Buffer.concat([decipher.update(piece), decipher.final()]);
}
/**
 * Each packet of an MPEG transport stream starts with this byte, so finding it shows that key and
 * piece belong together.
 */
const startOfPacket = 0x47;

it("opens the sample film to who has an account, and to nobody else", async () => {
  for (const pass of ["", "a wrong token", '{"eventId":"1","peerId":"ana00000","secret":"a secret that was guessed"}'])
    expect((await ask("/user/getHLSKey", pass)).status).toBe(403);
  const key = Buffer.from(await (await ask("/user/getHLSKey", await signUp("ana@example.com"))).arrayBuffer());
  expect(await textOf("/streams/film/film.m3u8")).toContain("../film/44.ts");
  expect((await open("/streams/film/0.ts", key))[0]).toBe(startOfPacket);

  mkdirSync(join(dataFolder(), "films"));
  const film = join(dataFolder(), "films", "Our trip.mp4");
  const subtitles = join(dataFolder(), "trip.srt");
  writeFileSync(subtitles, "1\n00:00:00,000 --> 00:00:01,000\nOn the way\n");
  const picture = ["-f", "lavfi", "-i", "testsrc=s=64x36:d=2"];
  execFileSync("ffmpeg", ["-loglevel", "error", ...picture, "-i", subtitles, "-c:s", "mov_text", film]);
  expect(await textOf("/streams/Our%20trip/film.m3u8")).toContain("key.key");
  expect((await open("/streams/Our%20trip/0.ts", key))[0]).toBe(startOfPacket);

  vi.stubEnv("XDG_CACHE_HOME", join(dataFolder(), "another user")); // the data move, and the key stays behind
  onTestFinished(() => void vi.unstubAllEnvs());
  // FilmMaker reads the cache folder when it is constructed, so the variable has to change before
  // the restart. The hash beside the pieces then doesn't fit the new key, and ownFilm cuts the
  // film again.
  await restart();
  const newKey = Buffer.from(await (await ask("/user/getHLSKey", await signUp("bo@example.com"))).arrayBuffer());
  expect(newKey).not.toEqual(key);
  expect(await textOf("/streams/Our%20trip/film.m3u8")).toContain("key.key");
  expect((await open("/streams/Our%20trip/0.ts", newKey))[0]).toBe(startOfPacket);
});

it("tells what there is of a karaoke night, and has each part of it", async () => {
  const night = parse(nightDocument, JSON.parse(await textOf("/streams/karaoke/_ScoreCard.m3u8")));
  expect(night).toMatchObject({ eventName: "Friday karaoke", hasTriviaPart1: true, hasTriviaPart2: true });
  for (const singer of night?.singers ?? [])
    expect(await textOf(`/streams/karaoke/_${encodeURIComponent(singer)}.m3u8`)).toContain("#EXTINF");
  // The first part covers seconds 52 to 72, which are pieces 13 to 17. The second starts at piece
  // 30, hence the break after 17.
  expect(await textOf("/streams/karaoke/_Trivia%201_Trivia%202.m3u8")).toMatch(/17\.ts\n#EXT-X-DISCONTINUITY/);
});

it.each([
  ["an event without trivia", { Singers: {} }, false, false],
  ["only the second part, where the first would stand", { Singers: {}, "Trivia 2": {} }, false, false],
  ["both", documentOf({ eventName: "", singers: ["A"] })[""], true, true],
])("reads %s from a night's document", (_, event, hasTriviaPart1, hasTriviaPart2) => {
  expect(parse(nightDocument, { Night: event })).toMatchObject({ hasTriviaPart1, hasTriviaPart2 });
});

it("answers for what isn't there with 404, not with the page", async () => {
  // 45.ts is one past the last piece. A plain object would have a `constructor`, but the samples
  // are in a Map. ..%2Fx decodes to a name with a slash, which no entry of the films folder can
  // have.
  const paths = [
    "film/45.ts",
    "film/x.m3u8",
    "karaoke/_Nobody.m3u8",
    "constructor/film.m3u8",
    "..%2Fx/film.m3u8",
    "x/0.ts",
  ];
  for (const path of paths) expect((await ask(`/streams/${path}`)).status, path).toBe(404);
});

it("lets the live stream run on over the end of its film", () => {
  // After 368 seconds piece 92 is due. The list starts at 86, which is piece 41 in the second
  // round of 45, and gets to the third round at 90, after 360 seconds: the 00:06:00 expected
  // below.
  const list = livePlaylist(45, 4000 * 92);
  expect(list).toContain("#EXT-X-MEDIA-SEQUENCE:86\n#EXT-X-DISCONTINUITY-SEQUENCE:1\n");
  expect(list).toMatch(/44\.ts\n#EXT-X-DISCONTINUITY\n.+:1970-01-01T00:06:00.000Z\n#EXTINF:4,\n\.\.\/film\/0\.ts/);
});

it("has a clip for every count of a match's score card", async () => {
  const [city, lights] = parse(highlightScoreCard, JSON.parse(await textOf("/streams/match/_ScoreCard.m3u8")));
  const [amara] = city?.Batsmen ?? [];
  expect(amara).toMatchObject({ playerName: "Amara Singh", nooffours: 6, noofSiXes: 2, Wickets: true });
  expect(lights?.Bowlers.at(-1)).toEqual({ playerName: "Luca Moretti", Overs: "3", totalruns: "43", Wickets: 3 });
  const piecesOf = async (...clip: Parameters<typeof clipFile>) =>
    (await textOf(`/streams/match/${encodeURIComponent(clipFile(...clip).slice(1))}`)).match(/\.ts/g)?.length;
  expect(await piecesOf({ kind: "singleSix", player: "Amara Singh", number: 1 })).toBe(5);
  // Numbers count from 0, so this would be a third six, and she hit two. The answer then names no
  // piece, hence undefined.
  expect(await piecesOf({ kind: "singleSix", player: "Amara Singh", number: 2 })).toBeUndefined();
  expect(await piecesOf({ kind: "bowlerWicket", player: "Luca Moretti", number: 3 })).toBe(15);
  expect(await piecesOf({ kind: "allwicket", team: "Northern Lights", other: "Harbour City", place: 2 })).toBe(25);
});

it("plays the live match ball by ball, and anew once nobody has looked for a while", () => {
  const match = new RunningMatch();
  const clip = clipFile({ kind: "singleSix", player: "Ruan de Wit", number: 0 }, sampleIds);
  const isThere = (now: number) => matchFile(clip, match.state(now).balls, sampleIds) !== undefined;
  // The first look starts the match at 1000. The six is the third ball, which comes 8000 later, at
  // 9000. The gap before 60,000 is short enough for the match to go on, but after 140 seconds
  // without a look it begins anew, with one ball.
  expect([1000, 8999, 9000, 60_000, 200_000].map(isThere)).toEqual([false, false, true, true, false]);
});

it("takes no damaged offer, nor one of more than a picture and a sound, as each opens sockets here", async () => {
  const sdp = `v=0\r\n${"m=video 9 UDP/TLS/RTP/SAVPF 97\r\n".repeat(100)}`;
  expect(await call("/streamer/api/call", { sdp })).toMatchObject({ status: 400, error: "Ask for one film at a time" });
  // A single picture line passes the schema; it is setRemoteDescription that fails on it, which
  // the streamer turns into a Refusal.
  expect(await call("/streamer/api/call", { sdp: "m=video" })).toMatchObject({ status: 400 });
});
