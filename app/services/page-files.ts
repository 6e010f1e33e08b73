import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { serveStatic } from "@hono/node-server/serve-static";
import { Hono } from "hono";
import { permissionsFor, policyFor } from "../../protocol/page-policy.ts";
import { pageSettingsOf } from "../../protocol/page-settings.ts";

/** The built page, with its entry document for every address that is no file. `platform` is what it may talk to. */
export function pageFiles(folder: string, platform: string) {
  const app = new Hono();
  app.use(async (context, next) => {
    await next();
    context.header("Permissions-Policy", permissionsFor(context.req.path));
    context.header("Content-Security-Policy", policyFor(context.req.path, pageSettingsOf(process.env), platform));
  });
  app.use(serveStatic({ root: folder, onFound: (path, context) => context.header("Cache-Control", cachingOf(path)) }));
  app.get("*", async (context) => {
    const entry = await readFile(join(folder, "index.html"), "utf8").catch(() => notBuilt);
    context.header("Cache-Control", "no-cache");
    return context.html(entry);
  });
  return app;
}

/** Names that carry a hash of the content never change their content. */
const cachingOf = (path: string) => (/-[A-Z0-9]{8}\.\w+$/.test(path) ? "max-age=31536000, immutable" : "no-cache");

const notBuilt = "<!doctype html><title>Vimo</title><p>The page is not built yet. Start Vimo with: npm start</p>";
