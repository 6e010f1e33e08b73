/*
 * Stores the pictures and films of webinars, and serves the routes that take uploads and send the
 * files. An upload belongs to the webinar it was sent for, and its address then stands in the
 * texts of pages and mails. Those texts are searched for addresses, both to copy files into
 * another webinar and to find the ones no longer needed. A caller therefore has to pass all texts
 * of a webinar to forgetUnused, as a file named only in a left-out one counts as unused.
 */
import type { Readable } from "node:stream";
import type { Hono } from "hono";
import * as v from "valibot";
import {
  mediaLimits,
  mediaUploads,
  webinarBannerPath,
  webinarMediaPath,
} from "../../protocol/rest/event-design-calls.ts";
import type { Accounts } from "../accounts/accounts.ts";
import { ownEvent } from "../events/event-rights.ts";
import type { EventStore } from "../events/event-store.ts";
import { FileFolder } from "../files/file-folder.ts";
import { expectKind } from "../files/file-kinds.ts";
import { noPicture } from "../files/kept-pictures.ts";
import { sendFile } from "../files/send-file.ts";
import { megabyte, takeFile } from "../files/take-file.ts";
import { callerOf } from "../rest.ts";

const day = 24 * 60 * 60_000;
/**
 * The group captures the file's name alone. matchAll needs the g flag, and so does replacing more
 * than one address. Both start at the beginning of a text, whereas test would go on from its last
 * match.
 */
const addresses = new RegExp(`${webinarMediaPath}([0-9a-f]{16}-[0-9a-f]{32})`, "g");

/** Texts with addresses of files. */
type Documents = Readonly<Partial<Record<string, string | null>>>;

const ownerOf = (eventId: number) => `webinar ${String(eventId)}`;

/** Pictures and films in the pages and mails of webinars. Whoever knows a file's name may see it. */
export class WebinarMedia {
  readonly #files: FileFolder;

  constructor(dataFolder: string) {
    const { fileMegabytes, webinarMegabytes } = mediaLimits;
    this.#files = new FileFolder(dataFolder, "webinar-media", {
      file: fileMegabytes * megabyte,
      owner: webinarMegabytes * megabyte,
    });
  }

  /** Stores a file, and resolves with its name. */
  async keep(eventId: number, file: Readable | null, kinds: RegExp) {
    const refusal = kinds.test("video/mp4") ? "Use a picture, or an MP4 film" : noPicture;
    return this.#files.keep(ownerOf(eventId), "", file, { expectKind: expectKind(kinds, refusal) });
  }

  pathOf(name: string) {
    return this.#files.pathOf(name);
  }

  /** The documents with their own copies of files that belong to another webinar, as copied ones and templates do. */
  async ownedBy<D extends Documents>(eventId: number, documents: D) {
    const owner = ownerOf(eventId);
    const copies = new Map<string, string>();
    for (const name of filesIn(documents)) {
      if (this.#files.isOf(owner, name)) continue;
      // A name is copied once, even if several texts use it. When no copy comes back, the address
      // stays as it was.
      const copy = await this.#files.copy(owner, name);
      if (copy) copies.set(name, copy);
    }
    const renamed = (text: string | null | undefined) =>
      text?.replace(addresses, (address, name: string) => address.replace(name, copies.get(name) ?? name));
    return Object.fromEntries(Object.entries(documents).map(([field, text]) => [field, renamed(text)])) as D;
  }

  /** Deletes files that no document names any longer, a day later: until then the host may take the change back. */
  forgetUnused(eventId: number, before: Documents, documents: Documents) {
    const owner = ownerOf(eventId);
    const used = filesIn(documents);
    // A picture uploaded a week ago and taken out now would already be older than a day, so its
    // time starts again here, before old files are deleted.
    for (const name of filesIn(before)) if (!used.has(name) && this.#files.isOf(owner, name)) this.#files.renew(name);
    this.#files.forgetAllBut(owner, used, day);
  }

  forget(eventId: number) {
    this.#files.forget(ownerOf(eventId));
  }
}

const filesIn = (documents: Documents) =>
  new Set(
    Object.values(documents).flatMap((text) => [...(text ?? "").matchAll(addresses)].map(([, name = ""]) => name)),
  );

interface MediaParts {
  accounts: Accounts;
  events: EventStore;
  designs: { readonly media: WebinarMedia };
}

export function serveWebinarMedia(app: Hono, { accounts, events, designs: { media } }: MediaParts) {
  const uploads = [
    [mediaUploads.uploadRegistrationMedia, /^image\/|^video\/mp4$/],
    [mediaUploads.uploadEmailMedia, /^image\//],
  ] as const;
  for (const [path, kinds] of uploads)
    app.post(path, async (context) => {
      const caller = await callerOf(context, accounts);
      return takeFile(context, { eventId: v.string() }, async (sent, file) => {
        // The webinar has to be the caller's before a file is kept under it.
        const { eventId } = ownEvent(events.eventById(Number(sent.eventId)), caller);
        const name = await media.keep(eventId, file, kinds);
        return { fileUrl: webinarMediaPath + name, filePath: name };
      });
    });

  // Both paths lead to the same files. Browsers may keep them for a year (31,536,000 seconds)
  // without asking again, so new content needs a new name.
  for (const path of [webinarMediaPath, webinarBannerPath] as const)
    app.get(`${path}:name` as const, (context) =>
      sendFile(context, media.pathOf(context.req.param("name")), { caching: "public, max-age=31536000, immutable" }),
    );
}
