import type { Handlers } from "../../protocol/room/message.ts";
import { webinar } from "../../protocol/room/webinar.ts";
import type { Member } from "./member.ts";
import type { Topic } from "./topic.ts";

export class Webinar implements Topic {
  readonly requests = {} satisfies Handlers<typeof webinar.requests, Member>;
}
