/*
 * Fits recorded karaoke nights into the shared highlight logic of FilmHighlights. Both play
 * methods build a KaraokeChoice with choiceOf from the recording's link in the room and hand it to
 * the inherited choose. The remaining members tell the base class which list to read, which clip
 * plays, what to say without a clip and how a choice reaches the room.
 */
import { inject, Service } from "@angular/core";
import { type KaraokeNight, nightDocument, nightFiles } from "../../../protocol/karaoke-night.ts";
import type { KaraokeChoice } from "../../../protocol/room/watch-party.ts";
import { FilmHighlights } from "./film-highlights.ts";
import { choiceOf, type NightPart } from "./karaoke-choices.ts";
import { KaraokeEventService } from "./karaoke-event-service.ts";

/** A recorded karaoke night, by its parts and singers. */
@Service()
export class KaraokeHighlights extends FilmHighlights<KaraokeNight, KaraokeChoice> {
  protected readonly film = inject(KaraokeEventService);
  protected readonly panelName = "highlights";
  protected readonly listFile = nightFiles.scoreCard;
  protected readonly listSchema = nightDocument;
  protected readonly noList = "No karaoke data available for now. Please try again later.";

  playWatchpartyFullHighlight() {
    return this.choose(choiceOf(this.room.ME_watchPartyLink, ""));
  }

  /**
   * With "player" the file comes from the singer's name, otherwise from nightFiles, though a given
   * singer still travels in the choice.
   */
  playKaraokeSingleData(singer: string, part: NightPart | "player") {
    return this.choose(choiceOf(this.room.ME_watchPartyLink, part, singer));
  }

  /**
   * Empty while the whole event plays, since KaraokeEventData starts with an empty link.
   */
  protected get playingClip() {
    return this.film._karaokeEventData.watchPartyKaraokeIndexLink;
  }

  protected noClip({ watchPartyLink }: KaraokeChoice) {
    return `There is no recording of this part (${watchPartyLink}). Please try again later.`;
  }

  protected send(choice: KaraokeChoice) {
    return this.room.karaokeIndexWatchPartyLink(choice);
  }
}
