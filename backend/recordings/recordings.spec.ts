/*
 * Calls a test back end over HTTP as two users: Ana, whose folder gets a video with captions, and
 * Bo, with whom she shares it. The files are written straight into the data folder, so a recording
 * gets its id only when Ana's list is asked for. That is why the tests begin with `mine`.
 */
import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, it } from "vitest";
import { testBackend } from "../testing.ts";

const backend = testBackend();
/**
 * Bytes 4 to 7 are "ftyp", which the test of a partial request asks for.
 */
const video = Buffer.from("....ftypisom and more");
/**
 * A name that `readFileName` understands: it gives the title "Planning" and a length of 1m 05s, so
 * 65,000 ms.
 */
const name = "Planning - 13 Oct 2026, 01.15 PM (1m 05s)";
let ana: string, bo: string, file: string;

// Ana's folder is named by her address, since `#folderOf` keeps "@" as it is.
beforeEach(async () => {
  [ana, bo] = [await backend.signUp("ana@example.com"), await backend.signUp("bo@example.com")];
  const folder = join(backend.dataFolder(), "recordings", "ana@example.com");
  mkdirSync(folder, { recursive: true });
  file = join(folder, `${name}.mp4`);
  writeFileSync(file, video);
  writeFileSync(join(folder, `${name}.cc`), "Ana|Hello|5|1000\n");
});

/**
 * Gives undefined when the list is empty, which the last test relies on.
 */
const mine = async () => (await backend.call("/recording/mine", undefined, ana))["recordings"][0];
const shared = async () => (await backend.call("/recording/shared", undefined, bo))["recordings"];
const share = (recording_id: string, download_access: boolean, token = ana) =>
  backend.call(
    "/recording/shareRecording",
    { recording_id, emailList: [{ email: "Bo@example.com", download_access }] },
    token,
  );
/**
 * Sends no token, as a player would, so the address alone must open the video.
 */
const fetchFile = (address: string, range?: string) =>
  fetch(backend.url() + address, range ? { headers: { range } } : {});

it("lists what lies in somebody's folder, and players get it in parts", async () => {
  const recording = await mine();
  expect(recording).toMatchObject({ eventName: "Planning", size: video.length, isCCAvailable: true });
  expect(recording.recordingEndTime - recording.recordingStartTime).toBe(65_000);
  const part = await fetchFile(recording.recordingUrl, "bytes=4-7");
  expect([part.status, await part.text()]).toEqual([206, "ftyp"]);
  // Only the video counts, though captions lie beside it.
  expect((await backend.call("/recording/storage", undefined, ana))["size"]).toBe(video.length);
  expect(await shared()).toEqual([]);
});

it("shares: to watch, or to save as well", async () => {
  const { recordingId, recordingUrl } = await mine();
  expect((await share(recordingId, false))["emails"]).toEqual(["bo@example.com"]);
  const [seen] = await shared();
  expect(seen).toMatchObject({ sharedBy: "ana@example.com", download: false });
  // Each person has an address of their own, so Bo's link doesn't reveal the one with Ana's right
  // to download.
  expect(seen.recordingUrl).not.toBe(recordingUrl);
  expect((await fetchFile(seen.recordingUrl)).status).toBe(200);
  expect((await fetchFile(`${seen.recordingUrl}?download`)).status).toBe(403);
  expect((await backend.call("/recording/captions", { ccFileName: seen.ccFileName }, bo))["cc"]).toContain("Hello");

  // Sharing again changes Bo's right but not his address: the link from before now downloads, and
  // he is still listed once.
  await share(recordingId, true);
  expect((await fetchFile(`${seen.recordingUrl}?download`)).headers.get("content-disposition")).toContain("attachment");
  expect((await backend.call("/recording/sharedTo", { recordingId }, ana))["emails"]).toEqual(["bo@example.com"]);
});

it("lets nobody else share, delete or read it, and deletes nothing beside it", async () => {
  const { recordingId, recordingUrl, ccFileName } = await mine();
  await share(recordingId, true);
  // Bo's own valid address is among the paths tried below: being allowed to watch and save must
  // not let him delete.
  const [{ recordingUrl: path }] = await shared();
  const refused = [
    await share(recordingId, true, bo),
    await backend.call("/recording/sharedTo", { recordingId }, bo),
    await backend.call("/recording/captions", { ccFileName }, bo),
    await backend.call("/recording/captions", { ccFileName: "../../vimo.sqlite" }, ana),
    ...(await Promise.all(
      [path, recordingUrl, "/etc/passwd", file].map((path) =>
        backend.call("/recording/deleteRecording", { path, fileName: "" }, bo),
      ),
    )),
  ];
  // Compares whole lists, so a failure shows which request was not refused.
  expect(refused.map(({ status }) => status)).toEqual(refused.map(() => 403));
  expect(existsSync(file)).toBe(true);

  await backend.call("/recording/deleteRecording", { path: recordingUrl, fileName: "" }, ana);
  expect(existsSync(file)).toBe(false);
  expect(await shared()).toEqual([]);
  // Deleting the recording took Bo's way with it, so his old link finds nothing.
  expect((await fetchFile(path)).status).toBe(404);
});

it("goes with its account: whoever has the address next gets nothing", async () => {
  await share((await mine()).recordingId, true);
  // Ana's deletion removes her folder and rows, and Bo's removes the ways that were shared with
  // him.
  for (const token of [ana, bo]) await backend.call("/user/deleteAccount", { password: "a good password" }, token);
  expect(existsSync(file)).toBe(false);
  [ana, bo] = [await backend.signUp("ana@example.com"), await backend.signUp("bo@example.com")];
  expect([await mine(), await shared()]).toEqual([undefined, []]);
});
