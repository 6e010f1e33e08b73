/*
 * Packs a registration page and the media it names into one ZIP archive, and turns such an archive
 * back into a page. Both directions go through withMedia, which walks the page and swaps each
 * media address: packTemplate swaps addresses for paths inside the archive, unpackTemplate swaps
 * those paths for addresses that its caller hands out. The page travels as template.json beside
 * the media, and it has to pass the marker check and the page schema before a single file is
 * handed over. Reading is bounded by a total size that is summed while the archive is opened.
 */
import { strFromU8, strToU8, unzip, type Unzipped, zip, type Zippable } from "fflate";
import * as v from "valibot";
import { readDocument } from "../../../protocol/webinar/kept-fields.ts";
import { registrationPageConfig, type RegistrationPageConfig } from "../../../protocol/webinar/registration-page.ts";
import { clock } from "../../core/dates/clock.ts";

const marker = "vimo_registration_page_template";
/**
 * This prefix tells a file in the archive from an outside address. packTemplate writes it, and
 * unpackTemplate looks up just the addresses that start with it.
 */
const folder = "media/";
/** Most bytes of an unpacked template. */
const mostBytes = 100 * 1024 ** 2;

/**
 * Read in both directions: packTemplate goes from type to extension, typeOf from extension to
 * type. A type that isn't listed is packed as "bin", which comes back as application/octet-stream.
 */
const extensions: Partial<Record<string, string>> = {
  "image/png": "png",
  "image/jpeg": "jpg",
  "image/gif": "gif",
  "image/webp": "webp",
  "video/mp4": "mp4",
};
/**
 * The archive keeps no type that is read back, so the extension decides. "media/01-logo-a.JPEG"
 * gives "jpeg", then "jpg", and so "image/jpeg".
 */
const typeOf = (path: string) => {
  const extension = path.split(".").at(-1)?.toLowerCase().replace("jpeg", "jpg");
  return Object.keys(extensions).find((type) => extensions[type] === extension) ?? "application/octet-stream";
};

/**
 * "Spring Sale: 2027!" becomes "spring-sale-2027". Text without ASCII letters, digits, underscores
 * or hyphens inside becomes "", which is why the callers add a fallback name.
 */
const slugOf = (text: string) =>
  text
    .replace(/[^\w-]+/g, "-")
    .replace(/^-+|-+$/g, "")
    .toLowerCase();

/** Calls a function for every file that a page names, with its role, and returns the page with the new names. */
async function withMedia(
  page: RegistrationPageConfig,
  rename: (address: string, role: string) => Promise<string>,
): Promise<RegistrationPageConfig> {
  // Empty, null and undefined addresses skip `rename`, so callbacks can count on a real address.
  const named = async (address: string | null | undefined, role: string) => (address ? rename(address, role) : address);
  const backgroundImage = (await named(page.backgroundImage, "page-background")) ?? null;
  const blocks: RegistrationPageConfig["blocks"] = [];
  // Files are renamed one after another, as the callback in packTemplate numbers them by how many
  // it has already stored. Running them in parallel could give two files the same number.
  for (const block of page.blocks) {
    const role = `${block.type}-${block.id}`;
    if (block.type === "image" || block.type === "logo" || block.type === "graphic")
      blocks.push({
        ...block,
        data: { ...block.data, src: (await named(block.data.src, role)) ?? "" },
      } as typeof block);
    else if (block.type === "video")
      blocks.push({ ...block, data: { ...block.data, videoUrl: (await named(block.data.videoUrl, role)) ?? "" } });
    else if (block.type === "speakers") {
      const speakers = [];
      // The index keeps the roles of speakers in one block apart, as they share the block's id.
      for (const [index, speaker] of (block.data.speakers ?? []).entries()) {
        const avatar = (await named(speaker.avatar, `speaker-${block.id}-${String(index)}`)) ?? "";
        speakers.push({ ...speaker, avatar });
      }
      blocks.push({ ...block, data: { ...block.data, speakers } });
    } else blocks.push(block);
  }
  return { ...page, backgroundImage, blocks };
}

/** The page without files that were chosen once and no longer show. */
function shownPart(page: RegistrationPageConfig): RegistrationPageConfig {
  const blocks = page.blocks.map((block) =>
    block.type === "video" && block.data.sourceType !== "upload"
      ? { ...block, data: { ...block.data, videoUrl: "", fileName: "" } }
      : block,
  );
  // An image left over from an earlier choice of background would otherwise be loaded and packed
  // although the page shows a colour.
  return { ...page, backgroundImage: page.backgroundType === "image" ? page.backgroundImage : null, blocks };
}

/** A page with its files, for other webinars. A file that can't be read stays out. */
export async function packTemplate(page: RegistrationPageConfig, load: (address: string) => Promise<Blob>) {
  const entries: Zippable = {};
  const media: object[] = [];
  // The callback fills `entries` and `media` as a side effect, so both are complete only once this
  // await is over.
  const config = await withMedia(shownPart(page), async (address, role) => {
    try {
      const file = await load(address);
      const number = String(media.length + 1).padStart(2, "0");
      // The second stored file, a PNG with the role "speaker-b3-0", becomes
      // "media/02-speaker-b3-0.png". The number keeps paths distinct even if two roles shorten to
      // the same slug.
      const path = `${folder}${number}-${slugOf(role) || "media"}.${extensions[file.type] ?? "bin"}`;
      entries[path] = [new Uint8Array(await file.arrayBuffer()), { level: 0 }]; // pictures are packed already
      media.push({ path, role, name: path.slice(folder.length), type: file.type, size: file.size });
      return path;
    } catch {
      // The page keeps the old address. Nothing has been stored by then, so the next file takes
      // the same number and the sequence has no gap.
      return address;
    }
  });
  const template = { type: marker, version: 1, exportedAt: new Date(clock.now()).toISOString(), config, media };
  entries["template.json"] = strToU8(JSON.stringify(template, null, 2));
  const packed = await new Promise<Uint8Array<ArrayBuffer>>((done, failed) => {
    zip(entries, (error, bytes) => (error ? failed(error) : done(bytes as Uint8Array<ArrayBuffer>)));
  });
  return new Blob([packed], { type: "application/zip" });
}

export const templateName = (webinar: string) => `${slugOf(webinar) || "registration-page"}-registration-template.zip`;

/** Thrown for a fault that the host can set right. */
export class UnfitTemplate extends Error {}

/** The page of a template. `hold` gives each of its files an address. */
export async function unpackTemplate(archive: Blob, hold: (file: File) => string) {
  const entries = await entriesOf(new Uint8Array(await archive.arrayBuffer()));
  // An archive without template.json at its root may still hold the page under another name or in
  // a folder, so the first path that ends in .json is tried.
  const document = entries["template.json"] ?? Object.entries(entries).find(([path]) => /\.json$/i.test(path))?.[1];
  const template =
    document && readDocument(v.object({ type: v.literal(marker), config: v.unknown() }), strFromU8(document));
  const page = template && readDocument(registrationPageConfig, template.config);
  if (!page) throw new UnfitTemplate("Invalid registration page template file.");
  // `hold` runs only after the page has been accepted, so a refused template leaves no held files
  // behind. Addresses outside the media folder, such as those packTemplate couldn't load, pass
  // through unchanged.
  return withMedia(page, (address) => {
    const bytes = address.startsWith(folder) ? entries[address] : undefined;
    const name = address.slice(folder.length);
    return Promise.resolve(
      bytes ? hold(new File([bytes as Uint8Array<ArrayBuffer>], name, { type: typeOf(address) })) : address,
    );
  });
}

/** An archive's files. Its directory tells beforehand how large they are. */
function entriesOf(bytes: Uint8Array) {
  let size = 0;
  return new Promise<Unzipped>((done, failed) => {
    // The sum also grows for files that are left out, so it stays above the limit once it has
    // passed it. With 60 MB and then 50 MB the second file is skipped at 110 MB, and the callback
    // below refuses the whole archive instead of returning a part of it.
    const filter = ({ originalSize }: { originalSize: number }) => (size += originalSize) <= mostBytes;
    unzip(bytes, { filter }, (error, entries) => {
      if (error)
        failed(
          new UnfitTemplate(
            "Unable to import this registration page template. Please check the ZIP file and try again.",
          ),
        );
      else if (size > mostBytes)
        failed(new UnfitTemplate("This template is too large: its files have more than 100 MB"));
      else done(entries);
    });
  });
}
