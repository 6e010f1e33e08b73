import { Service } from "@angular/core";

/** What hosts have chosen of a recorded karaoke night, the same for everybody. */
export class KaraokeEventData {
  /** Of the clip; empty for the whole event. */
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

  clearKaraokeEventDetails() {
    this._karaokeEventData = new KaraokeEventData();
  }
}
