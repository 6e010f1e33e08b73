import { Service } from "@angular/core";
import type { KaraokeNight } from "../../../protocol/karaoke-night.ts";

/** What hosts have chosen of a recorded karaoke night, the same for everybody. */
export class KaraokeEventData {
  /** The link of the clip; empty for the whole event. */
  watchPartyKaraokeIndexLink = "";
  /** Empty, "all", "TriviaPart1", "TriviaPart2", "TriviaAll" or "player". */
  watchpartyLinkStatus = "";
  /** The one singer who is to be heard. */
  currentTeamPlayingplayerNameStatus = "";
  karaokeIndexCurrentValue = "Full Event";
  karaokeIndexMobileCurrentValue = "Full Event";
}

@Service()
export class KaraokeEventService {
  _karaokeEventData = new KaraokeEventData();
  /** Who sang, and what else there was; null until the recording has told. */
  scoreCardDetails: KaraokeNight | null = null;

  clearKaraokeEventDetails() {
    this._karaokeEventData = new KaraokeEventData();
    this.scoreCardDetails = null;
  }
}
