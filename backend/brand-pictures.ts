/*
 * Keeps brand pictures as files, and moves those that are still data URLs inside the `brands` rows
 * into that folder. Each brand is read, its pictures are written as files, and only then its row
 * is rewritten to point to them. Damaged brands are skipped, and a damaged picture is dropped from
 * its brand.
 */
import { rmSync } from "node:fs";
import { join } from "node:path";
import type { DatabaseSync } from "node:sqlite";
import { type BrandConfig, brandPicturePath, mostPictureBytes } from "../protocol/brand-record.ts";
import { unlessDamaged } from "./damaged-rows.ts";
import { FileFolder, ofUser } from "./files/file-folder.ts";
import { kindOf } from "./files/file-kinds.ts";
import { megabyte } from "./files/take-file.ts";

/** Logos and backgrounds of studio events. */
const folderName = "brand-pictures";
export const brandFolder = (dataFolder: string) =>
  new FileFolder(dataFolder, folderName, {
    file: mostPictureBytes,
    owner: 300 * megabyte,
    full: "Your brands have no room for more pictures. Delete a brand that you no longer need",
  });

/**
 * Moves the pictures of earlier versions, which kept them in the brands as data URLs. If the disk has no room,
 * everything stays as it was.
 */
export function moveBrandPictures(database: DatabaseSync, dataFolder: string) {
  // Deletes the whole folder, so the move may only run while no brand relies on a file in it.
  const clear = () => rmSync(join(dataFolder, folderName), { recursive: true, force: true });
  clear(); // of a try that was cut off
  try {
    move(database, dataFolder);
  } catch (error) {
    clear();
    // Only files are removed here. Rows that were already rewritten have to be rolled back by the
    // caller.
    throw error;
  }
}

function move(database: DatabaseSync, dataFolder: string) {
  const files = brandFolder(dataFolder);
  const read = database.prepare("SELECT userId, config FROM brands WHERE id = ?");
  const write = database.prepare("UPDATE brands SET config = ? WHERE id = ?");
  // Lists just the ids and reads each config in turn, so that the pictures of all brands aren't in
  // memory together.
  for (const { id } of database.prepare("SELECT id FROM brands").all()) {
    const brand = `brand ${String(id)}`;
    const { userId, config } = read.get(id as number) as { userId: number; config: string };
    const look = unlessDamaged(brand, () => JSON.parse(config) as BrandConfig);
    if (!look) continue;
    // Returns a list of one or none, so that `flatMap` leaves out what can't be read.
    const moved = <Picture extends { url: string }>(picture: Picture) => {
      const bytes = unlessDamaged(`a picture of ${brand}`, () => bytesOf(picture.url));
      if (!bytes) return [];
      const name = files.keepBytes(ofUser(userId), `.${kindOf(bytes)?.extension ?? ""}`, bytes);
      return [{ ...picture, url: brandPicturePath + name }];
    };
    const { logoList, bgFile, ...rest } = look;
    const [background] = bgFile ? moved(bgFile) : [];
    const logos = logoList.flatMap(moved);
    write.run(JSON.stringify({ ...rest, logoList: logos, ...(background && { bgFile: background }) }), id as number);
  }
}

/**
 * Takes both forms of data URL: after `;base64,` the data is base64, otherwise percent-encoded
 * text, where `%3Csvg%3E` gives `<svg>`.
 */
function bytesOf(dataUrl: string) {
  const start = dataUrl.indexOf(",");
  const data = dataUrl.slice(start + 1);
  return dataUrl.slice(0, start).endsWith(";base64")
    ? Buffer.from(data, "base64")
    : Buffer.from(decodeURIComponent(data));
}
