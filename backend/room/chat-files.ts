import { hash, randomBytes } from "node:crypto";
import { mkdirSync, readdirSync, rmSync } from "node:fs";
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Hono } from "hono";
import * as v from "valibot";
import { chatChannels, chatFilePath, chatFileRequest, chatUploadPath } from "../../protocol/rest/chat-files.ts";
import { answerPicture, pictureKindOf } from "../pictures.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "./platform.ts";

const nameForm = /^[0-9a-f]{16}-[0-9a-f]{32}(\.[a-z0-9]{1,10})?$/;

/** Files that people send each other in a room. Their names can't be guessed: knowing one is the right to read it. */
export class ChatFiles {
  readonly #folder: string;

  constructor(dataFolder: string) {
    this.#folder = join(dataFolder, "chat-files");
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
  }

  async keep(roomId: string, fullName: string, bytes: Uint8Array) {
    const [extension = ""] = /\.[a-z0-9]{1,10}$/.exec(fullName.toLowerCase()) ?? [];
    const name = `${startOfNames(roomId)}${randomBytes(16).toString("hex")}${extension}`;
    await writeFile(join(this.#folder, name), bytes, { mode: 0o600 });
    return name;
  }

  async read(name: string) {
    const file = nameForm.test(name) ? await readFile(join(this.#folder, name)).catch(() => null) : null;
    return file ?? null;
  }

  forget(roomId: string) {
    for (const name of readdirSync(this.#folder))
      if (name.startsWith(startOfNames(roomId))) rmSync(join(this.#folder, name), { force: true });
  }
}

const startOfNames = (roomId: string) => `${hash("sha256", roomId).slice(0, 16)}-`;

export function serveChatFiles(app: Hono, files: ChatFiles, { personOf }: Pick<RunningEvents, "personOf">) {
  for (const channel of chatChannels)
    app.post(chatUploadPath(channel), async (context) => {
      const form = await context.req.formData().catch(() => new FormData());
      const text = (field: string) => v.parse(v.fallback(v.string(), ""), form.get(field));
      const { room } = personOf({ eventId: text("eventId"), peerId: text("peerId"), secret: text("secret") });
      const file = form.get("file");
      if (!(file instanceof File) || !file.size) throw new Refusal("This file is empty");
      const name = await files.keep(room.id, text("fileFullName") || file.name, await file.bytes());
      return context.json({ success: true, name });
    });

  app.post(chatFilePath, async (context) => {
    const request = v.safeParse(chatFileRequest, await context.req.json().catch(() => null));
    const bytes = request.success ? await files.read(request.output.imgName) : null;
    if (!bytes) throw new Refusal("This file is gone", 404);
    const type = pictureKindOf(bytes)?.type;
    if (type) return answerPicture(context, { name: "", type, bytes });
    return context.body(bytes, 200, {
      "Content-Type": "application/octet-stream",
      "Content-Disposition": "attachment",
      "X-Content-Type-Options": "nosniff",
    });
  });
}
