import { accessSync } from "node:fs";
import { delimiter, join } from "node:path";

/** The system's Chromium: found on PATH, or in the setting CHROME_BIN. */
export function chromiumPath() {
  const setting = process.env["CHROME_BIN"];
  if (setting) return setting;
  for (const folder of (process.env["PATH"] ?? "").split(delimiter))
    for (const program of ["chromium", "chromium-browser", "google-chrome"])
      try {
        accessSync(join(folder, program));
        return join(folder, program);
      } catch {
        // not in this folder
      }
  throw new Error("Chromium is not on PATH: install it, or set CHROME_BIN");
}

/**
 * Fake devices: the camera's picture moves, the microphone beeps. The second camera sees depth, which calls don't send.
 * Ten pictures a second, as all pages of a scenario encode theirs on one machine.
 */
export const chromiumFlags = [
  "--disable-quic",
  "--no-first-run",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-sync",
  "--use-fake-device-for-media-stream=device-count=3,fps=10",
  "--use-fake-ui-for-media-stream",
  "--allow-loopback-in-peer-connection",
  "--autoplay-policy=no-user-gesture-required",
];
