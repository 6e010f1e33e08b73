import { inject, Service } from "@angular/core";
import { type Clip, clipFile, scoreCardFile } from "../../protocol/match-clips.ts";
import type { CricketChoice } from "../../protocol/room/watch-party.ts";
import { highlightScoreCard } from "../../protocol/scorecard.ts";
import { SidePanel } from "../room/client/side-panel.ts";
import { RoomClient } from "../room/room-client.ts";
import { escapedBeside, folderOf } from "../watchparty/highlights/files-beside.ts";
import { HighlightNotices } from "../watchparty/highlights/highlight-notices.ts";
import { KaraokeIndexRemote } from "../watchparty/highlights/karaoke-index-remote.ts";
import { playsAlready } from "../watchparty/highlights/plays-already.ts";
import type { PartyPlayer } from "../watchparty/player/party-player.ts";
import type { ClipPlayer } from "./clip-player.ts";
import { CricketEventService } from "./cricket-event-service.ts";

/** A recorded match: hosts choose what everybody sees of it. */
@Service()
export class CricketHighlights implements ClipPlayer {
  readonly #room = inject(RoomClient);
  readonly #panel = inject(SidePanel);
  readonly #cricket = inject(CricketEventService);
  readonly #remote = inject(KaraokeIndexRemote);
  readonly #notices = inject(HighlightNotices);
  #address = "";
  /** The last choice. */
  #wanted: CricketChoice | null = null;
  /** The player of this page. */
  player: PartyPlayer | null = null;

  async load() {
    const address = folderOf(this.#room.ME_watchPartyLink) + scoreCardFile();
    if (address !== this.#address) this.#cricket.scoreCardDetails = null; // of another match
    this.#address = address;
    try {
      const card = await this.#remote.getKaraokeIndexDetails(address, highlightScoreCard);
      if (address === this.#address) this.#cricket.scoreCardDetails = card;
    } catch (error) {
      this.#room.handleError(error);
    }
  }

  get isScoreCardOpen() {
    return this.#panel.shown === "scorecard";
  }

  async watchpartyFullHighlightChanged() {
    if (this.isScoreCardOpen) {
      this.#panel.close("scorecard");
      return;
    }
    if (!this.#cricket.scoreCardDetails) await this.load();
    if (this.#cricket.scoreCardDetails) this.#panel.show("scorecard");
    else this.#notices.tellNoScoreCard("No scorecard data available for now. Please try again later.");
  }

  get mayChoose() {
    return this.#room.isHostOrCoHost;
  }

  /** The link of what plays. */
  get link() {
    return this.#fetched(this.#playing);
  }

  playWatchpartyFullHighlight() {
    return this.#choose(this.#cricket.choiceOf(null, this.#room.ME_watchPartyLink));
  }

  playClip(clip: Clip) {
    return this.#choose(this.#cricket.choiceOf(clip, folderOf(this.#room.ME_watchPartyLink) + clipFile(clip)));
  }

  /** Plays what somebody has chosen. If there is no such clip, they are told so, and everybody's film goes on. */
  async #choose(choice: CricketChoice) {
    if (!this.mayChoose) return;
    this.#wanted = choice;
    if (playsAlready(this.player, choice.watchPartyLink, this.#playing)) return;
    const isThere = await this.#remote.isThere(this.#fetched(choice.watchPartyLink));
    if (this.#wanted !== choice) return;
    if (isThere) await this.#room.cricketIndexWatchPartyLink(choice);
    else this.#notices.tellNoHighlight("These highlights are not ready yet. Please try again later.");
  }

  get #playing() {
    return this.#cricket._cricketEventData.watchPartyCricketIndexLink || this.#room.ME_watchPartyLink;
  }

  #fetched = (link: string) => escapedBeside(this.#room.ME_watchPartyLink, link);
}
