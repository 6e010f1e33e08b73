import { desktopBridge } from "../../core/bridge.ts";
import { isWholeScreen } from "../client/screen-capture.ts";
import type { RoomClient } from "../room-client.ts";

const noticeHeight = 56;

/** What this computer shares with others, and how to end each. */
const sharedBy = (room: RoomClient) => [
  { track: room.ME_secondVideoTrack, end: () => room.disableShare() },
  {
    track: room.ME_me?.isProducingPresentation ? room.ME_presentationVideoTrack : null,
    end: () => room.endPresentation(),
  },
  { track: room.shownFilm?.getVideoTracks()[0], end: () => room.endFilm() },
];

/** Whether a whole screen is shared, in whatever way. */
export const isWholeScreenShared = (room: RoomClient) => sharedBy(room).some(({ track }) => isWholeScreen(track));

export async function stopSharingWholeScreen(room: RoomClient) {
  for (const { track, end } of sharedBy(room)) if (isWholeScreen(track)) await end();
}

/** Whether the desktop app's browser shows its notice of sharing over this window, at the lower edge of the screen. */
export function isNoticeBelow(room: RoomClient) {
  if (!desktopBridge() || screenY + outerHeight <= screen.availHeight - noticeHeight) return false;
  const surfaces = sharedBy(room).map(({ track }) => track?.getSettings().displaySurface);
  return surfaces.includes("monitor") || surfaces.includes("window");
}
