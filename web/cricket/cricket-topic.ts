/*
 * Keeps `CricketEventService` in step with the room. Changes come from notifications, from the
 * snapshot and from the user's own requests. A request is awaited before its result is stored, so
 * one that is refused leaves the state as it was. The copies of a studio's programme are counted
 * here too, and `forget` resets both.
 */
import { inject, Service } from "@angular/core";
import type { StudioMatch } from "../../protocol/room/cricket.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import type { CricketChoice } from "../../protocol/room/watch-party.ts";
import { AppState } from "../core/app-state.ts";
import { RoomError } from "../core/rest/remote.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomSession } from "../room/client/session.ts";
import type { Topic } from "../room/client/topic.ts";
import { HighlightNotices } from "../watchparty/highlights/highlight-notices.ts";
import { WatchPartyTopic } from "../watchparty/watch-party-topic.ts";
import { CricketEventService } from "./cricket-event-service.ts";

/**
 * Kept apart from the topic so that `forget` can restore these defaults by copying a new instance.
 */
class StudioStreams {
  /** Whether the programme is copied for players outside the event. */
  generateStudioHLS = false;
  /** The number of the last such copy. */
  hls_stream_count = -1;
  pastStreamNames: readonly string[] = [];
}

/** What hosts choose of a recorded match, and the match that a studio shows live. */
@Service()
export class CricketTopic extends StudioStreams implements Topic {
  readonly #socket = inject(RoomSocket);
  readonly #session = inject(RoomSession);
  readonly #appState = inject(AppState);
  readonly #party = inject(WatchPartyTopic);
  readonly #cricket = inject(CricketEventService);
  readonly #notices = inject(HighlightNotices);
  readonly #toast = inject(ToastService);

  /**
   * `satisfies` checks the names and types the parameters of the handlers.
   */
  readonly notifications = {
    filmChanged: (playing) => this.applySnapshot(playing),
    cricketIndexWatchPartyLinkCase: (choice) => this.#cricket.show(choice),
    shareClubIdMatchIdToPeerCase: (match) => this.#follow(match),
    allowLiveHighlightStatusChange: ({ status }) => {
      this.#cricket.allowLiveHighlights = status;
    },
    allowScorecardStatusChange: ({ status }) => {
      this.#cricket.allowScorecard = status;
    },
  } satisfies NotificationHandlers;

  /**
   * What the snapshot lacks stays as it is; `forget` is what clears.
   */
  applySnapshot({ cricketEventData, cricketStudioScorecardData }: RoomSnapshot) {
    // The snapshot has the link under another name than `show` reads. Without this the link would
    // be lost.
    if (cricketEventData)
      this.#cricket.show({ ...cricketEventData, watchPartyLink: cricketEventData.watchPartyCricketIndexLink });
    if (cricketStudioScorecardData) this.#follow(cricketStudioScorecardData);
  }

  forget() {
    this.#cricket.clearCricketEventDetails();
    // Copies just the three fields of `StudioStreams`; the injected services are untouched.
    Object.assign(this, new StudioStreams());
  }

  async cricketIndexWatchPartyLink(choice: CricketChoice) {
    // If steering the film fails, the error goes to the caller and the old choice stays on show.
    await this.#party.steerFilm("cricketIndexWatchPartyLink", choice);
    this.#cricket.show(choice);
  }

  /** Shows everybody this match's score card and clips. */
  async shareClubAndMatchToPeers(clubId: string, matchId: string) {
    // The answer is spread last, so its fields win over the ids that were sent.
    this.#follow({ clubId, matchId, ...(await this.#socket.request("shareClubIdMatchIdToPeer", { clubId, matchId })) });
  }

  async toggleLiveHighlights() {
    // Fixed before the request, so what is stored afterwards is what was asked for, even if a
    // notification came in between.
    const status = !this.#cricket.allowLiveHighlights;
    await this.#socket.request("allowLiveHighlightStatus", { status });
    this.#cricket.allowLiveHighlights = status;
  }

  async toggleScorecard() {
    const status = !this.#cricket.allowScorecard;
    await this.#socket.request("allowScorecardStatus", { status });
    this.#cricket.allowScorecard = status;
  }

  async startRTC2HLS() {
    if (!(await this.#asked("startRTC2HLS", "Failed to Start HLS Generation!"))) return;
    this.generateStudioHLS = true;
    // The number is raised first: from -1 the first copy is "0", the next "1". Stopping doesn't
    // lower it, so names don't repeat until `forget`. The list is replaced and not changed in
    // place.
    this.pastStreamNames = [...this.pastStreamNames, String(++this.hls_stream_count)];
  }

  async stopRTC2HLS() {
    if (await this.#asked("stopRTC2HLS", "Failed to Stop HLS Generation!")) this.generateStudioHLS = false;
  }

  /**
   * Turns a failure into false, after telling it, so callers change their fields only on true.
   * Only a `RoomError` adds its message to the toast.
   */
  async #asked(request: "startRTC2HLS" | "stopRTC2HLS", failed: string) {
    try {
      await this.#socket.request(request);
      return true;
    } catch (error) {
      this.#session.handleError(error);
      const reason = error instanceof RoomError ? ` ${error.message}` : "";
      this.#toast.toast(failed + reason, ToastKind.Danger, 5000);
      return false;
    }
  }

  #follow({ liveCricketScorecardUrl: url, ...match }: Partial<StudioMatch>) {
    // Compared before the new ids are stored below. The same match again keeps its figures and its
    // open notices.
    if (match.matchId !== this.#cricket.matchId) {
      this.#notices.closeAll();
      this.#cricket.scoreCardDetails = null; // of another match
    }
    // A path such as "/card/7" gets the server's address in front; a full address stays. Without
    // one, undefined replaces the former address.
    const liveCricketScorecardUrl = url?.startsWith("/") ? this.#appState.RestUrl + url : url;
    Object.assign(this.#cricket, match, { liveCricketScorecardUrl });
  }
}
