/*
 * Runs the webinar document calls end to end: each test gets freshly started rooms, a meeting with
 * a host and a listener, and an HTTP server on a local port. A record is made by calling the
 * handler directly, its content goes up as a form and comes down by `fetch`, and sharing goes
 * through room messages. That order matters, as a document can't be shared before its content has
 * arrived. One test leaves the rooms aside and drives the store alone, to stop an upload halfway.
 */
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { PassThrough } from "node:stream";
import { serve } from "@hono/node-server";
import { Hono } from "hono";
import { afterEach, beforeEach, expect, it } from "vitest";
import { answerError } from "../rest.ts";
import { WebinarDocuments } from "../webinar/webinar-documents.ts";
import { serveWebinarDocuments, webinarDocumentHandlers } from "./document-calls.ts";
import { startRooms, type Person } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
let server: ReturnType<typeof serve>;
let host: Person;
let ana: Person;

beforeEach(async () => {
  rooms = await startRooms({ isWebinarMode: true });
  ({ host, ana } = await rooms.meet());
  const app = new Hono();
  app.onError(answerError);
  // `personOf` asks for the running events at each call, so the server isn't tied to those from
  // before `rooms.restart()`.
  serveWebinarDocuments(app, {
    webinarDocuments: rooms.webinarDocuments,
    runningEvents: { personOf: (place) => rooms.runningEvents().personOf(place) },
  });
  // Port 0 lets the system pick a free port. `urlOf` reads it from the server's address, which
  // exists only once the server listens, hence the wait.
  await new Promise<void>((ready) => {
    server = serve({ fetch: app.fetch, port: 0, hostname: "127.0.0.1" }, () => ready());
  });
});
afterEach(async () => {
  server.close();
  await rooms.close();
});

const urlOf = (path: string) => `http://127.0.0.1:${String((server.address() as AddressInfo).port)}/webinar/${path}`;
/**
 * Skips HTTP, so a refusal reaches the test as a rejected promise with its message.
 */
const create = async (name: string, who = host) => {
  const { createWebinarDocs } = webinarDocumentHandlers({
    webinarDocuments: rooms.webinarDocuments,
    runningEvents: rooms.runningEvents(),
  });
  const reply = await createWebinarDocs({ id: -1, name, ispublic: true, ...who.place }, null, {
    token: "",
    network: "",
    userId: null,
  });
  return reply.response.id;
};
/**
 * Sets no content type, because `fetch` has to write the form's boundary into it. The file part is
 * called "blob", so in this request the document's name travels in `fileFullName`. A refused
 * upload is returned like an accepted one, for the test to compare.
 */
async function upload(id: number, fileFullName: string, content: string | Buffer<ArrayBuffer>, who = host) {
  const form = new FormData();
  const texts = { ...who.place, docId: String(id), fileFullName, isPublic: "true" };
  for (const [field, value] of Object.entries(texts)) form.set(field, value);
  form.set("file", new File([content], "blob"));
  const answer = await fetch(urlOf("uploadWebinarDocFile"), { method: "POST", body: form });
  return (await answer.json()) as { success: boolean; error?: string };
}
const filesIn = (folder: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
const download = (docId: number, docName = "Slides.pdf") =>
  fetch(urlOf("getWebinarDocFileByDocId"), { method: "POST", body: JSON.stringify({ docId, docName }) });

it("hands a document out when it is there, also to who comes later and after a restart", async () => {
  const id = await create("Slides.pdf");
  const share = { id, name: "Slides.pdf", ispublic: true };
  expect(await host.send("updateMakePublicDoc", share)).toMatchObject({ errorCode: "NO_FILE" });
  expect(await upload(id, "Slides.pdf", "%PDF-1.7 …")).toEqual({ success: true });
  await host.ask("updateMakePublicDoc", share);
  expect(await ana.hears("updateMakePublicDoc")).toEqual({
    id,
    name: "Slides.pdf",
    action: "add",
    peerName: "Person host0000",
  });
  await new Promise((kept) => setTimeout(kept, 300));
  // The waits begin before the restart, so that a reconnection during it isn't missed.
  const areBack = Promise.all([host.reconnects(), ana.reconnects()]);
  await rooms.restart();
  await areBack;
  // The list holds documents that are both known to the store and marked as shared, so this entry
  // shows that both came back.
  expect((await ana.join()).WebinarDocData).toEqual([{ id, name: "Slides.pdf" }]);
  const file = await download(id);
  expect(await file.text()).toBe("%PDF-1.7 …");
  expect(file.headers.get("content-disposition")).toContain("Slides.pdf");

  await host.join();
  await host.ask("updateMakePublicDoc", { ...share, ispublic: false });
  expect((await ana.join()).WebinarDocData).toEqual([]);
});

it("takes the documents of two who share at once", async () => {
  // Both records exist before either content arrives, so each upload has to find its own by id.
  const first = await create("Slides.pdf");
  const second = await create("Notes.txt", host);
  expect(await upload(first, "Slides.pdf", "%PDF-1.7 …")).toEqual({ success: true });
  expect(await upload(second, "Notes.txt", "Hello")).toEqual({ success: true });
});

it("keeps nothing of a document that is withdrawn while it arrives", async () => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  const documents = new WebinarDocuments(folder);
  const { id } = documents.create("100", "Notes.txt");
  // A stream that stays open holds the upload halfway, so that `forget` falls between its first
  // and last bytes.
  const content = new PassThrough();
  const kept = documents.keep("100", id, content);
  content.write("Hello");
  // Without this wait, `forget` could run before anything is on the disk, and the empty folder
  // below would prove nothing.
  await expect.poll(() => filesIn(folder)).toHaveLength(1);
  documents.forget("100");
  // The stream ends normally, so the rejection comes from the deletion and not from a broken
  // upload.
  content.end(" all");
  await expect(kept).rejects.toThrow("This document was deleted");
  await expect.poll(() => filesIn(folder)).toEqual([]);
  rmSync(folder, { recursive: true });
});

// The large content has 22,020,101 characters, 5 of them the opening of a PDF, so that its size is
// what gets it refused and not its format.
it.each([
  ["empty", "Slides.pdf", "", "This file is empty"],
  ["of 21 MB", "Slides.pdf", `%PDF-${"a".repeat(21 * 1024 * 1024)}`, "Use a file of at most 20 MB"],
  [
    "a program in disguise",
    "Slides.pdf",
    "MZ\x90",
    "This file is not what its name says. Save it again in its own format",
  ],
  [
    "a PDF called a picture",
    "Logo.png",
    "%PDF-1.7",
    "This file is not what its name says. Save it again in its own format",
  ],
  ["no office file", "Plan.docx", "hello", "This file is not what its name says. Save it again in its own format"],
])("takes none that is %s", async (_case, name, content, error) => {
  const id = await create(name);
  expect(await upload(id, name, content)).toEqual({ success: false, error });
  // The record was created without complaint; it is the upload that fails, and it must leave
  // nothing to download.
  expect((await download(id)).status).toBe(404);
});

it("takes none from the audience, and five at most", async () => {
  await expect(create("Slides.pdf", ana)).rejects.toThrow("Only the host and the presenters share documents");
  const ids = [];
  // The five share one name, and each still counts as a document of its own.
  for (let count = 0; count < 5; count++) {
    const id = await create("Notes.txt");
    await upload(id, "Notes.txt", "Hello");
    ids.push(id);
  }
  await expect(create("Notes.txt")).rejects.toThrow("at most 5 documents");
  expect(await upload(ids[0] ?? 0, "Notes.txt", "Other", ana)).toMatchObject({ success: false });
  // The content of this document has arrived, so the refusal is about who asks and can't be
  // `NO_FILE`.
  expect(await ana.send("updateMakePublicDoc", { id: ids[0], name: "Notes.txt", ispublic: true })).toMatchObject({
    errorCode: "NOT_ALLOWED",
  });
});
