/*
 * Shows the side panel with the parts and singers of a recorded karaoke night. What can be listed
 * comes from scoreCardDetails and what plays from _karaokeEventData, both held by
 * KaraokeEventService, so the panel keeps no state of its own.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { SidePanel } from "../../room/client/side-panel.ts";
import { RoomClient } from "../../room/room-client.ts";
import { type NightPart, nightParts } from "./karaoke-choices.ts";
import { KaraokeEventService } from "./karaoke-event-service.ts";
import { KaraokeHighlights } from "./karaoke-highlights.ts";

/** A recorded karaoke night by parts and singers. Everybody sees what plays; hosts choose. */
@Component({
  selector: "karaoke-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton],
  host: { class: "panel", role: "complementary", "aria-label": "Highlights", "[class.covers]": "panel.covers" },
  templateUrl: "./karaoke-list.html",
  styleUrls: ["./highlights-panel.css", "./karaoke-list.css"],
})
export class KaraokeList {
  readonly room = inject(RoomClient);
  readonly panel = inject(SidePanel);
  readonly karaoke = inject(KaraokeEventService);
  readonly highlights = inject(KaraokeHighlights);

  get parts() {
    // Before the details have loaded both flags are undefined, so the two single trivia parts stay
    // out while "all" and "TriviaAll" are listed.
    const { hasTriviaPart1, hasTriviaPart2 } = this.karaoke.scoreCardDetails ?? {};
    const isMissing: Partial<Record<NightPart, boolean>> = {
      TriviaPart1: !hasTriviaPart1,
      TriviaPart2: !hasTriviaPart2,
    };
    return Object.entries(nightParts).flatMap(([name, title]) => {
      const part = name as NightPart;
      // An empty array makes flatMap drop the part: with only hasTriviaPart1 set, three of the
      // four parts remain.
      return isMissing[part] ? [] : [{ part, title }];
    });
  }

  get playing() {
    return this.karaoke._karaokeEventData;
  }

  /**
   * The name alone isn't enough, because a choice of another part can carry a singer too.
   */
  isSinging(name: string) {
    return this.playing.watchpartyLinkStatus === "player" && this.playing.currentTeamPlayingplayerNameStatus === name;
  }
}
