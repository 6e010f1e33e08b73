import type { Handlers } from "../../protocol/room/message.ts";
import { captions } from "../../protocol/room/captions.ts";
import type { Member } from "./member.ts";
import type { Topic } from "./topic.ts";

export class Captions implements Topic {
  readonly requests = {} satisfies Handlers<typeof captions.requests, Member>;
}
