import { inject, Service } from "@angular/core";
import type { StudioMatch } from "../../protocol/room/cricket.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import type { CricketChoice } from "../../protocol/room/watch-party.ts";
import { AppState } from "../core/app-state.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import type { Topic } from "../room/client/topic.ts";
import { HighlightNotices } from "../watchparty/highlights/highlight-notices.ts";
import { WatchPartyTopic } from "../watchparty/watch-party-topic.ts";
import { CricketEventService } from "./cricket-event-service.ts";

/** What hosts choose of a recorded match, and the match that a studio shows live. */
@Service()
export class CricketTopic implements Topic {
  readonly #socket = inject(RoomSocket);
  readonly #appState = inject(AppState);
  readonly #party = inject(WatchPartyTopic);
  readonly #cricket = inject(CricketEventService);
  readonly #notices = inject(HighlightNotices);

  readonly notifications = {
    cricketIndexWatchPartyLinkCase: (choice) => this.#cricket.show(choice),
    shareClubIdMatchIdToPeerCase: (match) => this.#follow(match),
    allowLiveHighlightStatusChange: ({ status }) => {
      this.#cricket.allowLiveHighlights = status;
    },
    allowScorecardStatusChange: ({ status }) => {
      this.#cricket.allowScorecard = status;
    },
  } satisfies NotificationHandlers;

  applySnapshot({ cricketEventData, cricketStudioScorecardData }: RoomSnapshot) {
    if (cricketEventData)
      this.#cricket.show({ ...cricketEventData, watchPartyLink: cricketEventData.watchPartyCricketIndexLink });
    if (cricketStudioScorecardData) this.#follow(cricketStudioScorecardData);
  }

  forget() {
    this.#cricket.clearCricketEventDetails();
  }

  async cricketIndexWatchPartyLink(choice: CricketChoice) {
    if (await this.#party.steerFilm("cricketIndexWatchPartyLink", choice)) this.#cricket.show(choice);
  }

  /** Everybody gets the score card of this match, and its clips. */
  async shareClubAndMatchToPeers(clubId: string, matchId: string) {
    const answer = await this.#socket.attempt("shareClubIdMatchIdToPeer", { clubId, matchId });
    if (answer) this.#follow({ clubId, matchId, ...answer.data });
  }

  async toggleLiveHighlights() {
    const status = !this.#cricket.allowLiveHighlights;
    if (await this.#socket.attempt("allowLiveHighlightStatus", { status })) this.#cricket.allowLiveHighlights = status;
  }

  async toggleScorecard() {
    const status = !this.#cricket.allowScorecard;
    if (await this.#socket.attempt("allowScorecardStatus", { status })) this.#cricket.allowScorecard = status;
  }

  #follow({ liveCricketScorecardUrl: url, ...match }: Partial<StudioMatch>) {
    if (match.matchId !== this.#cricket.matchId) {
      this.#notices.closeAll();
      this.#cricket.scoreCardDetails = null; // of another match
    }
    const liveCricketScorecardUrl = url?.startsWith("/") ? this.#appState.RestUrl + url : url;
    Object.assign(this.#cricket, match, { liveCricketScorecardUrl });
  }
}
