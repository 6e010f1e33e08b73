import * as v from "valibot";
import { chat, type ReceivedPrivateMessage, type ReceivedPublicMessage } from "../../protocol/room/chat.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import type { Attendance } from "./attendance.ts";
import type { Groups } from "./groups.ts";
import { expectTakesPart, hosts, type Member } from "./member.ts";
import type { RoomPlatform } from "./platform.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import type { Topic } from "./topic.ts";

const keptMessages = 500;

const { chatMessages, groupchatMessages, chatPriMessages } = chat.snapshot;
const ids = v.array(v.string());
/** `unseenBy`: who waited outside a locked lobby. */
const kept = v.object({
  everyone: v.array(v.object({ message: chatMessages.item, unseenBy: ids })),
  group: v.array(v.object({ message: groupchatMessages.item, seenBy: ids })),
  personal: chatPriMessages,
});

/** Messages to everyone, to the own group and to one person. Each goes only to those it is meant for. */
export class Chat implements Topic {
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #attendance: Attendance;
  #messages: v.InferOutput<typeof kept> = { everyone: [], group: [], personal: [] };

  constructor(room: Room, groups: Groups, attendance: Attendance, platform: RoomPlatform) {
    this.#room = room;
    this.#groups = groups;
    this.#attendance = attendance;
    room.closed.add(() => platform.forgetChatFiles(room.id));
  }

  readonly requests = {
    sendEveryOneMessage: (me, { message: written }) => {
      if (me.record.isChatBannedByHost) refuse("You are banned from public chat by the host.", "BANNED");
      this.#expectInside(me);
      const { everyone } = this.#messages;
      const sent = everyone.find(({ message }) => isSame(message, written, me));
      if (sent) return { sentAt: sent.message.sentAt };

      const message: ReceivedPublicMessage = { ...written, ...senderOf(me) };
      const members = [...this.#room.members.values()];
      const unseenBy = members.flatMap((member) => (this.#groups.isWaiting(member) ? member.id : []));
      const readers = members.flatMap(({ id }) => (id === me.id || unseenBy.includes(id) ? [] : id));
      keep(everyone, { message, unseenBy });
      this.#room.tellEach(readers, "newEveryOneChatMessage", { message });
      return { sentAt: message.sentAt };
    },
    sendGroupMessage: (me, { message: written }) => {
      this.#expectInside(me);
      const { group } = this.#messages;
      const sent = group.find(({ message }) => isSame(message, written, me));
      if (sent) return { sentAt: sent.message.sentAt };

      const seenBy = [...(this.#groups.list.of(me.id)?.peers ?? refuse("You are in no group.", "NO_GROUP"))];
      const message: ReceivedPublicMessage = { ...written, ...senderOf(me) };
      keep(group, { message, seenBy });
      const others = seenBy.filter((id) => id !== me.id);
      this.#room.tellEach(others, "newGroupChatMessage", { message });
      return { sentAt: message.sentAt };
    },
    sendPrivateMessage: (me, { message: written }) => {
      const { personal } = this.#messages;
      const sent = personal.find((message) => isSame(message, written, me));
      if (sent) return { sentAt: sent.sentAt };

      const reader = this.#room.person(written.destId);
      // Who waits outside can talk with those who may let them in.
      if (!hosts(reader)) this.#expectInside(me);
      const message: ReceivedPrivateMessage = { ...written, ...senderOf(me) };
      keep(personal, message);
      this.#room.tell(reader, "newPrivateChatMessage", { message });
      return { sentAt: message.sentAt };
    },
  } satisfies Handlers<typeof chat.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    if (!me) return {};
    const { everyone, group, personal } = this.#messages;
    const cameAt = this.#attendance.visitOf(me).stays[0]?.from ?? 0;
    return {
      chatMessages: everyone.flatMap(({ message, unseenBy }) =>
        message.sentAt < cameAt || unseenBy.includes(me.id) ? [] : message,
      ),
      groupchatMessages: group.flatMap(({ message, seenBy }) => (seenBy.includes(me.id) ? message : [])),
      chatPriMessages: personal.filter(({ srcId, destId }) => srcId === me.id || destId === me.id),
    };
  }

  keep() {
    return this.#messages;
  }

  restore(_snapshot: RoomSnapshot, messages: unknown) {
    this.#messages = v.parse(kept, messages);
  }

  #expectInside(me: Member) {
    expectTakesPart(me);
    if (this.#groups.isWaiting(me)) refuse("Please wait until the host lets you in.", "WAITING");
  }
}

const senderOf = (me: Member) => ({ userName: me.name, srcId: me.id, sentAt: Date.now() });

/** A page that did not hear the answer sends its message again. */
const isSame = (sent: { id: string; srcId: string }, written: { id: string }, me: Member) =>
  sent.id === written.id && sent.srcId === me.id;

function keep<T>(messages: T[], message: T) {
  messages.push(message);
  if (messages.length > keptMessages) messages.shift();
}
