import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { serveStatic } from "@hono/node-server/serve-static";
import { Hono } from "hono";
import * as v from "valibot";
import { permissionsFor, policyFor } from "../../protocol/page-policy.ts";
import { type PageSettings, pageSettingsCalls, pageSettingsOf } from "../../protocol/page-settings.ts";

/** Milliseconds to wait for the platform before the window opens without its settings. */
const patience = 2000;

/** Serves the built page, with its entry document for all addresses but files. `platform` is what it may talk to. */
export function pageFiles(folder: string, platform: string) {
  const app = new Hono();
  const settings = settingsOf(platform);
  app.use(async (context, next) => {
    await next();
    context.header("Permissions-Policy", permissionsFor(context.req.path));
    context.header("Content-Security-Policy", policyFor(context.req.path, await settings(), platform));
  });
  app.use(serveStatic({ root: folder, onFound: (path, context) => context.header("Cache-Control", cachingOf(path)) }));
  app.get("*", async (context) => {
    const entry = await readFile(join(folder, "index.html"), "utf8").catch(() => notBuilt);
    context.header("Cache-Control", "no-cache");
    return context.html(entry);
  });
  return app;
}

/** Asks for the platform's settings, such as its services for GIFs and games. Only the first page waits for them. */
function settingsOf(platform: string) {
  const { path, reply } = pageSettingsCalls.getPageSettings;
  const ask = async () => {
    try {
      const answer = await fetch(platform + path, { signal: AbortSignal.timeout(patience) });
      const settings = v.parse(reply, await answer.json());
      policyFor("/", settings); // throws if an address isn't valid
      return settings;
    } catch {
      return null;
    }
  };
  let known: PageSettings | null = null;
  let asking: Promise<void> | undefined;
  const learn = () =>
    (asking ??= ask().then((settings) => {
      known = settings;
      asking = undefined;
    }));
  const first = learn();
  return async () => {
    await first;
    if (!known) void learn();
    return known ?? pageSettingsOf({});
  };
}

/** Files with a hash of their content in the name never change. */
const cachingOf = (path: string) => (/-[A-Z0-9]{8}\.\w+$/.test(path) ? "max-age=31536000, immutable" : "no-cache");

const notBuilt = "<!doctype html><title>Vimo</title><p>The page is not built yet. Start Vimo with: npm start</p>";
