import { execFileSync } from "node:child_process";
import type { Page } from "@playwright/test";
import { createMeeting } from "./meeting.ts";
import { emailOf } from "./visitors.ts";

/** A studio event that Hanna Berg directs. */
export const studioEvent = (host: Page, ...actors: string[]) =>
  createMeeting(host, {
    eventName: "The Friday show",
    isScheduleMode: false,
    isStudioMode: true,
    broadcasterEmailId: emailOf("Hanna Berg"),
    actorEmaillist: actors.map((name) => `${emailOf(name)},`).join(""),
  });

export const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();
/** Opens a section of the studio's panel. */
export const open = (page: Page, section: string) => page.locator("fold-section summary", { hasText: section }).click();

/** Makes a picture of one colour, or a video with a tone. */
export function writeColour(path: string, colour: string) {
  const picture = ["-f", "lavfi", "-i", `color=c=${colour}:s=640x320:r=15`];
  const sound = ["-f", "lavfi", "-i", "sine=frequency=440", "-t", "30", "-pix_fmt", "yuv420p"];
  execFileSync("ffmpeg", ["-v", "error", ...picture, ...(path.endsWith("png") ? ["-frames:v", "1"] : sound), path]);
  return path;
}
