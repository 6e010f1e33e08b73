/*
 * Keeps the one playback state of the room's film and changes it along two paths: news from the
 * socket, and the user's own requests through steerFilm. Both end in #take, which adopts the
 * playback that came with the message or works it out from the current one and the room's clock.
 * Only news from others notes the time of a switch, which steerFilm checks before it sends a play
 * or pause. Snapshots replace the state, and forget puts it back to the beginning.
 */
import { inject, Service } from "@angular/core";
import { EventKind } from "../../protocol/enumerations.ts";
import { isStudioParty, linkTypeOf, partyKinds } from "../../protocol/party-kinds.ts";
import { atBeginning, type Playback, type PlayingMode } from "../../protocol/playback.ts";
import type { NotificationHandlers, RequestArguments, RoomSnapshot } from "../../protocol/room/room.ts";
import {
  changeOf,
  type KaraokeChoice,
  type SteeringRequest,
  steeringRequests,
} from "../../protocol/room/watch-party.ts";
import { RoomClock } from "../room/client/room-clock.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomSession } from "../room/client/session.ts";
import { SidePanel } from "../room/client/side-panel.ts";
import type { Topic } from "../room/client/topic.ts";
import { KaraokeEventService } from "./highlights/karaoke-event-service.ts";

/** Milliseconds in which a press on "Pause" or "Play" was meant for what stood there before another host's. */
const stillMeant = 1000;

/** The film that the room watches together. It runs on while the connection is lost, as everybody's does. */
@Service()
export class WatchPartyTopic implements Topic {
  readonly #socket = inject(RoomSocket);
  readonly #session = inject(RoomSession);
  readonly #clock = inject(RoomClock);
  readonly #karaoke = inject(KaraokeEventService);
  readonly #panel = inject(SidePanel);

  /** How the film plays for everybody. */
  partyPlayback: Playback = atBeginning;
  /** When another host has last made it play or pause. */
  #switchedAt = -Infinity;

  /**
   * Each steering request is heard under its own name plus "Case", as "watchPartyPlayingMode" is
   * heard as "watchPartyPlayingModeCase". A name added to steeringRequests therefore gets its
   * handler without a change here.
   */
  readonly notifications: NotificationHandlers = {
    ...Object.fromEntries(
      steeringRequests.map((name) => [`${name}Case`, (told: PlaybackNews) => this.#hear(name, told)]),
    ),
    // The three link fields belong to the event, and what remains has the form of a snapshot.
    filmChanged: ({ linkType, partyLink, vodLink, ...playing }) => {
      if (this.#session.ME_event) Object.assign(this.#session.ME_event, { linkType, partyLink, vodLink });
      this.applySnapshot(playing);
    },
  };

  constructor() {
    // What is chosen there plays in the large place, which the film has left.
    this.#session.modeChanged.subscribe(() => {
      for (const name of ["highlights", "scorecard"] as const) this.#panel.close(name);
    });
  }

  applySnapshot({ watchPartyData, triviaEventData, karaokeEventData, cricketEventData }: RoomSnapshot) {
    // The first kind of data that is present gives the playback. If there is none, the film keeps
    // playing as it did.
    const { playback } = watchPartyData ?? triviaEventData ?? karaokeEventData ?? cricketEventData ?? {};
    if (playback) this.partyPlayback = playback;
    if (karaokeEventData) this.#karaoke._karaokeEventData = karaokeEventData;
  }

  forget() {
    this.partyPlayback = atBeginning;
    this.#karaoke.clearKaraokeEventDetails();
  }

  get ME_linkType() {
    return linkTypeOf(this.#session.ME_event ?? {});
  }

  get ME_watchPartyLink() {
    return this.#session.ME_event?.partyLink ?? "";
  }

  /** Whether a film has the large place. */
  get hasFilm() {
    return this.#session.Event_mode === EventKind.WatchParty && !isStudioParty(this.#session.ME_event ?? {});
  }

  /** Whether the party watches what a studio makes now. */
  get watchesStudio() {
    return this.#session.Event_mode === EventKind.WatchParty && isStudioParty(this.#session.ME_event ?? {});
  }

  /** Plays or pauses everybody's film, or is null if there is nothing to steer. */
  get steering() {
    // The kind of party gives the name of a member, which is looked up on this object. The
    // steering functions are arrow fields, so they keep their "this" when a caller holds one
    // alone.
    const { steeredBy } = partyKinds[this.ME_linkType];
    return steeredBy && this[steeredBy];
  }

  watchPartyPlayingMode = (playingMode: PlayingMode) => this.steerFilm("watchPartyPlayingMode", { playingMode });
  watchPartyLinkCurrentTimeDuration = (seconds: number) =>
    this.steerFilm("watchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: seconds });
  triviaIndexWatchPartyPlayingMode = (triviaIndexvideoPlayingMode: PlayingMode) =>
    this.steerFilm("triviaIndexWatchPartyPlayingMode", { triviaIndexvideoPlayingMode });
  triviaIndexWatchPartyLinkCurrentTimeDuration = (seconds: number) =>
    this.steerFilm("triviaIndexWatchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: seconds });
  karaokeIndexWatchPartyPlayingMode = (karaokeIndexvideoPlayingMode: PlayingMode) =>
    this.steerFilm("karaokeIndexWatchPartyPlayingMode", { karaokeIndexvideoPlayingMode });
  karaokeIndexWatchPartyLinkCurrentTimeDuration = (seconds: number) =>
    this.steerFilm("karaokeIndexWatchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: seconds });
  karaokeIndexWatchPartyLink = (choice: KaraokeChoice) => this.steerFilm("karaokeIndexWatchPartyLink", choice);
  cricketIndexWatchPartyPlayingMode = (cricketIndexvideoPlayingMode: PlayingMode) =>
    this.steerFilm("cricketIndexWatchPartyPlayingMode", { cricketIndexvideoPlayingMode });
  cricketIndexWatchPartyLinkCurrentTimeDuration = (seconds: number) =>
    this.steerFilm("cricketIndexWatchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: seconds });

  async steerFilm<N extends SteeringRequest>(name: N, ...[sent]: RequestArguments<N>) {
    // Jumps and karaoke choices are sent at once, as only names ending in "PlayingMode" wait.
    // After a switch at 5000, a press at 5999 is dropped and one at 6000 is sent. The initial
    // -Infinity lets the first press through.
    if (name.endsWith("PlayingMode") && performance.now() < this.#switchedAt + stillMeant) return;
    // The state changes only after the answer, so a request that fails leaves the playback as it
    // was.
    const told = await this.#socket.request(name, ...([sent] as RequestArguments<N>));
    this.#take(name, sent as object, told as PlaybackNews);
  }

  #hear(name: SteeringRequest, told: PlaybackNews) {
    // Read before #take replaces the playback. News that leaves the film playing or paused as
    // before, such as a jump, must not start the second in which presses are dropped.
    const { isPlaying } = this.partyPlayback;
    // News carries the same fields as the request that caused it, so it stands for both what was
    // sent and what was told.
    this.#take(name, told, told);
    if (this.partyPlayback.isPlaying !== isPlaying) this.#switchedAt = performance.now();
  }

  #take(name: SteeringRequest, sent: object, { playback }: PlaybackNews) {
    // A playback in the message wins over one worked out here from the request.
    this.partyPlayback = playback ?? changeOf(name, sent)(this.partyPlayback, this.#clock.now());
    if (name !== "karaokeIndexWatchPartyLink") return;
    // The link is stored under another key than it was sent with, and everything else in the
    // choice is kept as it is. The former karaoke data is replaced as a whole.
    const { watchPartyLink, ...labels } = sent as KaraokeChoice;
    this.#karaoke._karaokeEventData = { ...labels, watchPartyKaraokeIndexLink: watchPartyLink };
  }
}

interface PlaybackNews {
  playback?: Playback | undefined;
}
