import { inject, Service } from "@angular/core";
import { nightDocument, nightFiles } from "../../../protocol/karaoke-night.ts";
import type { KaraokeChoice } from "../../../protocol/room/watch-party.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { RoomClient } from "../../room/room-client.ts";
import type { PartyPlayer } from "../player/party-player.ts";
import { escapedBeside, folderOf } from "./files-beside.ts";
import { HighlightNotices } from "./highlight-notices.ts";
import { choiceOf, type NightPart } from "./karaoke-choices.ts";
import { KaraokeEventService } from "./karaoke-event-service.ts";
import { KaraokeIndexRemote } from "./karaoke-index-remote.ts";
import { playsAlready } from "./plays-already.ts";

/** What hosts choose of a recorded karaoke night, and the list to choose from. */
@Service()
export class KaraokeHighlights {
  readonly #room = inject(RoomClient);
  readonly #panel = inject(SidePanel);
  readonly #notices = inject(HighlightNotices);
  readonly #karaoke = inject(KaraokeEventService);
  readonly #remote = inject(KaraokeIndexRemote);
  #address = "";
  /** The last choice. */
  #wanted: KaraokeChoice | null = null;
  /** The player of this page. */
  player: PartyPlayer | null = null;

  async load() {
    const address = folderOf(this.#room.ME_watchPartyLink) + nightFiles.scoreCard;
    if (address !== this.#address) this.#karaoke.scoreCardDetails = null; // of another night
    this.#address = address;
    try {
      const night = await this.#remote.getKaraokeIndexDetails(address, nightDocument);
      if (address === this.#address) this.#karaoke.scoreCardDetails = night;
    } catch (error) {
      this.#room.handleError(error);
    }
  }

  get isListOpen() {
    return this.#panel.shown === "highlights";
  }

  async watchpartyFullHighlightChanged() {
    if (this.isListOpen) {
      this.#panel.close("highlights");
      return;
    }
    if (!this.#karaoke.scoreCardDetails) await this.load();
    if (this.#karaoke.scoreCardDetails) this.#panel.show("highlights");
    else this.#notices.tellNoScoreCard("No karaoke data available for now. Please try again later.");
  }

  async playWatchpartyFullHighlight() {
    const choice = (this.#wanted = choiceOf(this.#room.ME_watchPartyLink, ""));
    if (playsAlready(this.player, choice.watchPartyLink, this.#playing)) return;
    await this.#room.karaokeIndexWatchPartyLink(choice);
  }

  /** Plays a clip. If there is no such clip, the host is told so, and everybody's film goes on. */
  async playKaraokeSingleData(singer: string, part: NightPart | "player") {
    const choice = choiceOf(this.#room.ME_watchPartyLink, part, singer);
    this.#wanted = choice;
    if (playsAlready(this.player, choice.watchPartyLink, this.#playing)) return;
    const isThere = await this.#remote.isThere(this.#fetched(choice.watchPartyLink));
    if (this.#wanted !== choice) return;
    if (isThere) await this.#room.karaokeIndexWatchPartyLink(choice);
    else
      this.#notices.tellNoHighlight(
        `There is no recording of this part (${choice.watchPartyLink}). Please try again later.`,
      );
  }

  /** The link of what plays. */
  get link() {
    return this.#fetched(this.#playing);
  }

  get #playing() {
    return this.#karaoke._karaokeEventData.watchPartyKaraokeIndexLink || this.#room.ME_watchPartyLink;
  }

  #fetched = (link: string) => escapedBeside(this.#room.ME_watchPartyLink, link);
}
