import type { DatabaseSync } from "node:sqlite";
import { type BrandConfig, brandPicturePath, mostPictureBytes } from "../protocol/brand-record.ts";
import { unlessDamaged } from "./damaged-rows.ts";
import { FileFolder } from "./files/file-folder.ts";
import { kindOf } from "./files/file-kinds.ts";
import { megabyte } from "./files/take-file.ts";

/** Logos and backgrounds of studio events. */
export const brandFolder = (dataFolder: string) =>
  new FileFolder(dataFolder, "brand-pictures", { file: mostPictureBytes, owner: 300 * megabyte });
export const ownerOf = (userId: number) => `user ${String(userId)}`;

/** Earlier versions kept the pictures in the brands themselves, as data URLs. */
export function moveBrandPictures(database: DatabaseSync, dataFolder: string) {
  const files = brandFolder(dataFolder);
  const read = database.prepare("SELECT userId, config FROM brands WHERE id = ?");
  const write = database.prepare("UPDATE brands SET config = ? WHERE id = ?");
  for (const { id } of database.prepare("SELECT id FROM brands").all())
    unlessDamaged(`brand ${String(id)}`, () => {
      const { userId, config } = read.get(id as number) as { userId: number; config: string };
      const { logoList, bgFile, ...rest } = JSON.parse(config) as BrandConfig;
      const moved = <Picture extends { url: string }>(picture: Picture) => {
        const bytes = bytesOf(picture.url);
        const name = files.keepBytes(ownerOf(userId), `.${kindOf(bytes)?.extension ?? ""}`, bytes);
        return { ...picture, url: brandPicturePath + name };
      };
      const look = { ...rest, logoList: logoList.map(moved), ...(bgFile && { bgFile: moved(bgFile) }) };
      write.run(JSON.stringify(look), id as number);
    });
}

function bytesOf(dataUrl: string) {
  const start = dataUrl.indexOf(",");
  const data = dataUrl.slice(start + 1);
  return dataUrl.slice(0, start).endsWith(";base64")
    ? Buffer.from(data, "base64")
    : Buffer.from(decodeURIComponent(data));
}
