import type { ComponentType } from "@angular/cdk/overlay";
import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { nightDocument, nightFiles } from "../../../protocol/karaoke-night.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { RoomClient } from "../../room/room-client.ts";
import { type HighlightNotice, HighlightSupportDialog } from "./highlight-support-dialog.ts";
import { choiceOf, folderOf, type NightPart } from "./karaoke-choices.ts";
import { KaraokeEventService } from "./karaoke-event-service.ts";
import { KaraokeIndexRemote } from "./karaoke-index-remote.ts";
import { ScorecardNotAvailable } from "./scorecard-not-available.ts";

/** What hosts choose of a recorded karaoke night, and the list to choose from. */
@Service()
export class KaraokeHighlights {
  readonly #room = inject(RoomClient);
  readonly #panel = inject(SidePanel);
  readonly #dialog = inject(MatDialog);
  readonly #karaoke = inject(KaraokeEventService);
  readonly #remote = inject(KaraokeIndexRemote);

  async load() {
    const address = folderOf(this.#room.ME_watchPartyLink) + nightFiles.scoreCard;
    try {
      this.#karaoke.scoreCardDetails = await this.#remote.getKaraokeIndexDetails(address, nightDocument);
    } catch (error) {
      this.#room.handleError(error);
    }
  }

  get isListOpen() {
    return this.#panel.shown === "highlights";
  }

  watchpartyFullHighlightChanged() {
    if (this.isListOpen) this.#panel.close("highlights");
    else if (this.#karaoke.scoreCardDetails) this.#panel.show("highlights");
    else this.#tell(ScorecardNotAvailable, "No karaoke data available for now. Please try again later.");
  }

  playWatchpartyFullHighlight() {
    return this.#room.karaokeIndexWatchPartyLink(choiceOf(this.#room.ME_watchPartyLink, ""));
  }

  /** Who chose a clip that isn't there is told so, and everybody's film goes on. */
  async playKaraokeSingleData(singer: string, part: NightPart | "player") {
    const choice = choiceOf(this.#room.ME_watchPartyLink, part, singer);
    const isThere = await this.#remote.getStreamResponse(choice.watchPartyLink).then(
      () => true,
      () => false,
    );
    if (isThere) await this.#room.karaokeIndexWatchPartyLink(choice);
    else
      this.#tell(
        HighlightSupportDialog,
        `There is no recording of this part (${choice.watchPartyLink}). Please try again later.`,
      );
  }

  #tell(component: ComponentType<unknown>, name: string) {
    const data: HighlightNotice = { name };
    this.#dialog.open(component, { data, width: "28rem" });
  }
}
