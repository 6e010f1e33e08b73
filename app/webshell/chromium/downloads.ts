import { basename } from "node:path";
import type { SystemNotification } from "../../../protocol/bridge.ts";
import type { DevTools } from "./devtools.ts";

interface Begun {
  guid: string;
  /** The page that saves the file. */
  frameId: string;
  suggestedFilename: string;
}

interface Progress {
  guid: string;
  state: "inProgress" | "completed" | "canceled";
  filePath?: string;
}

/** Tells the user of downloads, as an app's window has no place where Chromium would show them. */
export async function followDownloads(devtools: DevTools, tell: (frameId: string, news: SystemNotification) => void) {
  const running = new Map<string, Begun>();
  devtools.on<Begun>("Browser.downloadWillBegin", (download) => running.set(download.guid, download));
  devtools.on<Progress>("Browser.downloadProgress", ({ guid, state, filePath }) => {
    const download = running.get(guid);
    if (!download || state === "inProgress") return;
    running.delete(guid);
    const title = state === "completed" ? "Saved in your downloads" : "The file could not be saved";
    tell(download.frameId, { title, body: filePath ? basename(filePath) : download.suggestedFilename });
  });
  await devtools.send("Browser.setDownloadBehavior", { behavior: "default", eventsEnabled: true });
}
