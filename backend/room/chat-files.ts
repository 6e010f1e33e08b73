/*
 * Takes in the files that people send in a room's chat and hands them out again. Each channel gets
 * its own upload route, which finds the sender and checks them before the file is kept under the
 * room's id. The one download route serves all channels: it turns the requested name into a path
 * and sends that file. A request that can't be read goes the same way with null in place of a
 * path.
 */
import type { Hono } from "hono";
import * as v from "valibot";
import {
  chatChannels,
  chatFileForm,
  chatFilePath,
  chatFileRequest,
  chatFileRules,
  chatUploadPath,
} from "../../protocol/rest/chat-files.ts";
import { FileFolder } from "../files/file-folder.ts";
import { sendFile } from "../files/send-file.ts";
import { megabyte, takeFile } from "../files/take-file.ts";
import { smallBody } from "../rest.ts";
import { expectTakesPart, hosts, type Member, outsideToo } from "./member.ts";
import type { RunningEvents } from "./room-platform.ts";

/** The files that people send each other in a room, until it closes. */
export const chatFilesIn = (dataFolder: string) =>
  new FileFolder(dataFolder, "chat-files", { file: chatFileRules.megabytes * megabyte, owner: 1000 * megabyte });

/** Who pays for a file of a room: the sender's network, or undefined for hosts, who may fill the room. */
export const filePayerOf = (person: Member) => (hosts(person) ? undefined : person.identity.network);

export interface ChatFileParts {
  chatFiles: FileFolder;
  runningEvents: Pick<RunningEvents, "personOf">;
}

export function serveChatFiles(app: Hono, { chatFiles, runningEvents }: ChatFileParts) {
  for (const channel of chatChannels)
    app.post(chatUploadPath(channel), (context) =>
      takeFile(context, chatFileForm.entries, async ({ fileFullName, ...place }, file) => {
        // Also lets in who waits outside, as they may write to hosts in private.
        const { room, person } = runningEvents.personOf(place, outsideToo);
        expectTakesPart(person);
        // The name that keep gives back is the answer to the page.
        return { name: await chatFiles.keep(room.id, fileFullName, file, { by: filePayerOf(person) }) };
      }),
    );

  app.post(chatFilePath, smallBody, async (context) => {
    // A body that isn't JSON becomes null here, so it ends in the answer for a missing file
    // instead of throwing.
    const request = v.safeParse(chatFileRequest, await context.req.json().catch(() => null));
    return sendFile(context, request.success ? chatFiles.pathOf(request.output.imgName) : null);
  });
}
