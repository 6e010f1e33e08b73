import type { MediaSlot } from "../../../protocol/trivia-question.ts";

const pictures = ["jpg", "jpeg", "png", "bmp", "jif", "jfif", "webp", "svg", "tif", "tiff"];
const videos = ["mp4", "webm"];

/** What a slot of a question may hold. */
export interface SlotRules {
  slot: MediaSlot;
  /** The slot's name after "Upload" and "Remove". */
  name: string;
  isVideo: boolean;
}

const picture = (slot: MediaSlot, name: string): SlotRules => ({ slot, name, isVideo: false });
export const slotRules: Readonly<Record<MediaSlot, SlotRules>> = {
  questionText: picture("questionText", "Question image"),
  questionTextVideo: { slot: "questionTextVideo", name: "Question Video", isVideo: true },
  optionA: picture("optionA", "OptionA image"),
  optionB: picture("optionB", "OptionB image"),
  optionC: picture("optionC", "OptionC image"),
  optionD: picture("optionD", "OptionD image"),
};

export const acceptedBy = ({ isVideo }: SlotRules) => (isVideo ? videos : pictures).map((end) => `.${end}`).join(", ");

/** Why a file can't be used here, or empty. Both its name and its type must fit. */
export function fileProblem({ isVideo }: SlotRules, { name, type, size }: Pick<File, "name" | "type" | "size">) {
  const ends = isVideo ? videos : pictures;
  const extension = name.slice(name.lastIndexOf(".") + 1).toLowerCase();
  const subtype = type.slice(type.lastIndexOf("/") + 1).replace("svg+xml", "svg");
  const isKind = type.startsWith(isVideo ? "video/" : "image/");
  if (!name.includes(".") || !ends.includes(extension) || !ends.includes(subtype) || !isKind)
    return isVideo
      ? "Please select video type -- .mp4, .webm"
      : "Please select images type -- .png, .jpg, .jpeg, .bmp, .jif, .jfif, .webp, .svg, .tif, .tiff";
  const megabytes = isVideo ? 10 : 5;
  if (Math.round(size / 1000) <= megabytes * 1000) return "";
  return `${isVideo ? "Video" : "Image"} size should not be above ${String(megabytes)} MB.`;
}

/** Whether an SVG holds a program. Nothing here would run it, but its host should know. */
export const hasScript = (drawing: string) => /<script|\son\w+\s*=|javascript:/i.test(drawing);
