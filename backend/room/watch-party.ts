/*
 * Holds the one playback that a room's pages share for their film, with the part chosen for
 * karaoke or cricket. A steering request passes through `#steer`, which replaces the playback,
 * tells the others and returns the same value to the asker. Two listeners set up in the
 * constructor change that state too: another film resets it, and leaving watch-party mode pauses
 * it. What pages and stored snapshots get is built in `#playing`, and `restore` reads the same
 * shape back.
 */
import { EventKind, isOn } from "../../protocol/enumerations.ts";
import { filmFields } from "../../protocol/event-record.ts";
import { wholeMatch } from "../../protocol/match-clips.ts";
import { linkTypeOf } from "../../protocol/party-kinds.ts";
import { atBeginning, type Playback, switchedTo } from "../../protocol/playback.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { NotificationData, RoomSnapshot } from "../../protocol/room/room.ts";
import {
  changeOf,
  type CricketChoice,
  type KaraokeChoice,
  type SteeringRequest,
  steeringRequests,
  type watchParty,
} from "../../protocol/room/watch-party.ts";
import { hosts, type Member, others } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import type { Topic } from "./topic.ts";

/** The choice until hosts pick a part. */
const wholeEvent: KaraokeChoice = {
  watchPartyLink: "",
  watchpartyLinkStatus: "",
  currentTeamPlayingplayerNameStatus: "",
  karaokeIndexCurrentValue: "Full Event",
  karaokeIndexMobileCurrentValue: "Full Event",
};

const wholeRecording: CricketChoice = {
  watchPartyLink: "",
  watchpartyLinkStatus: "",
  currentTeamPlayingwatchpartyLinkStatus: "",
  currentTeamPlayingplayerNameStatus: "",
  cricketIndexCurrentValue: wholeMatch.sentence,
  cricketIndexMobileCurrentValue: wholeMatch.title,
};

/** The film that a room watches together. It runs by the clock, and waits for nobody. */
export class WatchParty implements Topic {
  readonly #room: Room;
  #playback: Playback = atBeginning;
  #karaokeChoice = wholeEvent;
  #cricketChoice = wholeRecording;

  constructor(room: Room) {
    this.#room = room;
    room.eventChanged.add((before) => {
      // A missing field and an empty one count as equal, so saving an event with "" where there
      // was nothing doesn't send a running film back to its start.
      if (filmFields.every((field) => (before[field] ?? "") === (room.event[field] ?? ""))) return;
      this.#playback = atBeginning;
      this.#karaokeChoice = wholeEvent;
      this.#cricketChoice = wholeRecording;
      this.#tellFilm();
    });
    room.kindChanged.add((before) => {
      // `before` is the mode that was left. A film that is already paused needs neither a new
      // playback nor a message.
      if (before !== EventKind.WatchParty || !this.#playback.isPlaying) return;
      this.#playback = switchedTo("Pause")(this.#playback, Date.now()); // it goes on where the break began
      this.#tellFilm();
    });
  }

  readonly rights = Object.fromEntries(steeringRequests.map((name) => [name, hosts]));

  readonly requests = Object.fromEntries(
    steeringRequests.map((name) => [name, (me: Member, sent: object) => this.#steer(me, name, sent)]),
  ) as Handlers<typeof watchParty.requests, Member>;

  #steer(me: Member, name: SteeringRequest, sent: object) {
    // Checked before anything is stored, so that the position paused at the break isn't moved
    // meanwhile.
    if (this.#room.mode !== EventKind.WatchParty) refuse("The film goes on after the break.", "NOT_AVAILABLE");
    if (name === "karaokeIndexWatchPartyLink") this.#karaokeChoice = sent as KaraokeChoice;
    if (name === "cricketIndexWatchPartyLink") this.#cricketChoice = sent as CricketChoice;
    const playback = (this.#playback = changeOf(name, sent)(this.#playback, Date.now()));
    const type = `${name}Case` as const;
    // `playback` stands after `...sent`, so the room's own value wins over a field of that name in
    // the request.
    this.#room.tellThose(others(me), type, { ...sent, playback } as NotificationData<typeof type>);
    return { playback };
  }

  #tellFilm() {
    const { isWatchPartyMode, linkType, partyLink, vodLink } = this.#room.event;
    // Goes by the event's flag, not by the room's current mode as `#steer` does.
    if (isOn(isWatchPartyMode)) this.#room.tellAll("filmChanged", { linkType, partyLink, vodLink, ...this.#playing });
  }

  snapshot(): RoomSnapshot {
    return this.#playing;
  }

  /**
   * Fills at most one of four fields, by link type: for "karaoke", `karaokeEventData` is set and
   * the other three are null. Each choice's `watchPartyLink` gets a name of its own here, which
   * `restore` has to turn back.
   */
  get #playing() {
    const linkType = linkTypeOf(this.#room.event);
    const playback = this.#playback;
    const { watchPartyLink: watchPartyKaraokeIndexLink, ...labels } = this.#karaokeChoice;
    const { watchPartyLink: watchPartyCricketIndexLink, ...ofMatch } = this.#cricketChoice;
    return {
      watchPartyData: linkType === "HLS" ? { playback } : null,
      triviaEventData: linkType === "trivia" ? { playback } : null,
      karaokeEventData: linkType === "karaoke" ? { watchPartyKaraokeIndexLink, ...labels, playback } : null,
      cricketEventData: linkType === "cricket" ? { watchPartyCricketIndexLink, ...ofMatch, playback } : null,
    };
  }

  restore({ watchPartyData, triviaEventData, karaokeEventData, cricketEventData }: RoomSnapshot) {
    // Takes the first field that isn't null. With none, `playback` is undefined and the film stays
    // at its beginning.
    const { playback } = watchPartyData ?? triviaEventData ?? karaokeEventData ?? cricketEventData ?? {};
    if (playback) this.#playback = playback;
    if (karaokeEventData) {
      const { watchPartyKaraokeIndexLink: watchPartyLink, ...labels } = karaokeEventData;
      this.#karaokeChoice = { watchPartyLink, ...labels };
    }
    if (cricketEventData) {
      const { watchPartyCricketIndexLink: watchPartyLink, ...labels } = cricketEventData;
      this.#cricketChoice = { watchPartyLink, ...labels };
    }
  }
}
