import { desktopBridge } from "../../core/bridge.ts";
import { isWholeScreen } from "../client/screen-capture.ts";
import type { RoomClient } from "../room-client.ts";

const noticeHeight = 56;

/** What others may see of this computer, and how each ends. */
const sharedBy = (room: RoomClient) => [
  { track: room.ME_secondVideoTrack, end: () => room.disableShare() },
  {
    track: room.ME_me?.isProducingPresentation ? room.ME_presentationVideoTrack : null,
    end: () => room.endPresentation(),
  },
  { track: room.shownFilm?.getVideoTracks()[0], end: () => room.endFilm() },
];

/** As a screen, from the stage, or in a film's place. */
export const isWholeScreenShared = (room: RoomClient) => sharedBy(room).some(({ track }) => isWholeScreen(track));

export async function stopSharingWholeScreen(room: RoomClient) {
  for (const { track, end } of sharedBy(room)) if (isWholeScreen(track)) await end();
}

/** The desktop app's browser tells of the sharing in a notice at the lower edge of the screen, above all windows. */
export function isNoticeBelow(room: RoomClient) {
  if (!desktopBridge() || screenY + outerHeight <= screen.availHeight - noticeHeight) return false;
  const surfaces = sharedBy(room).map(({ track }) => track?.getSettings().displaySurface);
  return surfaces.includes("monitor") || surfaces.includes("window");
}
