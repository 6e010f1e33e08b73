import { Service } from "@angular/core";
import {
  type Clip,
  clipKey,
  clipSentence,
  clipTitle,
  type TeamClip,
  type TeamHighlight,
  wholeMatch,
} from "../../protocol/match-clips.ts";
import type { CricketChoice } from "../../protocol/room/watch-party.ts";
import type { HighlightScoreCard } from "../../protocol/scorecard.ts";

/** The part of a match that plays, and whose figures I look at. */
export class CricketEventData {
  /** Empty for the whole match. */
  watchPartyCricketIndexLink = "";
  /** The kind of highlight; empty for the whole match. */
  watchpartyLinkStatus = "";
  /** The team in whose score card it was chosen. */
  currentTeamPlayingwatchpartyLinkStatus = "";
  /** The player, and which of their clips plays. */
  currentTeamPlayingplayerNameStatus = "";
  cricketIndexCurrentValue = "";
  cricketIndexMobileCurrentValue = "";
  /** The team whose figures I look at, "Team A" or "Team B". Nobody else is told. */
  cricketIndexvideoTeamName = "Team A";
}

/** The match that a room sees, recorded or from a studio. */
@Service()
export class CricketEventService {
  readonly _cricketEventData = new CricketEventData();
  /** The figures of the match; null until they have come. */
  scoreCardDetails: HighlightScoreCard | null = null;
  /** The match that is played now, and where its score card and clips are. */
  clubId: string | null = null;
  matchId: string | null = null;
  liveCricketScorecardUrl: string | null = null;
  /** Whether hosts let everybody open that match's clips and its score card. */
  allowLiveHighlights = false;
  allowScorecard = true;

  /** The teams' names, in the order in which they batted. */
  get teamA() {
    return this.scoreCardDetails?.[0]?.name;
  }
  get teamB() {
    return this.scoreCardDetails?.[1]?.name;
  }

  /** The index of the team whose figures I see. */
  get #place() {
    return this._cricketEventData.cricketIndexvideoTeamName === "Team B" ? 1 : 0;
  }
  get #selected() {
    return this.scoreCardDetails?.[this.#place];
  }
  get currentTeamSelected() {
    return this.#selected?.name ?? "";
  }
  get teamABastmen() {
    return this.#selected?.Batsmen ?? [];
  }
  get teamABowler() {
    return this.#selected?.Bowlers ?? [];
  }
  get noofFoursAvailable() {
    return this.teamABastmen.some(({ nooffours }) => nooffours > 0);
  }
  get noofSixesAvailable() {
    return this.teamABastmen.some(({ noofSiXes }) => noofSiXes > 0);
  }
  /** The wickets that the team took. */
  get noofWicketsAvailable() {
    return this.teamABowler.some(({ Wickets }) => Wickets > 0);
  }

  clipOfTeam(kind: TeamHighlight): TeamClip {
    const other = this.scoreCardDetails?.[1 - this.#place]?.name ?? "";
    return { kind, team: this.currentTeamSelected, other, place: this.#place + 1 };
  }

  /** What everybody is told of a clip, or of the whole match without one. */
  choiceOf(clip: Clip | null, watchPartyLink: string): CricketChoice {
    return {
      watchPartyLink,
      watchpartyLinkStatus: clip?.kind ?? "",
      currentTeamPlayingwatchpartyLinkStatus: clip ? this._cricketEventData.cricketIndexvideoTeamName : "",
      currentTeamPlayingplayerNameStatus: clip ? clipKey(clip) : "",
      cricketIndexCurrentValue: clip ? clipSentence(clip) : wholeMatch.sentence,
      cricketIndexMobileCurrentValue: clip ? clipTitle(clip) : wholeMatch.title,
    };
  }

  show(choice: CricketChoice) {
    const playing = this._cricketEventData;
    playing.watchPartyCricketIndexLink = choice.watchPartyLink;
    playing.watchpartyLinkStatus = choice.watchpartyLinkStatus;
    playing.currentTeamPlayingwatchpartyLinkStatus = choice.currentTeamPlayingwatchpartyLinkStatus;
    playing.currentTeamPlayingplayerNameStatus = choice.currentTeamPlayingplayerNameStatus;
    playing.cricketIndexCurrentValue = choice.cricketIndexCurrentValue;
    playing.cricketIndexMobileCurrentValue = choice.cricketIndexMobileCurrentValue;
  }

  /** Whether a clip plays, as long as I look at the score card in which it was chosen. */
  isPlaying(clip: Clip) {
    const playing = this._cricketEventData;
    return (
      playing.watchpartyLinkStatus === clip.kind &&
      playing.currentTeamPlayingplayerNameStatus === clipKey(clip) &&
      playing.currentTeamPlayingwatchpartyLinkStatus === playing.cricketIndexvideoTeamName
    );
  }

  clearCricketEventDetails() {
    Object.assign(this._cricketEventData, new CricketEventData());
    this.scoreCardDetails = null;
    this.clubId = this.matchId = this.liveCricketScorecardUrl = null;
    this.allowLiveHighlights = false;
    this.allowScorecard = true;
  }
}
