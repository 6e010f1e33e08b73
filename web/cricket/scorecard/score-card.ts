/*
 * Stands behind the score card panel: it chooses who plays the clips, words the title and the
 * note, and turns a press into a clip. With the link type "cricket" clips go to CricketHighlights,
 * otherwise to LiveHighlights, both used as a ClipPlayer. The chosen team and the playing clip are
 * kept in CricketEventService, and the texts are getters, so they follow it at every check.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatIcon } from "@angular/material/icon";
import type { PlayerHighlight, TeamHighlight } from "../../../protocol/match-clips.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { RoomClient } from "../../room/room-client.ts";
import type { ClipPlayer } from "../clip-player.ts";
import { CricketEventService } from "../cricket-event-service.ts";
import { CricketHighlights } from "../cricket-highlights.ts";
import { LiveHighlights } from "../studio/live-highlights.ts";
import { ClipCell } from "./clip-cell.ts";

/** A match's figures. Each four, six and wicket opens its clip. */
@Component({
  selector: "cricket-score-card",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ClipCell, MatButton, MatButtonToggle, MatButtonToggleGroup, MatIcon, MatIconButton],
  host: { class: "panel", role: "complementary", "aria-label": "Score card", "[class.covers]": "panel.covers" },
  templateUrl: "./score-card.html",
  styleUrls: ["../../watchparty/highlights/highlights-panel.css", "./score-card.css"],
})
export class CricketScoreCard {
  readonly room = inject(RoomClient);
  readonly panel = inject(SidePanel);
  readonly cricket = inject(CricketEventService);
  readonly highlights = inject(CricketHighlights);
  /**
   * Read once, when the card is created. The choice of player below rests on it and does not
   * follow a later change of the link type.
   */
  readonly isRecording = this.room.ME_linkType === "cricket";
  /**
   * Initializers run from top to bottom, so this must stay below the two fields it reads.
   * LiveHighlights is injected only when it is needed.
   */
  readonly clips: ClipPlayer = this.isRecording ? this.highlights : inject(LiveHighlights);

  get playing() {
    return this.cricket._cricketEventData;
  }

  get note() {
    // Someone who may not choose live clips gets an empty note, not a reason.
    if (!this.isRecording) return this.clips.mayChoose ? "Clips play for you only" : "";
    return this.clips.mayChoose ? "Playing now, for everyone" : "Only the host has control of highlights";
  }

  get title() {
    const { cricketIndexMobileCurrentValue: title } = this.playing;
    // While clip "X" plays, a person who may choose in a recording reads just "X". Everyone else,
    // live viewers included, reads "Playing Now: X".
    if (title) return this.isRecording && this.clips.mayChoose ? title : `Playing Now: ${title}`;
    return this.clips.mayChoose ? "Live Highlights" : "Live Scorecard";
  }

  /** The highlights of the team whose figures I see. On phones they have short names. */
  get teamHighlights(): { kind: TeamHighlight; text: string }[] {
    const { currentTeamSelected, noofFoursAvailable, noofSixesAvailable, noofWicketsAvailable } = this.cricket;
    const verb = this.panel.covers ? "All" : "Watch";
    // The full highlights are always offered, the rest only where the team has such clips: with
    // fours and wickets but no sixes, the list has three entries.
    return [
      { kind: "fullhighlights", text: `${currentTeamSelected} Highlights` },
      ...(noofFoursAvailable ? [{ kind: "four" as const, text: `${verb} 4's` }] : []),
      ...(noofSixesAvailable ? [{ kind: "six" as const, text: `${verb} 6's` }] : []),
      ...(noofWicketsAvailable ? [{ kind: "allwicket" as const, text: `${verb} Wickets` }] : []),
    ];
  }

  teamValueSelected({ value }: { value: string }) {
    // Goes into the shared event data. LiveHighlights keeps this one value when it resets the
    // others on the way back to the live picture.
    this.playing.cricketIndexvideoTeamName = value;
  }

  /** Whether there is nothing to show. "45*", the runs of a batter who isn't out, is no number. */
  isMissing = (figure: string) => figure === "" || Number(figure) === 0;

  clipOf = (kind: PlayerHighlight, player: string, number?: number | true) => ({ kind, player, number });

  /**
   * Does not check permission itself: LiveHighlights ignores the call while mayChoose is false.
   */
  playCricketHighlight(kind: TeamHighlight) {
    return this.clips.playClip(this.cricket.clipOfTeam(kind));
  }

  /**
   * The kind comes last here, but first in clipOf, so the order of the arguments matters.
   */
  playCricketSingleData(player: string, number: number | true | undefined, kind: PlayerHighlight) {
    return this.clips.playClip(this.clipOf(kind, player, number));
  }
}
