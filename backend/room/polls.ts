import type { Handlers } from "../../protocol/room/message.ts";
import { polls } from "../../protocol/room/polls.ts";
import type { Member } from "./member.ts";
import type { Topic } from "./topic.ts";

export class Polls implements Topic {
  readonly requests = {} satisfies Handlers<typeof polls.requests, Member>;
}
