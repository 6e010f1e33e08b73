/*
 * Carries chat messages between the room's socket and ChatService, which holds the lists, drafts
 * and unread counts. What is written goes into a queue that a single loop empties from the front;
 * it stops when the connection is lost and starts again when the room is entered. What arrives is
 * sorted into its conversation, dropped if its id is known, and then counted and told unless its
 * chat is in view. A snapshot replaces the lists, and earlier parts are put in front of them. When
 * somebody moves to another page, their messages, drafts and queue entries move to the new peer
 * id.
 */
import { inject, Service } from "@angular/core";
import { EventKind } from "../../protocol/enumerations.ts";
import { isTeamEvent } from "../../protocol/event-record.ts";
import type { ReceivedPrivateMessage, ReceivedPublicMessage } from "../../protocol/room/chat.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import { isMobileWebBrowser } from "../core/device.ts";
import { openOnce } from "../core/dialogs/open-once.ts";
import { addLoss } from "../core/losses.ts";
import { codeOf, isLost, reasonOf } from "../core/rest/remote.ts";
import { putBack } from "../core/sentence.ts";
import { escapeMarkup } from "../core/toasts/markup.ts";
import type { NotificationType } from "../core/toasts/notification-item.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { GroupList } from "../room/client/group-list.ts";
import { Notices, writerOf } from "../room/client/notices.ts";
import { Peers } from "../room/client/peers.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomSession } from "../room/client/session.ts";
import { Stay } from "../room/client/stay.ts";
import type { Topic } from "../room/client/topic.ts";
import { type ChatMessage, chatNotificationPreview, type Conversation } from "./chat-message.ts";
import { ChatService, type OpenChat } from "./chat-service.ts";

type Written = Pick<ChatMessage, "text" | "type" | "fileContentType" | "fileName">;
/**
 * What outlasts this object: keep hands it out and restore takes it back. A draft's key is the
 * channel followed by the peer id, so everyone's is just "EveryOne".
 */
interface KeptChat {
  unsentMessages: Unsent[];
  draftTexts: [conversation: string, text: string][];
}
/**
 * A message with the id it gets once, on being written. Each further try uses the same id, which
 * is how a repeat is recognized.
 */
interface Unsent {
  id: string;
  conversation: Conversation;
  written: Written;
}

/** Milliseconds to wait for somebody who has said goodbye, which a reload does, too. */
const patience = 30_000;

/** Sends and receives messages. They leave in the order in which they were written, even after a lost connection. */
@Service()
export class ChatTopic implements Topic<KeptChat> {
  readonly #session = inject(RoomSession);
  readonly #socket = inject(RoomSocket);
  readonly #notices = inject(Notices);
  readonly #toast = inject(ToastService);
  readonly #chat = inject(ChatService);
  readonly #groups = inject(GroupList);
  readonly #peers = inject(Peers);
  readonly #stay = inject(Stay);
  /**
   * Keeps a second loop from starting while one waits for an answer. Two would send the same first
   * message and break the order.
   */
  #isSending = false;
  /** My group, even while the connection is lost: messages from that time are for it. */
  chatGroupId: string | null = null;
  /** When the last message came before the connection was lost. Later ones are unread. */
  #lastSeenAt = Infinity;
  /** Messages that the room hasn't acknowledged. */
  unsentMessages: Unsent[] = [];
  /** Where people are now who have left on another page, by that one. */
  readonly #pages = new Map<string, string>();

  constructor() {
    this.#session.entered.subscribe(() => {
      void this.#sendAll();
      for (const chat of this.#chat.openChats) this.#closeUnlessBack(chat); // they may have left meanwhile
    });
    // While connected, a message in the queue is merely on its way and needs no warning.
    const isWaiting = () => this.#session.status === "reconnecting" && this.unsentMessages.length > 0;
    addLoss({ text: () => (isWaiting() ? "A message isn't sent yet." : null), asks: ["leave"] });
    this.#groups.updated.subscribe(() => {
      this.chatGroupId = this.#groups.GS_myGroupId;
      this.#chat.setHasGroups(this.#groups.Event_isBreakoutRoomEnabled);
    });
    this.#peers.peerLeft.subscribe(({ id: peerId }) => {
      const chat = this.#chat.chatOf({ channel: "Personal", peerId });
      if (chat) this.#closeUnlessBack(chat);
    });
  }

  #closeUnlessBack(chat: OpenChat) {
    // Asked again after the wait, with the peer id the chat has by then, as goOn may have changed
    // it. Chats with many people have no peer id and are never left. A chat that its reader closed
    // meanwhile is not reported.
    const isLeft = () => chat.peerId && !this.#peers.peerOf(chat.peerId) && this.#chat.chatOf(chat) !== undefined;
    if (!isLeft()) return;
    this.#stay.after(patience, () => {
      if (!isLeft()) return;
      this.#chat.close(chat);
      const { peerId = "", title } = chat;
      // Toasts show markup, so the name is escaped.
      const text = `${escapeMarkup(title || "This person")} has left. Chat closed.`;
      const open = () => this.#openTalk(peerId, title);
      this.#toast.toast(text, ToastKind.Info, 3000, open);
      this.#toast.pushToHistory(text, "green", "general", open);
    });
  }

  /** Opens a private chat, also by the id of a page that the other one has left since. */
  #openTalk(peerId: string, name: string) {
    const isHere = this.#peers.peerOf(peerId) !== undefined;
    // Somebody who is here is reached by their own id. Otherwise the page they moved to is used,
    // and without one the old id, which still opens the messages they left.
    this.#chat.openChat({ peerId: (!isHere && this.#pages.get(peerId)) || peerId, name });
  }

  readonly notifications = {
    newEveryOneChatMessage: ({ message }) => {
      const conversation = { channel: "EveryOne" } as const;
      this.#received(conversation, this.#publicMessage(message), {
        kind: "chat_everyone",
        told: "sent a message to everyone: ",
        title: "Message from public chat",
        open: () => this.#chat.openEveryOnePanel(),
      });
    },
    newGroupChatMessage: ({ message }) => {
      const conversation = { channel: "GroupOne" } as const;
      // A webinar's panelists use the group channel, so only the wording differs.
      const readers = this.#session.Event_mode === EventKind.Webinar ? "panelist" : "group";
      this.#received(conversation, this.#publicMessage(message), {
        kind: "chat_group",
        told: `sent a message to ${readers}: `,
        title: `Message from ${readers} chat`,
        open: () => this.#chat.openGroupOnePanel(),
      });
    },
    newPrivateChatMessage: ({ message }) => {
      const peerId = message.srcId;
      this.#received({ channel: "Personal", peerId }, this.#privateMessage(message), {
        kind: "chat_private",
        told: "messaged you in private: ",
        title: "Private message",
        // The click may come long after the message, when the sender is on another page, so the id
        // is looked up then.
        open: () => this.#openTalk(peerId, message.userName),
      });
    },
    privateChatGoesOn: ({ former, peerId }) => {
      // The lookup in #openTalk takes a single step, so each former id needs its own entry that
      // leads straight to the newest page.
      for (const id of former) {
        this.#pages.set(id, peerId);
        this.#chat.goOn(id, peerId);
        // Queue entries are changed in place. A message whose request is under way is then also
        // listed under the new id, as #sent reads the conversation after the answer.
        for (const { conversation } of this.unsentMessages)
          if (conversation.peerId === id) conversation.peerId = peerId;
      }
    },
  } satisfies NotificationHandlers;

  applySnapshot({ chatFrom, ...messages }: RoomSnapshot) {
    const chat = this.#chat;
    const before = [chat.chatMessages, chat.groupchatMessages, ...Object.values(chat.chatPriMessages)];
    const isBack = this.#session.status === "reconnecting";
    // After a broken line, the newest message of the old lists is the limit: with last ones at 5
    // and 9, what was sent after 9 is unread. Empty lists give 0, so others' messages all count.
    // On a first join the limit is Infinity and nothing does. This must be read before the lists
    // are replaced.
    this.#lastSeenAt = isBack ? Math.max(0, ...before.map((list) => list?.at(-1)?.timestamp ?? 0)) : Infinity;
    Object.assign(chat, { chatMessages: [], groupchatMessages: [], chatPriMessages: {} });
    this.#takeEarlier(messages);
    if (chatFrom) void this.#loadEarlier(chatFrom);
  }

  /** Loads earlier messages. Long chats come in parts, the last one first. */
  async #loadEarlier(before: number): Promise<void> {
    // The list itself marks this join. Another snapshot puts a new array in its place, and a late
    // reply to the old one is then dropped instead of being added twice.
    const { chatMessages: list } = this.#chat;
    const reply = await this.#socket.requestUntilAnswered("getEarlierMessages", { before });
    if (!reply || list !== this.#chat.chatMessages) return; // a later join has loaded them again
    this.#takeEarlier(reply.data);
    if (reply.data.chatFrom) await this.#loadEarlier(reply.data.chatFrom);
  }

  #takeEarlier({ chatMessages = [], groupchatMessages = [], chatPriMessages = [] }: RoomSnapshot) {
    const read = (message: ReceivedPublicMessage) => this.#publicMessage(message);
    this.#take({ channel: "EveryOne" }, chatMessages.map(read));
    this.#take({ channel: "GroupOne" }, groupchatMessages.map(read));
    // Private messages come in one list for all people and are put in front one at a time. Going
    // backwards keeps their order: 3, 2, 1 put in front gives 1, 2, 3.
    for (const message of chatPriMessages.toReversed()) {
      // The conversation is named after the other person, who is the receiver of my own messages.
      const peerId = message.srcId === this.#session.ME_me?.id ? message.destId : message.srcId;
      this.#take({ channel: "Personal", peerId }, [this.#privateMessage(message)]);
    }
  }

  #take(conversation: Conversation, messages: readonly ChatMessage[]) {
    // In front, so that messages which arrived while earlier parts were loading stay behind them.
    this.#chat.messagesOf(conversation).unshift(...messages);
    if (this.#chat.isInView(conversation)) return;
    for (const { timestamp, isCurrentUserMsg } of messages)
      if (!isCurrentUserMsg && timestamp > this.#lastSeenAt) this.#chat.addUnread(conversation);
  }

  /** Only called on leaving: a lost connection keeps drafts, open windows and unsent messages. */
  forget() {
    this.unsentMessages = [];
    this.#pages.clear();
    this.#chat.clearChats();
  }

  keep(): KeptChat {
    return { unsentMessages: this.unsentMessages, draftTexts: this.#chat.draftTexts };
  }

  restore({ unsentMessages = [], draftTexts = [] }: Partial<KeptChat>) {
    // Nothing is sent yet; the queue starts when the room is entered.
    this.unsentMessages = unsentMessages;
    this.#chat.draftTexts = draftTexts;
  }

  async sendChatMessage(to: Conversation, written: Written) {
    // The group is fixed now. If the writer changes groups before the message leaves, it still
    // names the one it was written for.
    const conversation = { groupId: this.chatGroupId, ...to };
    this.unsentMessages = [...this.unsentMessages, { id: crypto.randomUUID(), conversation, written }];
    // If a loop is running already, this returns at once and that loop takes the message in its
    // turn.
    await this.#sendAll();
  }

  async #sendAll() {
    if (this.#isSending) return;
    this.#isSending = true;
    // Reads the queue anew each time, as messages may be added during a request.
    for (let next = this.unsentMessages[0]; next; next = this.unsentMessages[0]) {
      if (this.#session.status !== "connected") break;
      try {
        const { sentAt } = await this.#request(next);
        this.#sent(next, sentAt);
      } catch (error) {
        if (codeOf(error) === "NO_ANSWER") continue; // sent twice, it arrives once
        if (isLost(error)) break; // goes on after the next join
        this.#refused(next, error);
      }
      // Reached when the message was accepted or refused. After a missing answer or a lost
      // connection it stays first in the queue.
      this.unsentMessages = this.unsentMessages.slice(1);
    }
    this.#isSending = false;
  }

  #request({ id, conversation, written }: Unsent) {
    const { type, ...content } = written;
    const { fileName, ...rest } = content;
    // Without a file name the key is left out altogether instead of being sent as undefined.
    const message = { id, ...rest, ...(fileName !== undefined && { fileName }) };
    if (conversation.channel === "EveryOne")
      return this.#socket.request("sendEveryOneMessage", { message: { ...message, type } });
    if (conversation.channel === "GroupOne")
      return this.#socket.request("sendGroupMessage", { message: { ...message, type }, groupId: conversation.groupId });
    // Private messages know three kinds only: a "pdf" goes out as "file", while "text" and "image"
    // stay.
    const textType = type === "text" || type === "image" ? type : "file";
    return this.#socket.request("sendPrivateMessage", {
      message: { ...message, textType, destId: conversation.peerId ?? "" },
    });
  }

  #sent({ id, conversation, written }: Unsent, timestamp: number) {
    const { ME_me: me, isHostOrCoHost: isByHost } = this.#session;
    const list = this.#chat.messagesOf(conversation);
    // The message may be there already, when a try without an answer had arrived and a snapshot
    // brought it back. The time is the room's, not this device's clock.
    if (!list.some((message) => message.id === id))
      list.push({ id, ...written, userName: me?.displayName ?? "", isByHost, isCurrentUserMsg: true, timestamp });
  }

  /** Puts a message back where it was written, as it can't be sent. */
  #refused({ conversation, written }: Unsent, error: unknown) {
    this.#toast.toast(escapeMarkup(reasonOf(error, "Your message could not be sent")), ToastKind.Danger, 5000);
    const draft = this.#chat.draftOf(conversation);
    // Only text can go back into the draft, together with what was typed there since. For other
    // messages the toast is the only trace.
    if (written.type === "text") draft.text = putBack(written.text, draft.text);
  }

  #received(
    conversation: Conversation,
    message: ChatMessage,
    notice: { kind: NotificationType; told: string; title: string; open: () => void },
  ) {
    const list = this.#chat.messagesOf(conversation);
    // A repeat is neither counted nor told again.
    if (list.some(({ id }) => id === message.id)) return;
    list.push(message);
    const isSeen = this.#chat.isInView(conversation);
    // Counted before the return below, so a team event's chat shows its number although no notice
    // appears.
    if (!isSeen) this.#chat.addUnread(conversation);
    if (conversation.channel === "EveryOne" && isTeamEvent(this.#session.ME_event ?? {})) return; // players aren't told
    const preview = chatNotificationPreview(message);
    this.#toast.notifySystem(notice.title, `${message.userName} : ${preview}`);
    const isTalk = isSeen && conversation.channel === "Personal"; // a sound would only disturb them
    if (!isTalk) this.#notices.playNotificationAudio();
    if (isSeen) return;

    // Escaped for the toast and the history, which show markup. The system's notification above
    // gets the preview as it is.
    const text = `${writerOf(message)} ${notice.told}${escapeMarkup(preview)}`;
    const open = isMobileWebBrowser ? () => void this.#askForApp() : notice.open;
    // The peer id lets ChatService remove the notice once the chat is read, and change it when the
    // sender moves to another page.
    this.#toast.pushToHistory(text, "green", notice.kind, open, conversation.peerId);
    this.#toast.toast(text, ToastKind.Info, 15_000, () => {
      if (!isMobileWebBrowser) notice.open();
      else
        this.#toast.toast(
          "You're joining from a mobile browser. Please download the Vimo app to use chat.",
          ToastKind.Info,
          5000,
        );
    });
  }

  /** Offers the phone app, as a phone's browser has no chats. */
  async #askForApp() {
    // Loaded on the first click, so other visitors don't download the dialog.
    const { MobileNotice } = await import("../core/dialogs/mobile-notice.ts");
    openOnce(this.#session.dialog, MobileNotice, {
      id: "mobile-notice",
      width: "400px",
      role: "alertdialog",
      ariaLabel: "Not available on mobile web",
    });
  }

  /**
   * The sender's id is only used to tell whether the message is mine and is not kept in the
   * result.
   */
  #publicMessage({ srcId, sentAt, ...message }: ReceivedPublicMessage): ChatMessage {
    return { ...message, isCurrentUserMsg: srcId === this.#session.ME_me?.id, timestamp: sentAt };
  }

  /**
   * Turns textType into type, so that private and public messages have one shape from here on.
   */
  #privateMessage({ textType, srcId, destId: _, sentAt, ...message }: ReceivedPrivateMessage): ChatMessage {
    return { ...message, type: textType, isCurrentUserMsg: srcId === this.#session.ME_me?.id, timestamp: sentAt };
  }
}
