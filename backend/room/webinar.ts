import type { Handlers } from "../../protocol/room/message.ts";
import { webinar } from "../../protocol/room/webinar.ts";
import { hosts, type Member } from "./member.ts";
import type { Room } from "./room.ts";
import type { Reserved, Topic } from "./topic.ts";

export class Webinar implements Topic {
  readonly #room: Room;

  constructor(room: Room) {
    this.#room = room;
  }

  readonly reserved = { endWebinarEvent: hosts } satisfies Reserved<typeof webinar.requests>;

  readonly requests = {
    endWebinarEvent: (me) => this.#room.end(me, "The webinar has been ended by host."),
  } satisfies Handlers<typeof webinar.requests, Member>;
}
