/*
 * Keeps the entries of shared documents in memory and their files in a folder. A document starts
 * without a file: create hands out its id, and keep then takes the content for that id and fills
 * in the file's name. Two maps share the ids, one with the entries and one with deadlines, so that
 * entries whose file never came can be cleared away. After a restart the entries are back only
 * once a caller hands them to restore.
 */
import { randomBytes } from "node:crypto";
import type { Readable } from "node:stream";
import * as v from "valibot";
import { documentRules } from "../../protocol/rest/webinar-documents.ts";
import { extensionOf } from "../../protocol/texts.ts";
import { FileFolder } from "../files/file-folder.ts";
import { kindOf } from "../files/file-kinds.ts";
import { megabyte } from "../files/take-file.ts";
import { Refusal } from "../refusal.ts";

export const storedDocument = v.object({
  id: v.number(),
  roomId: v.string(),
  name: v.string(),
  /** Null until it has arrived. */
  file: v.nullable(v.string()),
});
type StoredDocument = v.InferOutput<typeof storedDocument>;

const patience = 5 * 60_000;

/** What running webinars hand out, until they end. */
export class WebinarDocuments {
  readonly #files: FileFolder;
  readonly #documents = new Map<number, StoredDocument>();
  /** Until when a document's file is waited for. */
  readonly #expected = new Map<number, number>();

  constructor(dataFolder: string) {
    const file = documentRules.megabytes * megabyte;
    // Each document is an owner of its own, so the limit per owner equals the limit per file.
    this.#files = new FileFolder(dataFolder, "webinar-documents", { file, owner: file });
  }

  of(roomId: string) {
    return [...this.#documents.values()].filter((document) => document.roomId === roomId);
  }

  get(roomId: string, id: number) {
    const document = this.#documents.get(id);
    return document?.roomId === roomId ? document : null;
  }

  create(roomId: string, name: string) {
    if (!documentRules.extensions.includes(extensionOf(name))) throw new Refusal("This type of file can't be shared");
    // An entry without a deadline counts as overdue, such as a restored one or one whose upload
    // broke off, so it doesn't use up a place for good.
    for (const document of this.of(roomId))
      if (document.file === null && (this.#expected.get(document.id) ?? 0) < Date.now()) this.delete(document); // lost
    if (this.of(roomId).length >= documentRules.most)
      throw new Refusal(`A webinar has at most ${String(documentRules.most)} documents`);
    const document = { id: newId(), roomId, name, file: null };
    this.#documents.set(document.id, document);
    this.#expected.set(document.id, Date.now() + patience);
    return document;
  }

  async keep(roomId: string, id: number, content: Readable | null) {
    const document = this.get(roomId, id);
    if (!document || document.file !== null) throw gone();
    const expectKind = (start: Uint8Array) => {
      if (isAsNamed(start, document.name)) return;
      this.#documents.delete(id);
      throw new Refusal("This file is not what its name says. Save it again in its own format");
    };
    // An upload may last longer than the five minutes, and create must not clear its entry
    // meanwhile.
    this.#expected.set(id, Infinity);
    try {
      document.file = await this.#files.keep(ownerOf(id), document.name, content, { expectKind });
    } finally {
      this.#expected.delete(id);
    }
    // The document may have been deleted during the upload. Its file arrived after that, so it is
    // forgotten here, as no entry leads to it any more.
    if (this.#documents.has(id)) return;
    this.#files.forget(ownerOf(id));
    throw gone();
  }

  pathOf(id: number) {
    const file = this.#documents.get(id)?.file;
    return file ? this.#files.pathOf(file) : null;
  }

  delete({ id }: Pick<StoredDocument, "id">) {
    this.#documents.delete(id);
    this.#expected.delete(id);
    this.#files.forget(ownerOf(id));
  }

  restore(documents: StoredDocument[]) {
    for (const document of documents) this.#documents.set(document.id, document);
  }

  forget(roomId: string) {
    for (const document of this.of(roomId)) this.delete(document);
  }
}

const gone = () => new Refusal("This document was deleted", 404);
const ownerOf = (id: number) => `document ${String(id)}`;

/** A new id, as random as a number can be. */
const newId = () => Number(randomBytes(8).readBigUInt64BE() >> 11n);

const pictures: Record<string, string> = { jpeg: "jpg", jif: "jpg", jfif: "jpg" };
const packed = ["docx", "xlsx", "pptx"];
const program = /^(MZ|\x7fELF|#!)/;

/** Whether a file's first bytes fit its name: pictures and PDFs must be that, and nothing else may be. */
function isAsNamed(bytes: Uint8Array, name: string) {
  const extension = extensionOf(name);
  // Latin-1 makes one character of each byte, so the patterns can match bytes.
  const start = Buffer.from(bytes).toString("latin1");
  const told = pictures[extension] ?? extension;
  const isTellable = ["jpg", "png", "webp", "bmp", "pdf"].includes(told);
  if (packed.includes(extension) && !start.startsWith("PK")) return false;
  // "photo.jpeg" is told as jpg and needs the bytes of one. "notes.txt" isn't tellable, so no
  // known kind is expected, and a picture under that name is refused.
  return !program.test(start) && kindOf(bytes)?.extension === (isTellable ? told : undefined);
}
