import type { DesktopBridge } from "../../protocol/bridge.ts";

/** The desktop app around the page; nothing in a browser. */
export const desktopBridge = (): DesktopBridge | undefined => window.vimo;

/** The app's own words for a failed call, for the user; `otherwise` when there are none. */
export function reasonOfShell(error: unknown, otherwise: string) {
  const [, words] = /Error: ([^]+)/.exec(error instanceof Error ? error.message : "") ?? [];
  return words ?? otherwise;
}
