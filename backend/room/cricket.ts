/*
 * Keeps one record per room of the match shown and of two switches, for highlights and for the
 * scorecard. A permitted request first changes the record and then tells others, while `snapshot`
 * and `restore` carry the record over a restart and to those who join. Requests for a stream
 * conversion are refused, whoever asks.
 */
import type { Handlers } from "../../protocol/room/message.ts";
import type { cricket, StudioMatch } from "../../protocol/room/cricket.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { broadcaster, hosts, type Member, others, type Right } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

const hostsAndBroadcaster: Right = (member) => hosts(member) || broadcaster(member);

/** The match that a studio shows live. Everybody opens its clips for themselves, as far as hosts allow it. */
export class Cricket implements Topic {
  readonly #room: Room;
  readonly #liveCricketScorecardUrl: string;
  #match: StudioMatch = {
    clubId: null,
    matchId: null,
    liveCricketScorecardUrl: null,
    allowLiveHighlights: false,
    allowScorecard: true,
  };

  constructor(room: Room, { liveScoreCards }: RoomPlatform) {
    this.#room = room;
    this.#liveCricketScorecardUrl = liveScoreCards;
  }

  readonly rights = {
    shareClubIdMatchIdToPeer: hostsAndBroadcaster,
    allowLiveHighlightStatus: hosts,
    allowScorecardStatus: hosts,
    startRTC2HLS: broadcaster,
    stopRTC2HLS: broadcaster,
  } satisfies Rights<typeof cricket.requests>;

  readonly requests = {
    shareClubIdMatchIdToPeer: (me, { clubId, matchId }) => {
      const place = { liveCricketScorecardUrl: this.#liveCricketScorecardUrl };
      // The old record is spread first so that a new match leaves both switches as they were. The
      // address comes last and from the platform's settings, so a page can't choose it. It is also
      // returned, as the asker sent only the ids.
      this.#match = { ...this.#match, clubId, matchId, ...place };
      this.#room.tellThose(others(me), "shareClubIdMatchIdToPeerCase", { clubId, matchId, ...place });
      return place;
    },
    allowLiveHighlightStatus: (me, { status }) => {
      this.#match.allowLiveHighlights = status;
      this.#room.tellThose(others(me), "allowLiveHighlightStatusChange", { status });
    },
    allowScorecardStatus: (me, { status }) => {
      this.#match.allowScorecard = status;
      this.#room.tellThose(others(me), "allowScorecardStatusChange", { status });
    },
    startRTC2HLS: () => refuse("This platform shows the stream in the event only."),
    stopRTC2HLS: () => refuse("None is being made."),
  } satisfies Handlers<typeof cricket.requests, Member>;

  snapshot(): RoomSnapshot {
    // A copy, because the switches are changed in place and would otherwise alter a snapshot
    // already handed out.
    return { cricketStudioScorecardData: { ...this.#match } };
  }

  restore({ cricketStudioScorecardData }: RoomSnapshot) {
    // Takes over the whole record, including the address saved with it. Without one the initial
    // values stay.
    if (cricketStudioScorecardData) this.#match = { ...cricketStudioScorecardData };
  }
}
