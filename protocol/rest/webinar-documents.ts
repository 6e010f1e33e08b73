import * as v from "valibot";
import { readableName } from "../person-name.ts";
import { shortText } from "../texts.ts";
import { placeInRoom } from "../room/session.ts";

/** Files that presenters hand out for people to keep. */
export const documentRules = {
  most: 5,
  megabytes: 20,
  extensions: ("txt pdf doc docx xls xlsx rtf csv sml ppt pptx " + "png jpg jpeg bmp jif jfif webp svg tif tiff").split(
    " ",
  ),
};

export const documentId = v.pipe(v.number(), v.safeInteger());
export const documentName = v.pipe(
  v.string(),
  v.transform(readableName),
  v.nonEmpty("Give the file a name"),
  v.maxLength(255, "Use a shorter name"),
);

/** The texts of a form, before its `file`. */
export const documentForm = v.object({
  ...placeInRoom.entries,
  docId: v.pipe(v.string(), v.transform(Number), documentId),
  fileFullName: documentName,
  isPublic: v.picklist(["true", "false"]),
});
export const documentUploadPath = "/webinar/uploadWebinarDocFile";

/** Where a document's file is. Whoever was told its id may fetch it until the webinar ends, as ids can't be guessed. */
export const documentPath = "/webinar/getWebinarDocFileByDocId";
export const documentRequest = v.object({ docId: documentId, docName: shortText(1000) });
