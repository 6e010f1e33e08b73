import type { Handlers } from "../../protocol/room/message.ts";
import { gaming } from "../../protocol/room/gaming.ts";
import type { Member } from "./member.ts";
import type { Topic } from "./topic.ts";

export class Gaming implements Topic {
  readonly requests = {} satisfies Handlers<typeof gaming.requests, Member>;
}
