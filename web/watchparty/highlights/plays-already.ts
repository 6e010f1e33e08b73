import type { PartyPlayer } from "../player/party-player.ts";

/** Whether what a host chooses is what plays: then everybody's film goes on, and the host sees all of it again. */
export function playsAlready(player: PartyPlayer | null, wanted: string, playing: string) {
  if (wanted !== playing || player?.hasEnded) return false;
  player?.resetView();
  return true;
}
