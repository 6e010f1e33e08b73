import * as v from "valibot";
import { extensionOf, shortText } from "../texts.ts";
import { placeInRoom } from "../room/session.ts";

const pictures = ["jpg", "jpeg", "png", "bmp", "jfif", "webp", "tif", "tiff", "gif"];
const documents = ["eps", "txt", "pdf", "doc", "docx", "xls", "xlsx", "rtf", "csv", "xml", "ppt", "pptx"];
const recordings = ["mp4", "wmv", "avi", "mpg", "mpeg", "webm", "mp3", "m4a", "flv"];

/** The files that a chat takes in a webinar, whose audience are strangers to each other. */
export const chatFileRules = { megabytes: 25, extensions: [...pictures, ...documents, ...recordings] };
export const isForStrangers = (fileName: string) => chatFileRules.extensions.includes(extensionOf(fileName));

export const chatChannels = ["EveryOne", "GroupOne", "Personal"] as const;
export type ChatChannel = (typeof chatChannels)[number];

/** The texts of the form, before its `file`. The reply has `success` and `name`. */
export const chatFileForm = v.object({ ...placeInRoom.entries, fileFullName: shortText(1000) });
export const chatUploadPath = (channel: ChatChannel) => `/event/upload${channel}Img` as const;

/** Where a file's bytes are. Whoever was sent the file's name may fetch it until the event ends. */
export const chatFilePath = "/event/getImageForEveryOne";
export const chatFileRequest = v.object({
  imgName: shortText(200),
  fileContentType: v.optional(shortText(200)),
  chatType: v.optional(v.picklist(chatChannels)),
});
