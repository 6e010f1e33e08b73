import type { DesktopBridge } from "../../protocol/bridge.ts";

/** The desktop app around the page; nothing in a browser. */
export const desktopBridge = (): DesktopBridge | undefined => window.vimo;

/** What the app itself said about a failed call, or `otherwise`. */
export function reasonOfApp(error: unknown, otherwise: string) {
  const [, words] = /Error: ([^]+)/.exec(error instanceof Error ? error.message : "") ?? [];
  return words ?? otherwise;
}
