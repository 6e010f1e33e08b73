import { desktopBridge } from "../bridge.ts";

/** In the desktop app, each running event has a window of its own beside the dashboard's. */
export const isRoomWindow = () => desktopBridge()?.windowRole === "room";

/** What an event window may show. */
export const ROOM_WINDOW_PATHS = /^\/(room|viewWatchParty|home|thanks)(?=[/?]|$)/;
/** Where visitors enter an event or register for one. */
export const PUBLIC_ENTRY_PATHS =
  /^\/(home|joinevent|join-paid-event|payment-success|paid-webinar\/register)(?=[/?]|$)/;
