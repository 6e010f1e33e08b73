import { inject } from "@angular/core";
import type { GenericSchema } from "valibot";
import { type PanelName, SidePanel } from "../../room/client/side-panel.ts";
import { RoomClient } from "../../room/room-client.ts";
import type { PartyPlayer } from "../player/party-player.ts";
import { escapedBeside, folderOf } from "./files-beside.ts";
import { HighlightNotices } from "./highlight-notices.ts";
import { KaraokeIndexRemote } from "./karaoke-index-remote.ts";

/** The clips of a recorded film: their list, and what hosts choose of it for everybody. */
export abstract class FilmHighlights<List, Choice extends { watchPartyLink: string }> {
  protected readonly room = inject(RoomClient);
  readonly #panel = inject(SidePanel);
  readonly #notices = inject(HighlightNotices);
  readonly #remote = inject(KaraokeIndexRemote);
  #address = "";
  /** The last choice. */
  #wanted: Choice | null = null;
  /** The player of this page. */
  player: PartyPlayer | null = null;

  /** Where the list is kept. */
  protected abstract readonly film: { scoreCardDetails: List | null };
  protected abstract readonly panelName: PanelName;
  /** The name of the list's file, beside the film. */
  protected abstract readonly listFile: string;
  protected abstract readonly listSchema: GenericSchema<unknown, List | null>;
  protected abstract readonly noList: string;
  /** The link of the clip that plays, or "" for the whole film. */
  protected abstract get playingClip(): string;
  protected abstract noClip(choice: Choice): string;
  protected abstract send(choice: Choice): Promise<void>;

  async load() {
    const address = folderOf(this.room.ME_watchPartyLink) + this.listFile;
    if (address !== this.#address) this.film.scoreCardDetails = null; // of another film
    this.#address = address;
    try {
      const list = await this.#remote.getKaraokeIndexDetails(address, this.listSchema);
      if (address === this.#address) this.film.scoreCardDetails = list;
    } catch (error) {
      this.room.handleError(error);
    }
  }

  get isListOpen() {
    return this.#panel.shown === this.panelName;
  }

  async watchpartyFullHighlightChanged() {
    if (this.isListOpen) {
      this.#panel.close(this.panelName);
      return;
    }
    if (!this.film.scoreCardDetails) await this.load();
    if (this.film.scoreCardDetails) this.#panel.show(this.panelName);
    else this.#notices.tellNoScoreCard(this.noList);
  }

  get mayChoose() {
    return this.room.isHostOrCoHost;
  }

  /** The link of what plays. */
  get link() {
    return this.#fetched(this.#playing);
  }

  /** Plays what somebody has chosen. If there is no such clip, they are told so, and everybody's film goes on. */
  protected async choose(choice: Choice) {
    if (!this.mayChoose) return;
    this.#wanted = choice;
    const { watchPartyLink: link } = choice;
    if (link === this.#playing && !this.player?.hasEnded) {
      this.player?.resetView(); // it plays already, and nothing changes for the others
      return;
    }
    const isThere = link === this.room.ME_watchPartyLink || (await this.#remote.isThere(this.#fetched(link)));
    if (this.#wanted !== choice) return;
    if (isThere) await this.send(choice);
    else this.#notices.tellNoHighlight(this.noClip(choice));
  }

  get #playing() {
    return this.playingClip || this.room.ME_watchPartyLink;
  }

  #fetched = (link: string) => escapedBeside(this.room.ME_watchPartyLink, link);
}
