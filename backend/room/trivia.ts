import type { Handlers } from "../../protocol/room/message.ts";
import { trivia } from "../../protocol/room/trivia.ts";
import type { Member } from "./member.ts";
import type { Topic } from "./topic.ts";

export class Trivia implements Topic {
  readonly requests = {} satisfies Handlers<typeof trivia.requests, Member>;
}
