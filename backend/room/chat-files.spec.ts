import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Hono } from "hono";
import { afterEach, beforeEach, expect, it } from "vitest";
import { answerError } from "../rest.ts";
import { Refusal } from "../refusal.ts";
import { ChatFiles, serveChatFiles } from "./chat-files.ts";
import type { Member } from "./member.ts";
import type { Room } from "./room.ts";

let folder: string;
let app: Hono;
let files: ChatFiles;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "vimo-"));
  files = new ChatFiles(folder);
  app = new Hono();
  app.onError(answerError);
  serveChatFiles(app, files, {
    personOf: ({ eventId, peerId }) => {
      if (peerId !== "ana00000") throw new Refusal("Join the event first", 403);
      return { room: { id: eventId } as Room, person: {} as Member };
    },
  });
});
afterEach(() => rmSync(folder, { recursive: true }));

async function upload(content: string, { fileFullName = "notes.txt", peerId = "ana00000" } = {}) {
  const form = new FormData();
  for (const [field, value] of Object.entries({ eventId: "100", peerId, fileFullName })) form.set(field, value);
  form.set("file", new File([content], "blob"));
  const answer = await app.request("/event/uploadEveryOneImg", { method: "POST", body: form });
  return { status: answer.status, ...((await answer.json()) as { name: string; error: string }) };
}
const download = (imgName: string) =>
  app.request("/event/getImageForEveryOne", { method: "POST", body: JSON.stringify({ imgName }) });

it("gives a file back as a download, and only pictures as pictures", async () => {
  const page = await download((await upload("<script>alert(1)</script>", { fileFullName: "photo.png" })).name);
  expect(await page.text()).toBe("<script>alert(1)</script>");
  expect(page.headers.get("content-type")).toBe("application/octet-stream");
  const picture = await download((await upload("GIF89a…")).name);
  expect(picture.headers.get("content-type")).toBe("image/gif");
});

it.each([
  ["an empty file", "", {}, 400],
  ["someone who is not in the room", "text", { peerId: "eve00000" }, 403],
])("refuses %s", async (_case, content, options, status) => {
  expect(await upload(content, options)).toMatchObject({ status, success: false });
});

it("reads nothing but what was uploaded, and nothing after the event", async () => {
  writeFileSync(join(folder, "token-secret"), "secret");
  const { name } = await upload("text", { fileFullName: "../../token-secret" });
  for (const other of ["../token-secret", `${name}/../../token-secret`, "", "0".repeat(16)])
    expect((await download(other)).status).toBe(404);
  expect((await download(name)).status).toBe(200);
  files.forget("100");
  expect((await download(name)).status).toBe(404);
});
