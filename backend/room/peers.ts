import type { Handlers } from "../../protocol/room/message.ts";
import { peers } from "../../protocol/room/peers.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import type { Member } from "./member.ts";
import type { Room } from "./room.ts";
import type { Topic } from "./topic.ts";

/** Who is here, and who speaks. */
export class Peers implements Topic {
  readonly #room: Room;

  readonly isToldOutside = true;

  readonly fromOutside = ["voiceActivity"] satisfies (keyof typeof peers.requests)[];

  readonly changesNothing = ["voiceActivity"] satisfies (keyof typeof peers.requests)[];

  constructor(room: Room) {
    this.#room = room;
  }

  readonly requests = {
    voiceActivity: (me, { audioVolume }) =>
      this.#room.tellOthers(me, "newVoiceActivity", { peerID: me.id, audioVolume }),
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
}
