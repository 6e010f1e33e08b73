import { Refusal } from "../refusal.ts";

const kinds = [
  { type: "image/png", extension: "png", start: /^\x89PNG\r\n\x1a\n/ },
  { type: "image/jpeg", extension: "jpg", start: /^\xff\xd8\xff/ },
  { type: "image/gif", extension: "gif", start: /^GIF8[79]a/ },
  { type: "image/webp", extension: "webp", start: /^RIFF[^]{4}WEBP/ },
  { type: "image/bmp", extension: "bmp", start: /^BM[^]{12}[\x0c\x28\x34\x38\x40\x6c\x7c]/ },
  { type: "video/mp4", extension: "mp4", start: /^[^]{4}ftyp/ },
  { type: "video/webm", extension: "webm", start: /^\x1a\x45\xdf\xa3/ },
  { type: "audio/mpeg", extension: "mp3", start: /^(ID3|\xff[\xf2\xf3\xfb])/ },
  { type: "audio/ogg", extension: "ogg", start: /^OggS/ },
  { type: "audio/wav", extension: "wav", start: /^RIFF[^]{4}WAVE/ },
  { type: "application/pdf", extension: "pdf", start: /^%PDF-/ },
];

/** A check for `FileFolder.keep` that refuses other kinds of files with these words. */
export const expectKind = (types: RegExp, refusal: string) => (start: Uint8Array) => {
  if (!types.test(kindOf(start)?.type ?? "")) throw new Refusal(refusal);
};

/** How many bytes from a file's start tell its kind. */
export const startLength = 16;

/** What kind of file this is, by its first bytes: what a file calls itself says nothing about what it holds. */
export function kindOf(bytes: Uint8Array) {
  const start = Buffer.from(bytes.subarray(0, startLength)).toString("latin1");
  return kinds.find((candidate) => candidate.start.test(start));
}
