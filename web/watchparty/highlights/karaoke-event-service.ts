import { Service } from "@angular/core";
import type { KaraokeNight } from "../../../protocol/karaoke-night.ts";

/** What hosts have chosen of a recorded karaoke night, for everybody. */
export class KaraokeEventData {
  /** The link of the clip; empty for the whole event. */
  watchPartyKaraokeIndexLink = "";
  /** Empty, "all", "TriviaPart1", "TriviaPart2", "TriviaAll" or "player". */
  watchpartyLinkStatus = "";
  /** The singer, if only one is played. */
  currentTeamPlayingplayerNameStatus = "";
  karaokeIndexCurrentValue = "Full Event";
  karaokeIndexMobileCurrentValue = "Full Event";
}

@Service()
export class KaraokeEventService {
  _karaokeEventData = new KaraokeEventData();
  /** Who sang, and what else there was; null until that has loaded. */
  scoreCardDetails: KaraokeNight | null = null;

  clearKaraokeEventDetails() {
    this._karaokeEventData = new KaraokeEventData();
    this.scoreCardDetails = null;
  }
}
