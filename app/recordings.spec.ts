/*
 * Runs RecordingFiles and RecordingsLibrary together on real folders, with a real store and videos
 * that ffmpeg makes. Each library test has a temporary folder of its own, while one short WebM is
 * made beforehand and serves as what a page records. Opening the library a second time on the same
 * folder plays the next start of the program, as the new objects know only what is on the disk.
 * Failures are brought about by directories that stand where a file should be written, and by
 * moving or cutting files. The remaining tests call makeSeekable and makeThumbnail directly.
 */
import {
  copyFileSync,
  mkdirSync,
  mkdtempDisposableSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { beforeAll, expect, it } from "vitest";
import { Log } from "./log.ts";
import { RecordingFiles } from "./recording-files.ts";
import { RecordingsLibrary } from "./recordings-library.ts";
import { runProgram } from "./run-program.ts";
import { Keystore } from "./services/keystore.ts";
import { RecordingsStore } from "./services/recordings-store.ts";
import { makeSeekable, makeThumbnail } from "./services/webm-seekable.ts";
import type { AppWindow } from "./webshell/web-shell.ts";

/**
 * An empty object will do, as sessions only compare windows by identity.
 */
const window = {} as AppWindow;
/**
 * The spaces around the event's name are there to see them trimmed from the title.
 */
const planning = { fileName: "Planning", extension: ".webm", userId: "1", eventId: "2", eventName: " Planning " };
const start = { ...planning, mode: "webinar" };
const media = mkdtempDisposableSync(join(tmpdir(), "vimo-media-"));
const webm = join(media.path, "live.webm");

/** Three seconds as a page's recorder writes them, without duration and index. */
beforeAll(async () => {
  const live = ["-c:v", "libvpx", "-deadline", "realtime", "-f", "webm", "-live", "1", webm];
  await runProgram("ffmpeg", ["-loglevel", "error", "-f", "lavfi", "-i", "testsrc2=s=320x180:d=3", ...live], 60_000);
  // Vitest calls the returned function once the tests of this file are done.
  return () => media.remove();
}, 60_000);

/**
 * Opens everything anew on a folder, as a start of the program does. The file picker answers with
 * picked, where null means that the user chose nothing.
 */
async function openLibrary(folder: string, picked: string | null = null) {
  const store = await RecordingsStore.open(join(folder, "library"), new Keystore(folder));
  const log = new Log(join(media.path, "logs")); // pictures may be made when the folder is gone
  const videos = join(folder, "videos");
  const files = new RecordingFiles(videos, () => Promise.resolve(store), log);
  const pickFile = () => Promise.resolve(picked);
  const library = new RecordingsLibrary(videos, () => Promise.resolve(store), files, { pickFile }, log);
  return { store, files, library, videos };
}
/**
 * Held with "using", so the folder is deleted when its test ends, also when that fails.
 */
const newFolder = () => mkdtempDisposableSync(join(tmpdir(), "vimo-recordings-"));

it("saves a recording with its duration, and renames it with its title", async () => {
  using folder = newFolder();
  const { files, library } = await openLibrary(folder.path);
  const { sessionId, recordingId } = await files.calls.startRecordingFile(window, start);
  const whole = readFileSync(webm);
  // The second write begins before the first has ended, so the session has to queue them to keep
  // the bytes in order.
  const writes = [whole.subarray(0, 9000), whole.subarray(9000)].map((part) =>
    files.calls.writeRecordingChunk(window, sessionId, part),
  );
  expect(await Promise.all(writes)).toEqual([true, true]);
  await expect(library.calls.renameRecording(window, recordingId, "x")).rejects.toThrow("still being saved");
  await expect(library.calls.deleteRecording(window, recordingId, true)).rejects.toThrow("still in progress");
  // The session id is right but the window is another one, which must look the same as an unknown
  // session.
  await expect(files.calls.writeRecordingChunk({} as AppWindow, sessionId, whole)).rejects.toThrow("not found");

  const finish = () => files.calls.finishRecordingFile(window, sessionId);
  let isSaving = true;
  const saving = Promise.all([finish(), finish()]).finally(() => (isSaving = false));
  // Looks at each turn of the event loop, so a moment in which the window seems free would show,
  // such as when the file is closed but not yet renamed. The session goes and isSaving turns false
  // within the same turn, so the last look can't fail by chance.
  for (; isSaving; await nextTurn()) expect(files.isBusy(window)).toBe(true);
  const [saved, again] = await saving;
  // The very same object: the second call got the promise of the first and finished nothing
  // itself.
  expect(again).toBe(saved);
  expect(saved?.recording).toMatchObject({ title: "Planning", mode: "webinar", status: "ready", durationMs: 3000 });
  expect(saved?.recording?.fileName).toBe("Planning (3s).webm");
  // Neither the group nor others may have any right to the day's folder.
  expect(statSync(dirname(saved?.filePath ?? "")).mode & 0o077).toBe(0);
  expect(files.isBusy(window)).toBe(false);

  const renamed = await library.calls.renameRecording(window, recordingId, "  Launch: week 1 ");
  expect(renamed.title).toBe("Launch: week 1");
  // The title keeps its colon, the file name goes without, and start and duration follow.
  expect(renamed.fileName).toMatch(/^Launch week 1 - .+ \(3s\)\.webm$/);
  expect(renamed.fileExists).toBe(true);
  await expect(library.calls.renameRecording(window, recordingId, "  ")).rejects.toThrow("Name cannot be empty.");
});

it("saves what a crashed page has recorded, and lets the next one record meanwhile", async () => {
  using folder = newFolder();
  const { files } = await openLibrary(folder.path);
  const crashed = await files.calls.startRecordingFile(window, start);
  await files.calls.writeRecordingChunk(window, crashed.sessionId, readFileSync(webm));
  // Not awaited on purpose. The release copies its list of sessions before it first waits, so the
  // recording begun on the next line isn't in it and must stay open.
  const saving = files.release(window, false);
  const next = await files.calls.startRecordingFile(window, start);
  await saving;
  expect(files.isWritingEntry(crashed.recordingId)).toBe(false);
  expect(await files.calls.writeRecordingChunk(window, next.sessionId, readFileSync(webm))).toBe(true);
  await files.calls.finishRecordingFile(window, next.sessionId);
});

it("finishes at the next start what was cut off, and forgets what never began", async () => {
  using folder = newFolder();
  const { files } = await openLibrary(folder.path);
  const cut = await files.calls.startRecordingFile(window, start);
  // Lacks its last 1500 bytes, as after a loss of power.
  await files.calls.writeRecordingChunk(window, cut.sessionId, readFileSync(webm).subarray(0, -1500));
  // Never gets a chunk, so its file stays empty and the repair has to forget it.
  await files.calls.startRecordingFile(window, start);
  // When quitting, files are only closed. Both entries stay at "recording" for the next start.
  await files.release(window, true);
  // The session is closed but still known, so a late chunk gets false rather than an error.
  expect(await files.calls.writeRecordingChunk(window, cut.sessionId, new Uint8Array(9))).toBe(false);

  const next = await openLibrary(folder.path);
  // The empty recording is listed at this point too, hence the filter.
  const [before] = (await next.library.calls.listRecordings()).filter(({ id }) => id === cut.recordingId);
  expect(before?.status).toBe("interrupted");
  // With the folder gone, the first repair must skip both entries without dropping them, or the
  // second would have nothing to finish.
  renameSync(next.videos, `${next.videos} on another disk`);
  await next.files.repair();
  renameSync(`${next.videos} on another disk`, next.videos);
  await next.files.repair();
  const recordings = await next.library.calls.listRecordings();
  expect(recordings).toMatchObject([{ id: cut.recordingId, status: "ready", fileExists: true }]);
  // Less than the full 3000, as the end was cut off.
  expect(recordings[0]?.durationMs).toBeGreaterThan(2000);
});

it("loses nothing when the library can't be written, as on a full disk", async () => {
  using folder = newFolder();
  const { files, videos } = await openLibrary(folder.path);
  const { sessionId, recordingId } = await files.calls.startRecordingFile(window, start);
  await files.calls.writeRecordingChunk(window, sessionId, readFileSync(webm));
  // A directory of this name keeps the store from writing its index, which stands in for the full
  // disk.
  const obstacle = join(folder.path, "library", "index.new");
  mkdirSync(obstacle);
  // The new file is deleted again when its entry can't be added.
  await expect(files.calls.startRecordingFile(window, start)).rejects.toThrow();
  // Here the video must survive. It gets back the name that the stored entry still has, where the
  // repair finds it.
  await expect(files.calls.finishRecordingFile(window, sessionId)).rejects.toThrow();
  expect(files.isBusy(window)).toBe(false);
  // The day's folder and the one recording in it. A file left by the failed start would make it
  // three.
  expect(readdirSync(videos, { recursive: true })).toHaveLength(2);

  rmdirSync(obstacle);
  const next = await openLibrary(folder.path);
  await next.files.repair();
  const recordings = await next.library.calls.listRecordings();
  expect(recordings).toMatchObject([{ id: recordingId, title: "Planning", status: "ready", fileExists: true }]);
});

it("gives a recording its index at a later start, if the disk had no room for a second copy", async () => {
  using folder = newFolder();
  const { files } = await openLibrary(folder.path);
  const { sessionId, filePath } = await files.calls.startRecordingFile(window, start);
  await files.calls.writeRecordingChunk(window, sessionId, readFileSync(webm));
  // Stands where makeSeekable wants to write its copy, so that fails and the recording stays as it
  // came.
  mkdirSync(`${filePath}.indexed`);
  const saved = await files.calls.finishRecordingFile(window, sessionId);
  // Reads the file at each call, as the repair changes it later.
  const hasIndex = () => readFileSync(saved?.filePath ?? "").includes(Buffer.from("1c53bb6b", "hex"));
  // The recording counts as ready even so. Only isUnfinished in its entry notes that the index is
  // still to come.
  expect([saved?.recording?.status, hasIndex()]).toEqual(["ready", false]);

  rmdirSync(`${filePath}.indexed`);
  const next = await openLibrary(folder.path);
  await next.files.repair();
  expect(hasIndex()).toBe(true);
  // The path is still the first one: without a measured duration the file got no "(3s)" in its
  // name, and a repair of a ready entry doesn't rename. The duration, until then taken from the
  // clock, is now read from the file.
  expect(next.store.entries).toMatchObject([{ filePath, durationMs: 3000, isUnfinished: false }]);
});

// Each row holds the end of the test's name, the picture sizes in the video, and the codecs and
// tags expected afterwards. The tag becomes avc1 for a single size and stays avc3 for several.
it.each([
  ["one size is known to every player", ["320x180"], "h264 avc1 aac mp4a"],
  ["several sizes tells each of them", ["320x180", "240x136"], "h264 avc3 aac mp4a"],
])("a recording in %s", async (_which, sizes, streams) => {
  using folder = newFolder();
  const [pictures, path] = [join(folder.path, "pictures.h264"), join(folder.path, "recording.mp4")];
  const encoded = sizes.map((size) =>
    runProgram("ffmpeg", `-v error -f lavfi -i testsrc2=s=${size}:d=2 -c:v libx264 -g 25 -f h264 -`.split(" "), 60_000),
  );
  // Raw H.264 streams can be joined by putting their bytes one after the other, which gives one
  // video that changes its size midway.
  writeFileSync(pictures, Buffer.concat(await Promise.all(encoded)));
  // The pictures are copied under the tag avc3 and the sound is Opus, so the AAC expected above
  // can only come from makeSeekable.
  const asRecorded = "-c:v copy -tag:v avc3 -c:a libopus -movflags frag_keyframe+empty_moov".split(" ");
  const inputs = ["-i", pictures, ..."-f lavfi -i sine=d=4".split(" ")];
  await runProgram("ffmpeg", ["-v", "error", ...inputs, ...asRecorded, path], 60_000);
  await makeSeekable(path);
  const asked = ["-show_entries", "stream=codec_name,codec_tag_string", "-of", "csv=p=0:s=\\ ", path];
  const told = (await runProgram("ffprobe", ["-v", "error", ...asked])).toString();
  // ffprobe prints a line for each stream. Folding the white space makes one string of them,
  // whatever the line ends.
  expect(told.trim().split(/\s+/).join(" ")).toBe(streams);
});

it("finds videos in its folder, and leaves alone what the user took off the list", async () => {
  using folder = newFolder();
  const { library, videos } = await openLibrary(folder.path, webm);
  mkdirSync(join(videos, "Vimo 01_Feb_2026"), { recursive: true });
  // Title, start and duration are all in the name, and "Webinar" in the title sets the mode.
  copyFileSync(webm, join(videos, "Vimo 01_Feb_2026", "Webinar on tea - 01 Feb 2026, 05.30 PM (3s).webm"));
  copyFileSync(webm, join(videos, "holiday.webm"));
  writeFileSync(join(videos, "empty.mp4"), "");
  writeFileSync(join(videos, "notes.txt"), "no video");

  const found = await library.calls.listRecordings();
  const tea = found.find(({ title }) => title === "Webinar on tea");
  const holiday = found.find(({ title }) => title === "holiday");
  // The empty video and the text file are left out.
  expect(found).toHaveLength(2);
  // Months count from 0, so 1 is February, and 05.30 PM is 17:30 in local time.
  expect(tea).toMatchObject({ mode: "webinar", startedAt: new Date(2026, 1, 1, 17, 30).getTime() });

  // Taken off the list but kept on the disk, so the listing below would find it again if its entry
  // were gone.
  await library.calls.deleteRecording(window, holiday?.id ?? "", false);
  await library.calls.deleteRecording(window, tea?.id ?? "", true);
  expect(await library.calls.listRecordings()).toEqual([]);
  expect(readdirSync(videos, { recursive: true }).sort()).toEqual(
    ["Vimo 01_Feb_2026", "empty.mp4", "holiday.webm", "notes.txt"].sort(),
  );
});

it("keeps a found video on the list when it moved and the user shows where to", async () => {
  using folder = newFolder();
  const { library, videos } = await openLibrary(folder.path, webm);
  mkdirSync(videos);
  copyFileSync(webm, join(videos, "holiday.webm"));
  const [holiday] = await library.calls.listRecordings();
  // The picker answers with a file outside the recordings folder, which the next listing must not
  // drop.
  const located = await library.calls.locateRecording(window, holiday?.id ?? "");
  expect(located?.fileName).toBe("live.webm");
  // The copy in the folder is still there and is now unknown, so it is listed as a new video. That
  // is why the list may hold more than this one.
  expect((await library.calls.listRecordings()).map(({ id }) => id)).toContain(holiday?.id);
});

it("lists a recording once that was renamed elsewhere, and found again by its user", async () => {
  using folder = newFolder();
  // Serves twice: as the new name of the file, and as what the user picks later on.
  const renamed = join(folder.path, "videos", "Tea.webm");
  const { files, library } = await openLibrary(folder.path, renamed);
  const { sessionId, recordingId } = await files.calls.startRecordingFile(window, start);
  await files.calls.writeRecordingChunk(window, sessionId, readFileSync(webm));
  const saved = await files.calls.finishRecordingFile(window, sessionId);
  renameSync(saved?.filePath ?? "", renamed);
  // The recording whose file is missing, and the renamed file, taken for a new video.
  expect(await library.calls.listRecordings()).toHaveLength(2);
  await library.calls.locateRecording(window, recordingId);
  // Both entries had the same path after locating, and the scan dropped the imported one. The
  // recording keeps its id.
  expect(await library.calls.listRecordings()).toMatchObject([{ id: recordingId, fileExists: true }]);
});

it("finds a picture also of a screen on which nothing moved", async () => {
  const still = join(media.path, "still.webm");
  // The picture lasts 0.2 seconds and the sound 4, so a picture sought by the full duration would
  // lie far behind the last frame.
  const inputs = ["-f", "lavfi", "-i", "color=red:d=0.2", "-f", "lavfi", "-i", "sine=d=4"];
  await runProgram("ffmpeg", ["-loglevel", "error", ...inputs, "-c:v", "libvpx", still], 60_000);
  const jpeg = await makeThumbnail(still, 4000);
  expect(jpeg.subarray(0, 2).toString("hex")).toBe("ffd8");
});
