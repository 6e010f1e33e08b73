import type { Handlers } from "../../protocol/room/message.ts";
import { chat } from "../../protocol/room/chat.ts";
import type { Member } from "./member.ts";
import type { Topic } from "./topic.ts";

export class Chat implements Topic {
  readonly requests = {} satisfies Handlers<typeof chat.requests, Member>;
}
