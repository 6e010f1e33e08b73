import { DestroyRef, inject } from "@angular/core";
import { positionAt } from "../../../protocol/playback.ts";
import { clock } from "../../core/dates/clock.ts";
import { LiveState } from "../../studio/golive/live-state.ts";
import { RoomClient } from "../room-client.ts";

const minute = 60_000;
const longestAlone = 3 * 60;
/** Minutes without use after which a page leaves in any case: two forgotten ones would keep each other in. */
const longestUntouched = 12 * 60;
/** Seconds after which a film counts as over, as it goes on playing for everybody. */
const longestFilm = 12 * 60 * 60;

/**
 * Leaves an event that was forgotten: the computer of a conference room would stay in with camera and microphone when
 * everybody has gone. Only after the event's time, and then the event ends, too.
 */
export function leaveWhenForgotten() {
  const room = inject(RoomClient);
  const live = inject(LiveState);
  /** Minutes, without those in which the computer slept. */
  let [alone, untouched] = [0, 0];
  const use = () => void (alone = untouched = 0);
  const isWatching = () => room.partyPlayback.isPlaying && positionAt(room.partyPlayback, clock.now()) < longestFilm;
  const isUsed = () =>
    room.status !== "connected" ||
    room.totalRecordCount > 0 ||
    live.streamState !== "idle" ||
    room.Game_isMeStreaming || // who plays touches the game, not this page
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
    room.closeMessage = `You left the event automatically: ${why}`;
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
