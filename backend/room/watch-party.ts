import type { Handlers } from "../../protocol/room/message.ts";
import { watchParty } from "../../protocol/room/watch-party.ts";
import type { Member } from "./member.ts";
import type { Topic } from "./topic.ts";

export class WatchParty implements Topic {
  readonly requests = {} satisfies Handlers<typeof watchParty.requests, Member>;
}
