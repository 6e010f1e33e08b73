import type { RoomHandoff } from "../../../protocol/bridge.ts";
import { desktopBridge } from "../bridge.ts";
import { isRoomWindow } from "./window-role.ts";

/** The route that an event window was opened for, until its first navigation takes it. */
let pendingRoomStartUrl: string | null = null;

/** Takes over what the dashboard's window has handed to this event window, before the page starts. */
export function roomWindowStartup() {
  const handoff = isRoomWindow() ? desktopBridge()?.takeRoomHandoff() : null;
  if (!handoff) return;
  takeSession(handoff);
  pendingRoomStartUrl = handoff.url;
}

export function takeSession({ session }: RoomHandoff) {
  for (const [key, value] of Object.entries(session)) sessionStorage.setItem(key, value);
}

export function takeRoomStartUrl() {
  const url = pendingRoomStartUrl;
  pendingRoomStartUrl = null;
  return url;
}
