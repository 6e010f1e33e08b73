/*
 * Moves board content between files and the room. Pictures are uploaded first, as a board object
 * refers to its picture by what the upload returns, and exports read the objects or the drawing
 * that this page holds. An import goes to the room in parts instead of being written into the
 * local board. Work that can fail runs through one wrapper, which turns an error into a toast.
 */
import { inject, Service } from "@angular/core";
import { slicesOf } from "../../protocol/room/board.ts";
import { boardSlice, type WbObject } from "../../protocol/room/whiteboard.ts";
import { formatInstant } from "../core/dates/format.ts";
import { download } from "../core/export/download.ts";
import { makePdf } from "../core/export/pdf.ts";
import { reasonOf } from "../core/rest/remote.ts";
import { smallerPicture } from "../core/smaller-picture.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { RoomClient } from "../room/room-client.ts";
import { readBoardFile, writeBoardFile } from "./engine/board-file.ts";
import { asData, pictureOfBoard } from "./engine/board-picture.ts";
import { WbService } from "./engine/wb-service.ts";
import { PictureRemote } from "./picture-remote.ts";

/** A4 in points. The board fills its width. */
const page = { width: 595.28, pageSize: "A4", pageMargins: [0, 0, 0, 0] as [number, number, number, number] } as const;

/** Puts pictures onto the board, and saves the board as picture, PDF page or file. */
@Service()
export class BoardFiles {
  readonly #room = inject(RoomClient);
  readonly #board = inject(WbService);
  readonly #remote = inject(PictureRemote);
  readonly #toast = inject(ToastService);

  async onFileChanged(file: File) {
    // A file that can't be read as a picture becomes null here, so it gets its own advice and
    // isn't reported as an error.
    const picture = await smallerPicture(file).catch(() => null);
    if (!picture) this.#fail("Use a picture: JPG, PNG or SVG");
    else
      await this.#try("This picture can't be put on the board now. Try again", async () => {
        this.#board.drawImg(await this.#remote.uploadWhiteboardImg(picture.file), picture);
      });
  }

  async exportPng(extension: "jpeg" | "png" | "pdf") {
    await this.#try("The board can't be saved as a picture here", async () => {
      const drawing = this.#board.surface.copy();
      // There is no drawing while the surface isn't attached to a page, and then nothing is saved.
      if (!drawing) return;
      const picture = await pictureOfBoard(drawing, extension === "png" ? "image/png" : "image/jpeg");
      // A PDF takes the JPEG as a data URL. For the other two this stays empty, and the picture
      // itself is downloaded.
      const image = extension === "pdf" ? await asData(URL.createObjectURL(picture)) : "";
      const file = image ? (await makePdf({ ...page, content: [{ image, width: page.width }] })).pdf : picture;
      download(file, this.#nameOf(extension));
    });
  }

  async fetchAllWbDataForExport() {
    await this.#try("The board can't be saved now. Try again", async () => {
      // The list is copied before the pictures are fetched, so what is drawn meanwhile doesn't get
      // into the file.
      const file = await writeBoardFile([...this.#board.objects.values()], (src) => this.#remote.pictureOf(src));
      download(file, this.#nameOf("json"));
    });
  }

  /** Adds a file to the board for everyone, above what lies there. */
  async importWbData(file: File) {
    const content = await file
      .text()
      .then(readBoardFile)
      .catch(() => null);
    if (!content) {
      this.#fail("This file isn't a whiteboard. Use one that was saved with Export board");
      return;
    }
    await this.#try("The board can't be brought back now. Try again", async () => {
      // All uploads must succeed before anything is shared, so a failed one leaves the board as it
      // was.
      const pictures = await Promise.all(
        content.pictures.map(async ({ object, file }) => ({
          ...object,
          src: await this.#remote.uploadWhiteboardImg(file),
        })),
      );
      // Merges the two lists back into one order from bottom to top. An object without a place
      // counts as 0: places 3, none and 1 become none, 1, 3. Each gets a new id, as the board
      // keeps one object per id.
      const objects = [...content.data, ...pictures]
        .sort((a, b) => (a.place ?? 0) - (b.place ?? 0))
        .map((object) => ({ ...object, id: this.#board.newId(object.type) }));
      for (const part of slicesOf(objects, boardSlice)) {
        const isPicture = ({ type }: WbObject) => type === "image";
        // Waits for each part before sending the next, which keeps the order. If one fails, the
        // rest isn't sent, but the earlier parts stay shared.
        await this.#room.shareBwbFileData({
          data: part.filter((object) => !isPicture(object)),
          img: part.filter(isPicture),
        });
      }
    });
  }

  #nameOf(extension: string) {
    // Replaces signs that separate paths, so "Q1/Q2: plan" becomes "Q1-Q2- plan".
    const name = (this.#room.ME_event?.eventName ?? "").replace(/[/\\:]/g, "-");
    return `Vimo_whiteBoard_${name}_ ${formatInstant(Date.now(), "MMM d,y hh.mm a")}.${extension}`;
  }

  /**
   * Doesn't pass the error on, so a caller can't tell failure from success.
   */
  async #try(failure: string, work: () => Promise<void>) {
    try {
      await work();
    } catch (error) {
      this.#room.handleError(error);
      this.#fail(reasonOf(error, failure));
    }
  }

  #fail(text: string) {
    this.#toast.toast(text, ToastKind.Danger, 5000);
  }
}
