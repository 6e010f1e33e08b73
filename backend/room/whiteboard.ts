import type { Handlers } from "../../protocol/room/message.ts";
import { whiteboard } from "../../protocol/room/whiteboard.ts";
import type { Member } from "./member.ts";
import type { Topic } from "./topic.ts";

export class Whiteboard implements Topic {
  readonly requests = {} satisfies Handlers<typeof whiteboard.requests, Member>;
}
