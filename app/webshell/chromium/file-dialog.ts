/*
 * Opens a file chooser from script run inside the window's page and resolves with the chosen path,
 * or null on cancel. The page's side yields only a File object, whose handle is then exchanged for
 * the path over DevTools.
 */
import type { ChromiumWindow } from "./chromium-window.ts";

interface Evaluated {
  result: { objectId?: string };
}

/** Chromium's own open-file dialog; only the shell learns the file's path. */
export async function pickFile(window: ChromiumWindow, extensions: string[]): Promise<string | null> {
  const { frameTree } = await window.command<{ frameTree: { frame: { id: string } } }>("Page.getFrameTree");
  // Globals here are separate from those of the page's own scripts.
  const world = await window.command<{ executionContextId: number }>("Page.createIsolatedWorld", {
    frameId: frameTree.frame.id,
  });
  // The gesture flag lets click() open the chooser without a real click.
  const { result } = await window.command<Evaluated>("Runtime.evaluate", {
    contextId: world.executionContextId,
    userGesture: true,
    awaitPromise: true,
    expression: `new Promise((done) => {
      const input = document.createElement("input");
      input.type = "file";
      input.accept = ${JSON.stringify(extensions.map((extension) => `.${extension}`).join())};
      input.onchange = () => done(input.files[0]);
      input.oncancel = () => done(null);
      input.click();
    })`,
  });
  // Cancelling yields a plain null, which has no object handle.
  if (!result.objectId) return null;
  const { path } = await window.command<{ path: string }>("DOM.getFileInfo", { objectId: result.objectId });
  return path;
}
