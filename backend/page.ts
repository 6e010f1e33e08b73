import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { serveStatic } from "@hono/node-server/serve-static";
import type { Hono } from "hono";
import { permissionsFor, policyFor } from "../protocol/page-policy.ts";
import type { PageSettings } from "../protocol/page-settings.ts";

/** Serves the built page. Every address that is no file is one of the page's own routes. */
export function servePage(app: Hono, folder: string, settings: PageSettings) {
  app.use("*", async (context, next) => {
    await next();
    context.header("X-Content-Type-Options", "nosniff");
    context.header("Referrer-Policy", "same-origin");
    context.header("Permissions-Policy", permissionsFor(context.req.path));
    if (!context.res.headers.has("Content-Security-Policy"))
      context.header("Content-Security-Policy", policyFor(context.req.path, settings));
  });
  app.use(
    "*",
    serveStatic({ root: folder, onFound: (path, context) => context.header("Cache-Control", cachingOf(path)) }),
  );
  app.get("*", async (context) => {
    const entry = join(folder, "index.html");
    if (!existsSync(entry)) {
      context.header("Refresh", "2"); // in seconds
      return context.text(
        "The page is not built yet. It opens here as soon as npm run serve or npm run dev has built it",
        503,
      );
    }
    context.header("Cache-Control", "no-cache");
    if (!forSearch.includes(context.req.path)) context.header("X-Robots-Tag", "noindex");
    return context.html(await readFile(entry, "utf8"));
  });
}

/** The pages that search engines may show: all others are for those who have their link. */
const forSearch = ["/", "/login", "/signup", "/joinevent", "/faq", "/privacypolicy"];

/** The build puts a hash of the content into the names of its scripts and styles. */
const cachingOf = (path: string) => (/-[A-Z0-9]{8}\.\w+$/.test(path) ? "max-age=31536000, immutable" : "no-cache");
