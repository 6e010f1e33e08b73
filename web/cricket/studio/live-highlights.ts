import { inject, Service } from "@angular/core";
import { type Clip, clipFile, scoreCardFile } from "../../../protocol/match-clips.ts";
import { highlightScoreCard } from "../../../protocol/scorecard.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { RoomClient } from "../../room/room-client.ts";
import { HighlightNotices } from "../../watchparty/highlights/highlight-notices.ts";
import { KaraokeIndexRemote } from "../../watchparty/highlights/karaoke-index-remote.ts";
import type { ClipPlayer } from "../clip-player.ts";
import { CricketEventData, CricketEventService } from "../cricket-event-service.ts";

const pause = 1000;
const longestPause = 30_000;

/** A match that a studio shows live: its growing score card, and its clips, which play only for this viewer. */
@Service()
export class LiveHighlights implements ClipPlayer {
  readonly #room = inject(RoomClient);
  readonly #panel = inject(SidePanel);
  readonly #cricket = inject(CricketEventService);
  readonly #remote = inject(KaraokeIndexRemote);
  readonly #notices = inject(HighlightNotices);
  /** The clip that plays, or empty while the studio's picture shows. */
  link = "";
  #pause = pause;
  #next: ReturnType<typeof setTimeout> | undefined;
  /** The last clip that was pressed. */
  #wanted: Clip | null = null;

  get hasScoreCard() {
    const { clubId, matchId, allowScorecard } = this.#cricket;
    return !!clubId && !!matchId && allowScorecard;
  }

  get isScoreCardOpen() {
    return this.#panel.shown === "scorecard";
  }

  async openScorecard() {
    this.#pause = pause;
    if (this.#cricket.scoreCardDetails) this.#panel.show("scorecard");
    await this.getScorecardData();
  }

  closeScorecard() {
    clearTimeout(this.#next);
    this.#panel.close("scorecard");
  }

  /** Loads the score card, again and again while it is open or somebody waits for the first one. */
  async getScorecardData() {
    clearTimeout(this.#next);
    const address = this.#scoreCard;
    try {
      const card = await this.#remote.getKaraokeIndexDetails(address, highlightScoreCard);
      if (address !== this.#scoreCard) return this.#again(); // of another match
      const isFirst = !this.#cricket.scoreCardDetails;
      this.#cricket.scoreCardDetails = card;
      this.#pause = pause;
      if (isFirst) this.#panel.show("scorecard");
      this.#notices.closeScoreCard();
    } catch (error) {
      if (address !== this.#scoreCard) return this.#again();
      this.#room.handleError(error);
      this.#pause = Math.min(this.#pause * 2, longestPause);
      if (!this.#cricket.scoreCardDetails)
        this.#notices.tellNoScoreCard("No scorecard data available for now. It opens as soon as there is one.");
    }
    this.#again();
  }

  #again() {
    clearTimeout(this.#next);
    this.#next = setTimeout(() => {
      if (this.hasScoreCard && (this.isScoreCardOpen || this.#notices.awaitsScoreCard)) void this.getScorecardData();
    }, this.#pause);
  }

  get mayChoose() {
    return this.#cricket.allowLiveHighlights;
  }

  /** Plays a clip. If there is no such clip, the viewer is told so, and what plays goes on. */
  async playClip(clip: Clip) {
    if (!this.mayChoose) return;
    this.#wanted = clip;
    const link = this.#address(clipFile(clip, this.#ids));
    const isThere = await this.#remote.isThere(link);
    if (this.#wanted !== clip || !this.mayChoose) return;
    if (!isThere) {
      this.#notices.tellNoHighlight("We are still working on the current highlights, Hang on!");
      return;
    }
    this.#cricket.show(this.#cricket.choiceOf(clip, link));
    this.link = link;
    this.#room._pauseCricketLiveStudioConsumer();
  }

  liveVideoPlaying() {
    this.#wanted = null;
    this.link = "";
    const { cricketIndexvideoTeamName } = this.#cricket._cricketEventData;
    Object.assign(this.#cricket._cricketEventData, new CricketEventData(), { cricketIndexvideoTeamName });
    this.#room._resumeCricketLiveStudioConsumer();
  }

  /** Closes what hosts have withdrawn. */
  followHosts() {
    if (this.link && !this.mayChoose) this.liveVideoPlaying();
    if (this.isScoreCardOpen && !this.hasScoreCard) this.closeScorecard();
  }

  /** Ends everything with the studio's player. */
  end() {
    clearTimeout(this.#next);
    this.#wanted = null;
    this.link = "";
    this.#room._resumeCricketLiveStudioConsumer();
  }

  get #ids() {
    const { clubId, matchId } = this.#cricket;
    return { clubId: clubId ?? "", matchId: matchId ?? "" };
  }

  get #scoreCard() {
    return this.#address(scoreCardFile(this.#ids));
  }

  #address = (file: string) => `${this.#cricket.liveCricketScorecardUrl ?? ""}/${encodeURIComponent(file.slice(1))}`;
}
