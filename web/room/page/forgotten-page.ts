import { DestroyRef, inject } from "@angular/core";
import { positionAt } from "../../../protocol/playback.ts";
import { clock } from "../../core/dates/clock.ts";
import { LiveState } from "../../studio/golive/live-state.ts";
import { RoomClient } from "../room-client.ts";

const minute = 60_000;
const longestAlone = 3 * 60;
/** Two forgotten pages, as of two conference rooms, would keep each other there for ever. */
const longestUntouched = 12 * 60;
/** In seconds. For everybody a film plays on when it is over. */
const longestFilm = 12 * 60 * 60;

/**
 * The computer of a conference room stays in when everybody has gone, with camera and microphone. Once the event's time
 * is over it leaves by itself: without anybody the event ends, too.
 */
export function leaveWhenForgotten() {
  const room = inject(RoomClient);
  const live = inject(LiveState);
  /** In minutes, without those that the computer slept. */
  let [alone, untouched] = [0, 0];
  const use = () => void (alone = untouched = 0);
  const isWatching = () => room.partyPlayback.isPlaying && positionAt(room.partyPlayback, clock.now()) < longestFilm;
  const isUsed = () =>
    room.status !== "connected" ||
    room.totalRecordCount > 0 ||
    live.streamState !== "idle" ||
    room.ME_shareState ||
    room.hasPresentation ||
    isWatching();
  const look = () => {
    untouched++;
    alone = room.PS_peers.length ? 0 : alone + 1;
    if (isUsed()) use();
    const isOver = (room.ME_event?.endTime ?? 0) < clock.now();
    const isAlone = alone >= longestAlone;
    if (!isOver || (!isAlone && untouched < longestUntouched)) return;
    const why = isAlone ? "nobody else was here for three hours" : "nobody has touched this page for twelve hours";
    room.closeMessage = `You left by yourself: ${why}`;
    room.close();
  };
  const watching = setInterval(look, minute);
  const touches = ["pointerdown", "keydown"];
  for (const touch of touches) addEventListener(touch, use, true);
  inject(DestroyRef).onDestroy(() => {
    clearInterval(watching);
    for (const touch of touches) removeEventListener(touch, use, true);
  });
}
