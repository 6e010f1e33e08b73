/*
 * Fits `FilmHighlights` to cricket: the fields name the list's file, its schema and its panel, and
 * the methods turn a choice into what the room is told. Both ways to play build a `CricketChoice`
 * and pass it to `choose`; `send` takes it to the room.
 */
import { inject, Service } from "@angular/core";
import { type Clip, clipFile, scoreCardFile } from "../../protocol/match-clips.ts";
import type { CricketChoice } from "../../protocol/room/watch-party.ts";
import { type HighlightScoreCard, highlightScoreCard } from "../../protocol/scorecard.ts";
import { folderOf } from "../watchparty/highlights/files-beside.ts";
import { FilmHighlights } from "../watchparty/highlights/film-highlights.ts";
import type { ClipPlayer } from "./clip-player.ts";
import { CricketEventService } from "./cricket-event-service.ts";

/** A recorded match, by its score card. */
@Service()
export class CricketHighlights extends FilmHighlights<HighlightScoreCard, CricketChoice> implements ClipPlayer {
  protected readonly film = inject(CricketEventService);
  protected readonly panelName = "scorecard";
  protected readonly listFile = scoreCardFile();
  protected readonly listSchema = highlightScoreCard;
  protected readonly noList = "No scorecard data available for now. Please try again later.";

  playWatchpartyFullHighlight() {
    // Without a clip the choice has an empty kind and the link of the film itself.
    return this.choose(this.film.choiceOf(null, this.room.ME_watchPartyLink));
  }

  playClip(clip: Clip) {
    // Clips are looked for in the film's own folder, so another film brings other clips under the
    // same file names.
    return this.choose(this.film.choiceOf(clip, folderOf(this.room.ME_watchPartyLink) + clipFile(clip)));
  }

  /**
   * Read from the state that `show` fills.
   */
  protected get playingClip() {
    return this.film._cricketEventData.watchPartyCricketIndexLink;
  }

  protected noClip() {
    return "These highlights are not ready yet. Please try again later.";
  }

  protected send(choice: CricketChoice) {
    return this.room.cricketIndexWatchPartyLink(choice);
  }
}
