import * as v from "valibot";
import { isForStrangers } from "../../protocol/rest/chat-files.ts";
import {
  chat,
  chatSlice,
  isFile,
  isGif,
  type ReceivedPrivateMessage,
  type ReceivedPublicMessage,
} from "../../protocol/room/chat.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import type { Attempts } from "../brakes/attempts.ts";
import type { Attendance } from "./attendance.ts";
import type { Audience } from "./audience.ts";
import type { Groups } from "./groups.ts";
import { KeptList } from "./kept-list.ts";
import { KeptMap } from "./kept-map.ts";
import {
  expectNotBanned,
  expectTakesPart,
  hosts,
  inside,
  isOnePerson,
  type Member,
  outsideToo,
  panelists,
  personKeyOf,
  type Right,
} from "./member.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { RoomStore } from "./room-store.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

/** Letters beside each text: who wrote it, when, and what it is. */
const lettersAround = 250;
const { chatMessages, groupchatMessages, chatPriMessages } = chat.snapshot;
const ids = v.array(v.string());
/** Letters of private talks, of one person and of all. Beyond them the longest talk loses its oldest messages. */
const mostPersonal = { ofPerson: 2_000_000, ofRoom: 20_000_000 };
/** How many other pages of somebody count for what they have read: a guest's window could come on thousands. */
const mostPages = 10;
/** Earlier versions kept beside a message whether a host has written it. */
const withWriter = v.pipe(
  v.looseObject({ message: v.looseObject({}), isByHost: v.optional(v.boolean()) }),
  v.transform(({ isByHost, message, ...kept }): object => ({ ...kept, message: { isByHost, ...message } })),
);
/** A message to everyone. Earlier versions kept with it who didn't see it. */
const toEveryone = v.pipe(withWriter, v.object({ message: chatMessages.item, unseenBy: v.exactOptional(ids) }));
/** The times in which somebody saw no messages, as they waited outside a locked lobby or only watched. */
const timesOutside = v.array(v.object({ from: v.number(), to: v.nullable(v.number()) }));
const toGroup = v.pipe(
  withWriter,
  v.object({
    message: groupchatMessages.item,
    /** Earlier versions didn't keep it, and counted who was away as there. */
    groupId: v.optional(v.string(), ""),
    seenBy: ids,
    /** Who was away, and reads it once they are in this group again. */
    missedBy: v.optional(ids, []),
  }),
);
/** By group: when the last message was sent that somebody has missed there, and read once they were back. */
const caughtUp = v.record(v.string(), v.number());
/** In a webinar, hosts and presenters are one group. */
const stage = "stage";

/** Messages to everyone, to a group and to one person, each sent only to those it is meant for. */
export class Chat implements Topic {
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #audience: Audience;
  readonly #attendance: Attendance;
  readonly #attempts: Attempts;
  readonly #everyone: KeptList<typeof toEveryone>;
  /** Times by person, also for people whom the room has forgotten, as they may come back. */
  readonly #outside: KeptMap<typeof timesOutside>;
  readonly #group: KeptList<typeof toGroup>;
  /** What each page has caught up on. That stays in sight when its user goes to another group. */
  readonly #caughtUp: KeptMap<typeof caughtUp>;
  /** The messages of each two people who talk. */
  readonly #personal = new Map<string, KeptList<typeof chatPriMessages.item>>();
  /** The same lists by page, and by the other one's page. */
  readonly #talks = new Map<string, Map<string, KeptList<typeof chatPriMessages.item>>>();
  readonly #store: RoomStore;

  constructor(room: Room, groups: Groups, audience: Audience, attendance: Attendance, platform: RoomPlatform) {
    this.#room = room;
    this.#groups = groups;
    this.#audience = audience;
    this.#attendance = attendance;
    this.#attempts = platform.attempts;
    this.#store = platform.roomStore;
    this.#everyone = new KeptList(room, this.#store, "everyone", toEveryone, writerOf, isByHost);
    this.#outside = new KeptMap(room, this.#store, "outside", timesOutside);
    this.#group = new KeptList(room, this.#store, "group", toGroup, writerOf, isByHost);
    this.#caughtUp = new KeptMap(room, this.#store, "caughtUp", caughtUp);
    room.closed.add(() => platform.forgetChatFiles(room.id));
    const tellPartners = (member: Member) => this.#tellWhereItGoesOn(this.#partnersOf(member), member);
    room.arrived.add(tellPartners);
    room.left.add((member) => room.after(room.times.talk, () => tellPartners(member)));
    for (const back of [room.arrived, room.returned])
      back.add((member) => {
        const left = this.#partnersOf(member).filter(({ id }) => !room.members.has(id));
        for (const partner of left) this.#tellWhereItGoesOn([member], partner);
      });
  }

  readonly isToldOutside = true;

  readonly rights = {
    sendEveryOneMessage: inside,
    sendGroupMessage: inside,
    sendPrivateMessage: outsideToo,
    getEarlierMessages: outsideToo,
  } satisfies Rights<typeof chat.requests>;

  readonly changesNothing = [
    "sendEveryOneMessage",
    "sendGroupMessage",
    "sendPrivateMessage",
    "getEarlierMessages",
  ] satisfies (keyof typeof chat.requests)[];

  readonly requests = {
    sendEveryOneMessage: (me, { message: written }) => {
      expectNotBanned(me);
      this.#expectNotIsolated(me);
      if (this.#audience.isWebinar && !this.#audience.switches.enablePublicChat)
        refuse("The host has switched off the public chat.", "CHAT_OFF");
      const sent = this.#everyone.items.find(({ message }) => isSame(message, written, me));
      if (sent) return { sentAt: sent.message.sentAt };
      this.#expectPause(me);
      this.#expectKind(written);

      this.#room.catchUp(me); // everybody reads the messages in one order
      const message: ReceivedPublicMessage = { ...written, ...senderOf(me) };
      this.#noteWhoIsOutside(message);
      this.#everyone.add({ message });
      this.#makeRoomFor(message);
      const readers = [...this.#room.members.values()].filter((member) => member !== me && !this.#isOutside(member));
      this.#room.tellTogether(readers, "newEveryOneChatMessage", { message });
      return { sentAt: message.sentAt };
    },
    sendGroupMessage: (me, { message: written, groupId: meantFor }) => {
      if (!this.#groups.mayBeApart) expectNotBanned(me);
      this.#expectNotIsolated(me);
      const sent = this.#group.items.find(({ message }) => isSame(message, written, me));
      if (sent) return { sentAt: sent.message.sentAt };
      this.#expectPause(me);
      this.#expectKind(written);

      const groupId = this.#groupToWriteTo(me, meantFor);
      this.#room.catchUp(me); // everybody reads the messages in one order
      const message: ReceivedPublicMessage = { ...written, ...senderOf(me) };
      const group = this.#room.knownPeople.filter((one) => !one.isViewer && this.#groupIdOf(one) === groupId);
      const here = group.filter(({ life }) => life === "here");
      const seenBy = here.map(({ id }) => id);
      const missedBy = group.flatMap(({ id, life }) => (life === "here" ? [] : id));
      this.#group.add({ message, groupId, seenBy, missedBy });
      this.#makeRoomFor(message);
      const isReader: Right = (member) => member !== me && !this.#groups.isWaiting(member);
      this.#room.tellTogether(here.filter(isReader), "newGroupChatMessage", { message });
      return { sentAt: message.sentAt };
    },
    sendPrivateMessage: (me, { message: written }) => {
      const talk = `personal ${[me.id, written.destId].sort().join(" ")}`;
      const sent = this.#personal.get(talk)?.items.find((message) => isSame(message, written, me));
      if (sent) return { sentAt: sent.sentAt };
      this.#expectPause(me);
      this.#expectKind({ ...written, type: written.textType });

      const reader = this.#room.person(written.destId);
      // People who wait outside can only talk with hosts.
      if (hosts(reader)) expectTakesPart(me);
      else {
        this.#room.expectInside(me);
        this.#expectNotIsolated(me);
        if (!hosts(me) && this.#groups.isWaiting(reader))
          refuse(`${reader.name} waits in the lobby. Only hosts can write there.`);
      }
      if (this.#room.game?.silences(me) && !hosts(reader) && !this.#groups.areTogether(me, reader))
        refuse("Trivia is running. You are not allowed to chat with participants except your group.", "TRIVIA");
      this.#expectMayWriteTo(reader, me);
      const message: ReceivedPrivateMessage = { ...written, ...senderOf(me) };
      this.#talk(talk).add(message);
      for (const id of [me.id, reader.id]) shorten([...(this.#talks.get(id)?.values() ?? [])], mostPersonal.ofPerson);
      shorten([...this.#personal.values()], mostPersonal.ofRoom);
      this.#makeRoomFor(message);
      this.#room.tell(reader, "newPrivateChatMessage", { message });
      return { sentAt: message.sentAt };
    },
    getEarlierMessages: (me, { before }) => this.#messagesFor(me, before),
  } satisfies Handlers<typeof chat.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    return me ? this.#messagesFor(me) : {};
  }

  /**
   * The latest messages that somebody may read, as many as are told at once: also those of their other pages, unless
   * they wait outside on this one.
   */
  #messagesFor(me: Member, before = Infinity) {
    const key = personKeyOf(me);
    const pages = this.#lastPages(me, (page) => personKeyOf(page) === key);
    const timesOf = (page: Member) => {
      const outside = this.#outside.items.get(page.id) ?? [];
      return { cameAt: this.#attendance.cameAt(page), wasOutside: isWithin(outside) };
    };
    const { wasOutside } = timesOf(me);
    const times = pages.map(timesOf);
    const ids = pages.map(({ id }) => id);
    const asMine = (message: ReceivedPublicMessage) =>
      ids.includes(message.srcId) ? { ...message, srcId: me.id } : message;
    const sawMessageOf = (at: number) =>
      !wasOutside(at) && times.some((page) => at >= page.cameAt && !page.wasOutside(at));
    const chatMessages = this.#everyone.items.flatMap(({ message, unseenBy }) =>
      message.sentAt < before && sawMessageOf(message.sentAt) && !unseenBy?.includes(me.id) ? asMine(message) : [],
    );
    this.#catchUp(me, ids);
    const groupchatMessages = this.#group.items.flatMap(({ message, groupId, seenBy, missedBy }) => {
      const { sentAt } = message;
      const hasRead = ids.some((id) => sentAt <= (this.#caughtUp.items.get(id)?.[groupId] ?? 0));
      const isMine = (id: string) => seenBy.includes(id) || (hasRead && missedBy.includes(id));
      return sentAt < before && ids.some(isMine) ? asMine(message) : [];
    });
    const chatPriMessages = this.#talksOf(me)
      .filter(({ sentAt }) => sentAt < before)
      .sort((one, other) => one.sentAt - other.sentAt);
    const chatFrom = beginningOfSlice([...chatMessages, ...groupchatMessages, ...chatPriMessages]);
    const isTold = ({ sentAt }: { sentAt: number }) => chatFrom === null || sentAt >= chatFrom;
    return {
      chatMessages: chatMessages.filter(isTold),
      groupchatMessages: groupchatMessages.filter(isTold),
      chatPriMessages: chatPriMessages.filter(isTold),
      chatFrom,
    };
  }

  /** Notes that somebody reads now what their group has written while they were away. */
  #catchUp(me: Member, ids: readonly string[]) {
    const groupId = this.#groupIdOf(me);
    const isMissed = (item: v.InferOutput<typeof toGroup>) =>
      item.groupId === groupId && ids.some((id) => item.missedBy.includes(id));
    const last = this.#group.items.findLast(isMissed);
    if (last) this.#caughtUp.grow(me.id, { ...this.#caughtUp.items.get(me.id), [last.groupId]: last.message.sentAt });
  }

  /** This page and the last others that are somebody's. While they wait outside, it is this one alone. */
  #lastPages(me: Member, isTheirs: Right) {
    const others = this.#isOutside(me) ? [] : this.#room.knownPeople.filter((page) => page !== me && isTheirs(page));
    return [me, ...others.slice(-mostPages)];
  }

  /**
   * Somebody's private messages, as if all had gone between this page and those on which the others are now. A guest's
   * stay with theirs: others may use the window.
   */
  #talksOf(me: Member) {
    const own = this.#lastPages(me, (page) => isOnePerson(page.identity, me.identity)).map(({ id }) => id);
    return own.flatMap((page) =>
      [...(this.#talks.get(page) ?? [])].flatMap(([other, { items }]) => {
        if (own.includes(other)) return page === me.id ? items : [];
        const partner = this.#room.knownPerson(other);
        const isHere = this.#room.members.has(other);
        const otherId = (!isHere && partner && this.#pageFor(me, partner)?.id) || other;
        return items.map((message) =>
          message.srcId === page
            ? { ...message, srcId: me.id, destId: otherId }
            : { ...message, srcId: otherId, destId: me.id },
        );
      }),
    );
  }

  /** The page on which somebody can be written to. */
  #pageFor(reader: Member, person: Member) {
    const isThere: Right = (page) =>
      this.#room.members.has(page.id) && !page.isViewer && this.#room.knows(reader, page);
    return this.#room.pagesOf(person).findLast(isThere);
  }

  /** The pages with which somebody has talked in private, on any of theirs. */
  #partnersOf(member: Member) {
    const ids = this.#room.pagesOf(member).flatMap(({ id }) => [...(this.#talks.get(id)?.keys() ?? [])]);
    return [...new Set(ids)].flatMap((id) => this.#room.knownPerson(id) ?? []);
  }

  /** Tells people that their talk with somebody who has left on one page goes on with them on another. */
  #tellWhereItGoesOn(readers: readonly Member[], person: Member) {
    const left = this.#room.pagesOf(person).filter(({ id }) => !this.#room.members.has(id));
    const former = left.slice(-mostPages).map(({ id }) => id);
    if (!former.length) return;
    for (const page of readers.flatMap((reader) => this.#room.pagesOf(reader))) {
      const peerId = page.socket && this.#pageFor(page, person)?.id;
      if (peerId) this.#room.tell(page, "privateChatGoesOn", { former, peerId });
    }
  }

  restore() {
    this.#everyone.restore();
    this.#outside.restore();
    this.#group.restore();
    this.#caughtUp.restore();
    for (const name of this.#store.keptLists(this.#room.id))
      if (name.startsWith("personal")) this.#talk(name).restore();
  }

  readonly #isOutside: Right = (member) => member.isViewer || this.#groups.isWaiting(member);

  #noteWhoIsOutside({ sentAt }: ReceivedPublicMessage) {
    for (const member of this.#room.knownPeople) {
      const times = this.#outside.items.get(member.id) ?? [];
      const last = times.at(-1);
      const wasOutside = last?.to === null;
      if (!member.hasBeenIn || this.#isOutside(member) === wasOutside) continue;
      const now = wasOutside
        ? [...times.slice(0, -1), { ...last, to: sentAt }]
        : [...times, { from: sentAt, to: null }];
      this.#outside.grow(member.id, now);
    }
  }

  /** The group whose chat somebody reads, or did when last seen. */
  #groupIdOf(member: Member) {
    if (this.#audience.isWebinar) return panelists(member) ? stage : null;
    return member.record.iGroupId;
  }

  #groupToWriteTo(me: Member, meantFor: string | null | undefined) {
    const groupId = this.#groupIdOf(me);
    if (this.#audience.isWebinar)
      return groupId ?? refuse("Only the people on the stage can write here.", "NOT_ALLOWED");
    if (groupId === null) refuse("You are in no group.", "NO_GROUP");
    if (meantFor && meantFor !== groupId)
      refuse("You are in another group now. Your message to the former one was not sent", "OTHER_GROUP");
    return groupId;
  }

  /** Refuses a message to a stranger: a webinar's audience writes first only where the host allows it. */
  #expectMayWriteTo(reader: Member, me: Member) {
    if (!this.#audience.isWebinar || panelists(me)) return;
    const mayBegin = this.#audience.switches.enableOneToOneChat && this.#room.knows(me, reader);
    const isAnswer = () => this.#talksOf(me).some(({ srcId }) => srcId === reader.id);
    if (!mayBegin && !isAnswer()) refuse("The host has switched off private messages.", "CHAT_OFF");
  }

  #talk(name: string) {
    const known = this.#personal.get(name);
    if (known) return known;
    const talk = new KeptList(this.#room, this.#store, name, chatPriMessages.item, ({ srcId }) => srcId);
    this.#personal.set(name, talk);
    const [, one = "", other = ""] = name.split(" ");
    for (const [id, partner] of [
      [one, other],
      [other, one],
    ] as const)
      this.#talks.set(id, (this.#talks.get(id) ?? new Map<string, typeof talk>()).set(partner, talk));
    return talk;
  }

  /** Drops older messages where the event has no more memory. */
  #makeRoomFor({ text }: { text: string }) {
    if (this.#room.memory.fits()) return;
    const lists = [this.#everyone, this.#group, ...this.#personal.values()];
    shorten(lists, lettersOf(lists) - text.length);
  }

  /** Refuses messages that come faster than anybody writes. */
  #expectPause(me: Member) {
    this.#attempts.expectOf(me, "messages", { most: 30, within: 10_000 });
  }

  /**
   * Refuses files that aren't what they say. Pages save them under the sender's name for them, and draw a GIF from its
   * address: a huge drawing could freeze everybody's page.
   */
  #expectKind(written: Pick<ReceivedPublicMessage, "type" | "text" | "fileName" | "fileContentType">) {
    if (isGif(written) && !/^https?:/i.test(written.text)) refuse("This isn't the address of a GIF.", "FILE_KIND");
    if (this.#audience.isWebinar && isFile(written) && !isForStrangers(written.fileName ?? written.text))
      refuse("This kind of file can't be sent in a webinar.", "FILE_KIND");
  }

  #expectNotIsolated(me: Member) {
    if (this.#room.game?.isolates(me)) refuse("Trivia is running. You can write to the host only.", "TRIVIA");
  }
}

const isWithin = (times: v.InferOutput<typeof timesOutside>) => (at: number) =>
  times.some(({ from, to }) => at >= from && at < (to ?? Infinity));

/** When the messages begin that fit into one answer; null when all of them do. Those of one moment stay together. */
function beginningOfSlice(messages: { text: string; sentAt: number }[]) {
  let [from, letters]: [number | null, number] = [null, 0];
  for (const { text, sentAt } of messages.sort((one, other) => other.sentAt - one.sentAt)) {
    letters += lettersAround + text.length;
    if (from !== null && letters > chatSlice && sentAt < from) return from;
    from = sentAt;
  }
  return null;
}

type Letters = Pick<KeptList<never>, "letters" | "dropOne">;
const lettersOf = (lists: readonly Letters[]) => lists.reduce((sum, { letters }) => sum + letters, 0);

/** Drops the oldest messages of the longest lists, until all lists fit. */
function shorten(lists: readonly Letters[], most: number) {
  for (let left = lettersOf(lists) - most; left > 0;) {
    const longest = lists.reduce((one, other) => (other.letters > one.letters ? other : one));
    left -= longest.letters;
    longest.dropOne();
    left += longest.letters;
  }
}

const writerOf = ({ message }: { message: { srcId: string } }) => message.srcId;
const isByHost = ({ message }: { message: { isByHost: boolean } }) => message.isByHost;
const senderOf = (me: Member) => ({ userName: me.name, srcId: me.id, sentAt: Date.now(), isByHost: hosts(me) });

/** Whether a message is there already, as a page that did not hear the answer sends it again. */
const isSame = (sent: { id: string; srcId: string }, written: { id: string }, me: Member) =>
  sent.id === written.id && sent.srcId === me.id;
