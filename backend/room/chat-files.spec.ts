/*
 * Tests the upload and download of chat files over real HTTP, against a server on a free local
 * port and a temporary folder. upload() and download() make the requests, and stored() looks at
 * the disk itself, so the tests also see what a refused or broken upload leaves behind. Folder and
 * server are new for each test, so no test uses up the limits of another.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { serve } from "@hono/node-server";
import { Hono } from "hono";
import { afterEach, beforeEach, expect, it } from "vitest";
import type { PlaceInRoom } from "../../protocol/room/session.ts";
import { FileFolder } from "../files/file-folder.ts";
import { Refusal } from "../refusal.ts";
import { answerError } from "../rest.ts";
import { serveChatFiles } from "./chat-files.ts";
import type { Member } from "./member.ts";
import type { Room } from "./room.ts";

let folder: string;
let chatFiles: FileFolder;
let server: ReturnType<typeof serve>;
let url: string;

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), "vimo-"));
  // The sizes in the tests are chosen around these limits: 1,000,000 bytes for a file and
  // 1,500,000 for all files of an event.
  chatFiles = new FileFolder(folder, "chat-files", { file: 1_000_000, owner: 1_500_000 });
  const app = new Hono();
  app.onError(answerError);
  // Lets in every secret that contains the word "secret", and makes only Ana a host. Both "a
  // guess" and an empty secret are refused with 403.
  const personOf = ({ eventId, secret }: PlaceInRoom) => {
    if (!secret.includes("secret")) throw new Refusal("Join the event first", 403);
    return {
      room: { id: eventId } as Room,
      person: { record: { isHost: secret === "ana's secret" }, identity: { network: "" } } as Member,
    };
  };
  serveChatFiles(app, { chatFiles, runningEvents: { personOf } });
  await new Promise<void>((ready) => {
    server = serve({ fetch: app.fetch, port: 0, hostname: "127.0.0.1" }, () => ready());
  });
  // Port 0 lets the system choose, so the address is known only once the server listens.
  url = `http://127.0.0.1:${String((server.address() as AddressInfo).port)}`;
});
afterEach(() => {
  server.close();
  rmSync(folder, { recursive: true });
});

/**
 * The file itself is always called "blob", so the name under test is the one in fileFullName.
 */
async function upload(content: string, { fileFullName = "notes.txt", secret = "ana's secret" } = {}) {
  const form = new FormData();
  const texts = { eventId: "100", peerId: "ana00000", secret, fileFullName };
  for (const [field, value] of Object.entries(texts)) form.set(field, value);
  form.set("file", new File([content], "blob"));
  const answer = await fetch(`${url}/event/uploadEveryOneImg`, { method: "POST", body: form });
  return { status: answer.status, ...((await answer.json()) as { name: string; error: string }) };
}
const download = (imgName: string, range = "") =>
  fetch(`${url}/event/getImageForEveryOne`, {
    method: "POST",
    body: JSON.stringify({ imgName }),
    headers: range ? { range } : {},
  });
/**
 * A recursive listing names folders, too, and these may stay when a file is gone.
 */
const stored = () =>
  readdirSync(join(folder, "chat-files"), { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());

it("gives a file back as a download, and only pictures as pictures", async () => {
  // The name promises a picture, but the content decides. Below, a text file's name doesn't keep
  // GIF content from being shown as a picture.
  const page = await download((await upload("<script>alert(1)</script>", { fileFullName: "photo.png" })).name);
  expect(await page.text()).toBe("<script>alert(1)</script>");
  expect(page.headers.get("content-type")).toBe("application/octet-stream");
  expect(page.headers.get("content-disposition")).toBe("attachment");
  const picture = await download((await upload("GIF89a…")).name);
  expect(picture.headers.get("content-type")).toBe("image/gif");
  expect(picture.headers.has("content-disposition")).toBe(false);
});

// The ten letters have the positions 0 to 9, and both ends of a range count: 2-4 gives "cde", and
// -3 the last three, 7-9. A start at 10 lies past the end, so only the size is told.
it.each([
  ["bytes=2-4", 206, "cde", "bytes 2-4/10"],
  ["bytes=8-", 206, "ij", "bytes 8-9/10"],
  ["bytes=-3", 206, "hij", "bytes 7-9/10"],
  ["bytes=10-", 416, "", "bytes */10"],
])("gives a player the part %s", async (range, status, text, told) => {
  const part = await download((await upload("abcdefghij")).name, range);
  expect([part.status, await part.text(), part.headers.get("content-range")]).toEqual([status, text, told]);
});

// 900,000 bytes would fit, so only the secret can be the reason there, while 1,100,000 exceed the
// limit for one file.
it.each([
  ["an empty file", "", {}, 400],
  ["someone who is not in the room", "x".repeat(900_000), { secret: "a guess" }, 403],
  ["a file that is too large", "x".repeat(1_100_000), {}, 413],
])("refuses %s, and keeps nothing of it", async (_case, content, options, status) => {
  expect(await upload(content, options)).toMatchObject({ status, success: false });
  expect(stored()).toEqual([]);
});

it("has a limit for each room, which ends with the room", async () => {
  expect(await upload("x".repeat(900_000))).toMatchObject({ status: 200 });
  // Each file is small enough, but together they make 1,800,000 of 1,500,000 bytes.
  expect(await upload("x".repeat(900_000))).toMatchObject({ status: 413 });
  chatFiles.forget("100");
  expect(await upload("x".repeat(900_000))).toMatchObject({ status: 200 });
});

it("leaves room for the others, whoever sends what", async () => {
  const guest = { secret: "bo's secret" };
  const [first, second] = [await upload("x".repeat(700_000), guest), await upload("x".repeat(100_000), guest)];
  // A guest is stopped at 800,000 bytes, well before the event's limit, so the host's 700,000
  // still fit: 1,400,000 in all.
  expect([first.status, second.status]).toEqual([200, 413]);
  expect(await upload("x".repeat(700_000))).toMatchObject({ status: 200 });
});

// The form is written by hand, because its stream must stop in the middle: it is never closed and
// lacks the final boundary.
it("keeps nothing of a file that was cut off", async () => {
  const head = '--x\r\nContent-Disposition: form-data; name="';
  const texts = { eventId: "100", peerId: "ana00000", secret: "ana's secret", fileFullName: "a.txt" };
  const form = Object.entries(texts).map(([name, value]) => `${head}${name}"\r\n\r\n${value}\r\n`);
  const sending = new AbortController();
  const body = new ReadableStream({
    start: (stream) => {
      stream.enqueue(
        new TextEncoder().encode(`${form.join("")}${head}file"; filename="a"\r\n\r\n${"x".repeat(99_999)}`),
      );
    },
  });
  const headers = { "content-type": "multipart/form-data; boundary=x" };
  // fetch takes a stream as its body only with duplex set to "half".
  const options = { method: "POST", body, headers, duplex: "half", signal: sending.signal } as RequestInit;
  const answer = fetch(`${url}/event/uploadEveryOneImg`, options).catch(() => null);
  // Waits until a part is on the disk. Otherwise the empty folder at the end would prove nothing.
  await expect.poll(stored).toHaveLength(1);
  sending.abort();
  await answer;
  await expect.poll(stored).toEqual([]);
});

it("reads nothing but what was uploaded, and nothing after the event", async () => {
  // Lies beside the folder of chat files, where a path that climbs up would find it.
  writeFileSync(join(folder, "token-secret"), "secret");
  const { name } = await upload("text", { fileFullName: "../../token-secret" });
  // Tries a path that climbs up, one that does so behind a real name, an empty name, and one that
  // was never given out.
  for (const other of ["../token-secret", `${name}/../../token-secret`, "", "0".repeat(16)])
    expect((await download(other)).status).toBe(404);
  expect((await download(name)).status).toBe(200);
  chatFiles.forget("100");
  expect((await download(name)).status).toBe(404);
});
