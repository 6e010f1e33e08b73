import type { Handlers } from "../../protocol/room/message.ts";
import { peers } from "../../protocol/room/peers.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import type { Member } from "./member.ts";
import type { Room } from "./room.ts";
import type { Topic } from "./topic.ts";

/** However many speak, everybody is told of them together. */
const voicesPause = 200;

/** Who is here, and who speaks. */
export class Peers implements Topic {
  readonly #room: Room;
  /** Not told yet. */
  readonly #levels = new Map<Member, number>();
  readonly #tellVoicesSoon: () => void;

  readonly isToldOutside = true;

  readonly fromOutside = ["voiceActivity"] satisfies (keyof typeof peers.requests)[];

  readonly changesNothing = ["voiceActivity"] satisfies (keyof typeof peers.requests)[];

  constructor(room: Room) {
    this.#room = room;
    this.#tellVoicesSoon = room.soon(voicesPause, () => this.#tellVoices());
  }

  readonly requests = {
    voiceActivity: (me, { audioVolume }) => {
      this.#levels.set(me, audioVolume);
      this.#tellVoicesSoon();
    },
  } satisfies Handlers<typeof peers.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    return me
      ? {
          peers: this.#room.people.flatMap((member) =>
            member === me || !this.#room.knows(me, member) ? [] : member.record,
          ),
        }
      : {};
  }

  #tellVoices() {
    const here = [...this.#levels].filter(([{ id }]) => this.#room.members.has(id));
    this.#levels.clear();
    const [hidden = [], known = []] = [true, false].map((isHidden) =>
      here.filter(([member]) => this.#room.isHidden(member) === isHidden),
    );
    for (const [member, audioVolume] of hidden)
      this.#room.tellOthers(member, "newVoiceActivity", { peerID: member.id, audioVolume });
    if (known.length)
      this.#room.tellEverybody(
        () => true,
        "newVoiceActivities",
        Object.fromEntries(known.map(([{ id }, audioVolume]) => [id, audioVolume])),
      );
  }
}
