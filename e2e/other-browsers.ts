import { findProgram } from "../app/programs.ts";

/** Programs in which scenarios try the page besides Chromium. If they can't be had, tests go without them. */
export const firefoxProgram = findProgram("firefox-esr", "firefox");
export const soundServer = findProgram("pulseaudio");
export const webKitDriver = findProgram("WebKitWebDriver");

export const isFirefoxHere = !!firefoxProgram && !!soundServer;
export const isWebKitHere = !!webKitDriver;
