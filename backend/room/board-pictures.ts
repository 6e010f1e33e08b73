/*
 * Takes an uploaded picture for a whiteboard, keeps it among its room's chat files and answers
 * with the name it got there. The second route sends the file of that name.
 */
import type { Hono } from "hono";
import { boardPicturePath, boardUploadPath } from "../../protocol/rest/board-pictures.ts";
import { placeInRoom } from "../../protocol/room/session.ts";
import { expectKind } from "../files/file-kinds.ts";
import { sendFile } from "../files/send-file.ts";
import { takeFile } from "../files/take-file.ts";
import { Refusal } from "../refusal.ts";
import { type ChatFileParts, filePayerOf } from "./chat-files.ts";
import { mayDraw } from "./whiteboard.ts";

/** Serves the pictures on the boards of running events, which are kept with the other files of their rooms. */
export function serveBoardPictures(app: Hono, { chatFiles, runningEvents }: ChatFileParts) {
  app.post(boardUploadPath, (context) =>
    takeFile(context, placeInRoom.entries, async (place, file) => {
      const { room, person } = runningEvents.personOf(place);
      // Comes before `keep`, so an upload by somebody who may not draw ends with status 403 and
      // adds nothing to the room's files.
      if (!mayDraw(person)) throw new Refusal("You can't draw on the whiteboard", 403);
      const isWanted = expectKind(/^image\//, "Use a picture: JPG, PNG or SVG");
      return { name: await chatFiles.keep(room.id, "", file, { expectKind: isWanted, by: filePayerOf(person) }) };
    }),
  );

  // The browser may reuse a picture for 86,400 seconds, which is a day; `private` keeps it out of
  // shared caches.
  app.get(`${boardPicturePath}/:name`, (context) =>
    sendFile(context, chatFiles.pathOf(context.req.param("name")), { caching: "private, max-age=86400" }),
  );
}
