import { readFile, stat } from "node:fs/promises";
import { join } from "node:path";
import { serveStatic } from "@hono/node-server/serve-static";
import type { Context, Hono, MiddlewareHandler } from "hono";
import { getMimeType } from "hono/utils/mime";
import { fromElsewhere, permissionsFor, policyFor } from "../protocol/page-policy.ts";
import type { PageSettings } from "../protocol/page-settings.ts";
import { versionOf } from "./files/send-file.ts";
import { pack, unpacked } from "./packing.ts";

/** Files that make up the page and are kept packed. Players ask for parts of films and sounds, from the disk. */
const isPart = /^(\/[\w-][\w.-]*)+\.(js|css|html|svg|json|wasm|tflite|ttf|woff2|png|jpg)$/;

interface PackedFile {
  version: string;
  bytes: Promise<Uint8Array<ArrayBuffer>>;
}

/**
 * The files of the built page. Each is read and packed once until a new build changes it, and then answered from
 * memory, as a hall that opens its event asks for ten thousand at once.
 */
export class PageFiles {
  readonly #packed = new Map<string, PackedFile>();
  readonly #folder: string;
  readonly #settings: PageSettings;

  constructor(folder: string, settings: PageSettings) {
    this.#folder = folder;
    this.#settings = settings;
  }

  /** Serves scripts, styles and the like, before anything that has to wait for its turn. */
  readonly serveParts: MiddlewareHandler = async (context, next) => {
    const { path, method } = context.req;
    const isAsked = isPart.test(path) && ["GET", "HEAD"].includes(method);
    return (isAsked && (await this.#answer(context, path))) || next();
  };

  /** Serves the page itself for every other address, as it is one of its routes. */
  serveRest(app: Hono) {
    app.use("*", async (context, next) => {
      await next();
      this.#protect(context, context.res.headers.get("Content-Security-Policy") ?? undefined);
    });
    app.use(
      "*",
      serveStatic({ root: this.#folder, onFound: (_, context) => context.header("Cache-Control", "no-cache") }),
    );
    app.get("*", async (context) => {
      const { path } = context.req;
      // A page that was open during an update asks for scripts that are gone.
      if (isPart.test(path) && !context.req.header("accept")?.includes("text/html")) return context.notFound();
      if (!forSearch.includes(path)) context.header("X-Robots-Tag", "noindex");
      const isOwnWay = ["none", "same-origin", undefined].includes(context.req.header("sec-fetch-site"));
      context.header("Server-Timing", isOwnWay ? "here" : fromElsewhere); // always, as browsers keep the last one
      const entry = await this.#answer(context, "/index.html");
      if (entry) return entry;
      context.header("Refresh", "2"); // seconds
      return context.text(
        "The page is not built yet. It opens here as soon as npm run serve or npm run dev has built it",
        503,
      );
    });
  }

  async #answer(context: Context, path: string) {
    const file = await this.#find(join(this.#folder, path));
    if (!file) return null;
    this.#protect(context);
    context.header("Cache-Control", neverChanges.test(path) ? "max-age=31536000, immutable" : "no-cache");
    context.header("ETag", file.version);
    context.header("Vary", "Accept-Encoding");
    if (context.req.header("if-none-match") === file.version) return context.body(null, 304);
    context.header("Content-Type", getMimeType(path) ?? "application/octet-stream");
    // All answers share the file's bytes: with a copy for each, people who ask and don't read could fill the memory.
    const bytes = await file.bytes;
    if (!context.req.header("accept-encoding")?.includes("gzip")) return context.body(unpacked(bytes));
    context.header("Content-Encoding", "gzip");
    return context.body(bytes);
  }

  async #find(path: string) {
    const found = await stat(path).catch(() => null);
    if (!found) return null;
    const version = versionOf(found);
    const known = this.#packed.get(path);
    if (known?.version === version) return known;
    const file = { version, bytes: readFile(path).then(pack) };
    this.#packed.set(path, file);
    file.bytes.catch(() => this.#packed.delete(path)); // the next one who asks may have more luck
    return file;
  }

  /** Sets the headers before there is an answer, as setting them later would copy it. */
  #protect(context: Context, policy?: string) {
    const { path } = context.req;
    context.header("X-Content-Type-Options", "nosniff");
    context.header("Referrer-Policy", "same-origin");
    // A site that has opened ours could lead its window elsewhere later, out of an event or to a false sign-in page.
    context.header("Cross-Origin-Opener-Policy", "same-origin");
    context.header("Permissions-Policy", permissionsFor(path));
    context.header("Content-Security-Policy", policy ?? policyFor(path, this.#settings));
  }
}

/** The pages that search engines may show. All others are for people who have their link. */
const forSearch = ["/", "/login", "/signup", "/joinevent", "/faq", "/privacypolicy"];

/** The build puts a hash of the content into the names of its scripts, styles and fonts. */
const neverChanges = /^\/(media\/)?[\w-]+-[\w-]{8}\.\w+$/;
