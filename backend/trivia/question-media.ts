/*
 * Keeps the media files of trivia questions in two folders, one for pictures and one for videos,
 * and records in the table `triviaMedia` which file fills which slot of a question. The slot alone
 * decides the folder and the accepted kind. Files belong to an event for the limits on space,
 * while rows belong to a question. Rows disappear by themselves with their question but files
 * don't, so `forgetQuestion` or `forgetEvent` has to be called as well.
 */
import { statSync } from "node:fs";
import type { DatabaseSync } from "node:sqlite";
import type { Readable } from "node:stream";
import { mediaFlags, type MediaSlot, mediaSlots } from "../../protocol/trivia-question.ts";
import { FileFolder } from "../files/file-folder.ts";
import { expectKind } from "../files/file-kinds.ts";
import { megabyte } from "../files/take-file.ts";

const kinds = {
  picture: expectKind(/^image\/(png|jpeg|webp|bmp)$/, "Use a JPG, PNG, WebP or BMP picture"),
  video: expectKind(/^video\//, "Use an MP4 or WebM video"),
};
const isVideo = (slot: MediaSlot) => slot === "questionTextVideo";

/** Bytes of one picture or video. */
export const mostMediaBytes = 10 * megabyte;

/**
 * The name under which a folder counts and forgets an event's files, such as "questions 7" for
 * event 7. Changing its form would cut stored files off from their owner.
 */
const ownerOf = (eventId: number) => `questions ${String(eventId)}`;

/** The pictures and videos of trivia questions, deleted with their question. */
export class QuestionMedia {
  readonly #database: DatabaseSync;
  readonly #pictures: FileFolder;
  readonly #videos: FileFolder;

  constructor(database: DatabaseSync, dataFolder: string) {
    this.#database = database;
    // Takes megabytes: `limits(5)` allows 5 megabytes for one file and 1000 for all files of one
    // event.
    const limits = (megabytes: number) => ({ file: megabytes * megabyte, owner: 1000 * megabyte });
    this.#pictures = new FileFolder(dataFolder, "question-pictures", limits(5));
    this.#videos = new FileFolder(dataFolder, "question-videos", limits(mostMediaBytes / megabyte));
    // The primary key allows one file per slot. The cascade removes only rows, so files must be
    // deleted while their rows can still name them.
    database.exec(`
      CREATE TABLE IF NOT EXISTS triviaMedia (
        questionId TEXT NOT NULL REFERENCES triviaQuestions (questionId) ON DELETE CASCADE,
        slot TEXT NOT NULL, file TEXT NOT NULL, PRIMARY KEY (questionId, slot)
      ) STRICT;
    `);
  }

  /** Stores a file in a slot, in place of what is there. */
  async keep(eventId: number, questionId: string, slot: MediaSlot, file: Readable | null) {
    const files = this.#filesFor(slot);
    // The file is written completely before the slot changes, so a refused or broken upload leaves
    // the former file in place.
    const name = await files.keep(ownerOf(eventId), "", file, {
      expectKind: kinds[isVideo(slot) ? "video" : "picture"],
    });
    this.#place(questionId, slot, name);
  }

  /** Copies the files of questions that were copied to this event. */
  async copy(questions: readonly { from: string; to: string }[], eventId: number) {
    for (const { from, to } of questions)
      for (const slot of this.#slotsOf(from)) {
        // The name is read anew for each slot, as a slot can be emptied while an earlier file is
        // being copied. Without a copied file no row is written.
        const name = await this.#filesFor(slot).copy(ownerOf(eventId), this.#nameOf(from, slot) ?? "");
        if (name) this.#place(to, slot, name);
      }
  }

  /**
   * Gives a slot to a file that is already on disk. Nothing here waits, so no other call can fill
   * the slot between the removal and the insert, which the primary key would refuse.
   */
  #place(questionId: string, slot: MediaSlot, name: string) {
    try {
      this.remove(questionId, slot);
      this.#database.prepare("INSERT INTO triviaMedia VALUES (?, ?, ?)").run(questionId, slot, name);
    } catch (error) {
      // The foreign key refuses a row for a question that is gone. No row would then name the new
      // file, so it has to be deleted here.
      this.#filesFor(slot).delete(name); // the question was deleted meanwhile
      throw error;
    }
  }

  remove(questionId: string, slot: MediaSlot) {
    // Read first, since the name is lost once the row is deleted. An empty slot is left as it is,
    // so removing twice does no harm.
    const name = this.#nameOf(questionId, slot);
    if (name === null) return;
    this.#database.prepare("DELETE FROM triviaMedia WHERE questionId = ? AND slot = ?").run(questionId, slot);
    this.#filesFor(slot).delete(name);
  }

  /** Where a slot's file is; null without one. */
  pathOf(questionId: string, slot: MediaSlot) {
    const name = this.#nameOf(questionId, slot);
    return name && this.#filesFor(slot).pathOf(name);
  }

  /** The size of a slot's file in bytes. */
  sizeOf(questionId: string, slot: MediaSlot) {
    const path = this.pathOf(questionId, slot);
    // A missing file counts as 0 bytes, just like an empty slot. Other errors of the file system
    // are still thrown.
    return (path && statSync(path, { throwIfNoEntry: false })?.size) || 0;
  }

  /** Which slots have files, as a question's record says it. */
  flagsOf(questionId: string) {
    const slots = this.#slotsOf(questionId);
    // Every slot gets a flag, not only the filled ones. With a file in `optionA` alone,
    // `isOptionAImageAvailable` is true and the rest are false, which overrules any outdated flags
    // in a stored question.
    const flags = mediaSlots.map((slot) => [mediaFlags[slot], slots.includes(slot)] as const);
    return Object.fromEntries(flags) as Record<(typeof mediaFlags)[MediaSlot], boolean>;
  }

  /**
   * Must run before the question's row is deleted: afterwards the cascade has taken the slots, and
   * this would find no files.
   */
  forgetQuestion(questionId: string) {
    for (const slot of this.#slotsOf(questionId)) this.remove(questionId, slot);
  }

  /**
   * Clears both folders by owner without reading any slots, so it doesn't depend on rows that may
   * already be gone. It leaves the rows themselves alone.
   */
  forgetEvent(eventId: number) {
    for (const files of [this.#pictures, this.#videos]) files.forget(ownerOf(eventId));
  }

  #filesFor(slot: MediaSlot) {
    return isVideo(slot) ? this.#videos : this.#pictures;
  }

  #slotsOf(questionId: string) {
    const rows = this.#database.prepare("SELECT slot FROM triviaMedia WHERE questionId = ?").all(questionId);
    return rows.map(({ slot }) => slot as MediaSlot);
  }

  #nameOf(questionId: string, slot: MediaSlot) {
    const row = this.#database.prepare("SELECT file FROM triviaMedia WHERE questionId = ? AND slot = ?");
    return (row.get(questionId, slot)?.["file"] ?? null) as string | null;
  }
}
