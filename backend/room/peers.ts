/*
 * Shows a member the records of the people they may know, and passes on who speaks in bundles. A
 * `voiceActivity` request notes a level in `#levels` and asks for a notice soon; `#tellVoices`
 * then sends what has gathered and empties the map for the next round.
 */
import type { Handlers } from "../../protocol/room/message.ts";
import { peers } from "../../protocol/room/peers.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { eachWrittenOnce } from "./answer-encoder.ts";
import { type Member, outsideToo } from "./member.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

/** Milliseconds between two notices of who speaks, which tell of all speakers. */
const voicesPause = 200;

/** Who is here, and who speaks. */
export class Peers implements Topic {
  readonly #room: Room;
  /** Levels that haven't been told yet. */
  readonly #levels = new Map<Member, number>();
  readonly #tellVoicesSoon: () => void;

  readonly isToldOutside = true;

  readonly rights = {
    voiceActivity: outsideToo,
  } satisfies Rights<typeof peers.requests>;

  readonly changesNothing = ["voiceActivity"] satisfies (keyof typeof peers.requests)[];

  constructor(room: Room) {
    this.#room = room;
    this.#tellVoicesSoon = room.soon(voicesPause, () => this.#tellVoices());
  }

  readonly requests = {
    voiceActivity: (me, { audioVolume }) => {
      // A later level replaces an earlier one that hasn't been told yet. Whoever is muted by a
      // host counts as 0, whatever their page says: 9 becomes 0.
      this.#levels.set(me, me.record.isMutedByHost ? 0 : audioVolume);
      this.#tellVoicesSoon();
    },
  } satisfies Handlers<typeof peers.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    return me
      ? {
          peers: eachWrittenOnce(
            this.#room.people.flatMap((member) =>
              member === me || !this.#room.knows(me, member) ? [] : member.record,
            ),
          ),
        }
      : {};
  }

  #tellVoices() {
    const known: Record<string, number> = {};
    for (const [member, audioVolume] of this.#levels) {
      const { id: peerID } = member;
      if (!this.#room.members.has(peerID)) continue;
      // A hidden member's level goes out by itself through `tellOthers`, so that their id stays
      // out of the notice to everybody.
      if (this.#room.isHidden(member)) this.#room.tellOthers(member, "newVoiceActivity", { peerID, audioVolume });
      else known[peerID] = audioVolume;
    }
    this.#levels.clear();
    if (Object.keys(known).length) this.#room.tellEverybody(() => true, "newVoiceActivities", known);
  }
}
