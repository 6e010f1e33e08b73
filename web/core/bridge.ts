import type { DesktopBridge } from "../../protocol/bridge.ts";

/** The desktop app around the page; nothing in a browser. */
export const desktopBridge = (): DesktopBridge | undefined => window.vimo;
