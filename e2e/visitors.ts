import { join } from "node:path";
import { type Browser, type BrowserContextOptions, chromium, type Page } from "@playwright/test";
import { format } from "date-fns";
import { Backend } from "./backend.ts";
import { findChromium } from "../app/programs.ts";
import { clockAhead, setClock } from "../tools/clock.ts";
import { chromiumFlags, smoothCamera } from "./chromium.ts";
import { listenTo } from "./look.ts";
import { growOld } from "./older-browser.ts";

export const password = "correct horse battery";
export const emailOf = (fullName: string) => `${fullName.toLowerCase().replaceAll(" ", ".")}@example.com`;

/** A day as fields take it from people of this machine's zone: Indians begin with the day, others with the month. */
export const typedDay = (date: Date) => {
  const { timeZone } = new Intl.DateTimeFormat().resolvedOptions();
  return format(date, /Kolkata|Calcutta/.test(timeZone) ? "dd/MM/yyyy" : "MM/dd/yyyy");
};

/** Flag for a browser whose microphones hear the same sentence again and again. */
export const speaking = `--use-file-for-fake-audio-capture=${join(import.meta.dirname, "media/speech.wav")}`;

export const openBrowser = (...flags: string[]) =>
  chromium.launch({ executablePath: findChromium(), args: [...chromiumFlags, ...flags] });

/** Opens a browser for someone new, signed out. */
export async function newVisitor(browser: Browser, backend: Pick<Backend, "url">, options?: BrowserContextOptions) {
  const context = await browser.newContext({
    baseURL: backend.url,
    viewport: { width: 1440, height: 900 },
    permissions: ["camera", "microphone", "clipboard-read", "clipboard-write", "notifications"],
    ...options,
  });
  const first = clockAhead ? `(${String(setClock)})(${String(clockAhead)});` : "";
  await context.addInitScript({ content: first });
  if (browser.browserType() === chromium) await growOld(context, first); // the others are tried as they are
  listenTo(context);
  return context.newPage();
}

/** Makes an account and resolves with its token. */
export async function newAccount({ url }: Pick<Backend, "url">, fullName: string) {
  const body = JSON.stringify({ fullName, email: emailOf(fullName), password });
  return ((await (await fetch(`${url}/user/signup`, { method: "POST", body })).json()) as { token: string }).token;
}

/** Gives a visitor an account and brings them to the dashboard. */
export async function signUp(page: Page, backend: Pick<Backend, "url">, fullName: string) {
  const token = await newAccount(backend, fullName);
  await page.goto("/assets/vimo.svg"); // any address of the page's origin will do to store the session
  await page.evaluate((jwt) => localStorage.setItem("jwt", jwt), token);
  await page.goto("/dashboard", { waitUntil: "commit" }); // most go on to a room at once
}

interface World {
  backend: Backend;
  visitor: () => Promise<Page>;
  /** The page of somebody with an account. */
  host: Page;
}

/** Makes a back end and a browser for a benchmark, which end with what is measured in them. */
export async function inWorld<T>(measure: (world: World) => Promise<T>) {
  const backend = new Backend();
  await backend.start();
  const browser = await openBrowser(smoothCamera);
  const visitor = () => newVisitor(browser, backend);
  try {
    const host = await visitor();
    await signUp(host, backend, "Hanna Berg");
    return await measure({ backend, visitor, host });
  } finally {
    await browser.close();
    await backend.remove();
  }
}
