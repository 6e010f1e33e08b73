import * as v from "valibot";
import { shortText } from "../texts.ts";
import { placeInRoom } from "../room/session.ts";

export const chatChannels = ["EveryOne", "GroupOne", "Personal"] as const;
export type ChatChannel = (typeof chatChannels)[number];

/** The texts of the form, which has them before its `file`. The reply carries `success` and `name`. */
export const chatFileForm = v.object({ ...placeInRoom.entries, fileFullName: shortText(1000) });
export const chatUploadPath = (channel: ChatChannel) => `/event/upload${channel}Img` as const;

/** Answers with the file's bytes. Who was sent a file's name may fetch it, until the event ends. */
export const chatFilePath = "/event/getImageForEveryOne";
export const chatFileRequest = v.object({
  imgName: shortText(200),
  fileContentType: v.optional(shortText(200)),
  chatType: v.optional(v.picklist(chatChannels)),
});
