import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import type { ChatChannel } from "../../protocol/rest/chat-files.ts";
import { addLoss } from "../core/losses.ts";
import { ToastService } from "../core/toasts/toast-service.ts";
import { SidePanel } from "../room/client/side-panel.ts";
import { ChatDraft } from "./chat-draft.ts";
import { type ChatMessage, type Conversation, isSameConversation } from "./chat-message.ts";

export interface OpenChat extends Conversation {
  title: string;
  /** Whether only its header shows. */
  collapse: boolean;
}

/** One of several conversations that share a window. */
export interface ChatTab {
  channel: ChatChannel;
  caption: string;
  /** Why nobody can write there now, or empty. */
  obstacle: string;
}

const order: ChatChannel[] = ["EveryOne", "GroupOne", "Personal"];
const mostPrivateChats = 2;
const notices = { EveryOne: "chat_everyone", GroupOne: "chat_group", Personal: "chat_private" } as const;

class ChatFields {
  /** Messages to everyone, to my group, and by the other person's peer id, each in the order in which they came. */
  chatMessages: ChatMessage[] = [];
  groupchatMessages: ChatMessage[] = [];
  chatPriMessages: Partial<Record<string, ChatMessage[]>> = {};
  /** Messages that came while their window was closed. */
  unreadEveryOneCount = 0;
  unreadGroupCount = 0;
  unreadPrivateChatCounts: Partial<Record<string, number>> = {};
  /** Everyone's first, then my group's, then one-to-one chats, oldest first. */
  openChats: OpenChat[] = [];
  /** Whether chats with many people are hidden, as everybody plays alone. They come back as they were. */
  isQuiet = false;
  /** Whether there are groups. Without them their chat is only among a webinar's tabs. */
  hasGroups = true;
  drafts = new Map<string, ChatDraft>();
  /** Pictures that were looked at, by their names on the platform. */
  pictures = new Map<string, Promise<Blob>>();
  /** A webinar's chats with many people, which share a window. */
  tabs: ChatTab[] = [];
}

/** What was written in this room, what is unread, and which chats are open. */
@Service()
export class ChatService extends ChatFields {
  readonly notificationService = inject(ToastService);
  readonly #panel = inject(SidePanel);
  /** Emits a chat that was just opened, and takes the focus. */
  readonly opened = new Subject<Conversation>();

  constructor() {
    super();
    this.#panel.replaced.subscribe((name) => {
      if (name === "chat") this.#makeWay();
    });
    document.addEventListener("visibilitychange", () => this.#see());
    const isUploading = () => [...this.drafts.values()].some((draft) => draft.isUploading);
    addLoss({ text: () => (isUploading() ? "The chat is still sending a file." : null), asks: ["page", "leave"] });
  }

  get shownChats() {
    return this.openChats.filter(({ channel }) => {
      if (channel === "Personal") return true;
      return !this.isQuiet && (channel === "EveryOne" || this.hasGroups || this.#isTab(channel));
    });
  }

  setQuiet(on: boolean) {
    this.isQuiet = on;
    this.#settle();
  }

  setHasGroups(on: boolean) {
    if (on === this.hasGroups) return;
    this.hasGroups = on;
    this.#settle();
  }

  openEveryOnePanel() {
    this.#open({ channel: "EveryOne", title: "Messages", collapse: false });
  }

  openGroupOnePanel() {
    const title = this.#isTab("GroupOne") ? "Messages" : "Group Chat";
    this.#open({ channel: "GroupOne", title, collapse: false });
  }

  /** Opens a chat. A third one with a single person closes the oldest. */
  openChat({ peerId, name }: { peerId: string; name: string }) {
    this.#open({ channel: "Personal", peerId, title: name, collapse: false });
    const [oldest, ...others] = this.openChats.filter(({ channel }) => channel === "Personal");
    if (oldest && others.length >= mostPrivateChats) this.close(oldest);
  }

  openTab(channel: ChatChannel) {
    if (channel === "GroupOne") this.openGroupOnePanel();
    else this.openEveryOnePanel();
  }

  /** Sets the tabs. If the open one is gone, the first takes its place. */
  setTabs(tabs: ChatTab[]) {
    const [first] = tabs;
    const open = this.openChats.find(({ channel }) => this.#isTab(channel));
    this.tabs = tabs;
    if (first && open && !this.#isTab(open.channel)) {
      this.close(open);
      this.openTab(first.channel);
    }
  }

  #isTab = (channel: ChatChannel) => this.tabs.some((tab) => tab.channel === channel);

  #open(chat: OpenChat) {
    if (this.#isTab(chat.channel))
      this.openChats = this.openChats.filter(({ channel }) => channel === chat.channel || !this.#isTab(channel));
    const open = this.chatOf(chat);
    if (open) open.collapse = false;
    else {
      const rank = ({ channel }: OpenChat) => order.indexOf(channel);
      this.openChats = [...this.openChats, chat].sort((a, b) => rank(a) - rank(b));
    }
    this.#panel.show("chat");
    this.#settle();
    this.opened.next(chat);
  }

  closeAll() {
    this.openChats = [];
    this.#settle();
  }

  close(conversation: Conversation) {
    this.openChats = this.openChats.filter((chat) => !isSameConversation(chat, conversation));
    this.#settle();
  }

  fold(chat: OpenChat, collapse = !chat.collapse) {
    chat.collapse = collapse;
    this.#settle();
  }

  /** Puts the first chat into the side panel, unless it is folded or something else is there. */
  #settle() {
    const [first] = this.shownChats;
    if (!first || first.collapse) this.#panel.close("chat");
    else if (!this.#panel.shown) this.#panel.show("chat");
    this.#see();
  }

  /** Marks everything as read that is in view. */
  #see() {
    for (const chat of this.shownChats.filter((one) => this.isInView(one))) {
      this.#countUnread(chat, 0);
      this.notificationService.removeChatNotifications(notices[chat.channel], chat.peerId);
    }
  }

  /** Makes room in the side panel. The bar brings everyone's chat back; others stay folded. */
  #makeWay() {
    const [first] = this.shownChats;
    if (first?.channel === "EveryOne") this.close(first);
    else if (first) first.collapse = true;
  }

  chatOf(conversation: Conversation) {
    return this.openChats.find((chat) => isSameConversation(chat, conversation));
  }

  /** Whether a chat is open and unfolded, and the page is in front. */
  isInView(conversation: Conversation) {
    return !document.hidden && this.shownChats.some((chat) => isSameConversation(chat, conversation) && !chat.collapse);
  }

  messagesOf({ channel, peerId = "" }: Conversation) {
    if (channel === "EveryOne") return this.chatMessages;
    if (channel === "GroupOne") return this.groupchatMessages;
    return (this.chatPriMessages[peerId] ??= []);
  }

  draftOf({ channel, peerId = "" }: Conversation) {
    const draft = this.drafts.get(channel + peerId) ?? new ChatDraft();
    this.drafts.set(channel + peerId, draft);
    return draft;
  }

  /** Goes on with a private chat on the page where the other one is now, with all that is there already. */
  goOn(former: string, peerId: string) {
    const before = { channel: "Personal", peerId: former } as const;
    const now = { channel: "Personal", peerId } as const;
    const messages = [...this.messagesOf(before), ...this.messagesOf(now)];
    this.chatPriMessages[peerId] = messages.sort((one, other) => one.timestamp - other.timestamp);
    this.chatPriMessages[former] = [];
    this.#countUnread(now, this.unreadOf(before) + this.unreadOf(now));
    this.#countUnread(before, 0);
    for (const item of this.notificationService.groupNotifications)
      if (item.notificationType === "chat_private" && item.srcPeerId === former) item.srcPeerId = peerId;
    const [earlier, present] = [this.draftOf(before), this.draftOf(now)];
    const [draft, other] = present.isUploading ? [present, earlier] : [earlier, present]; // what sends files stays
    draft.goOn(other, peerId);
    this.drafts.set(now.channel + peerId, draft);
    this.drafts.delete(before.channel + former);
    const open = this.chatOf(before);
    if (open && this.chatOf(now)) this.close(open);
    else if (open) open.peerId = peerId;
    this.#see();
  }

  /** All texts that were typed and not sent. */
  get draftTexts() {
    return [...this.drafts].flatMap(([conversation, { text }]): [string, string][] =>
      text ? [[conversation, text]] : [],
    );
  }

  set draftTexts(texts) {
    this.drafts = new Map(
      texts.map(([conversation, text]) => [conversation, Object.assign(new ChatDraft(), { text })]),
    );
  }

  unreadOf({ channel, peerId = "" }: Conversation) {
    if (channel === "EveryOne") return this.unreadEveryOneCount;
    if (channel === "GroupOne") return this.unreadGroupCount;
    return this.unreadPrivateChatCounts[peerId] ?? 0;
  }

  addUnread(conversation: Conversation) {
    this.#countUnread(conversation, this.unreadOf(conversation) + 1);
  }

  #countUnread({ channel, peerId = "" }: Conversation, count: number) {
    if (channel === "EveryOne") this.unreadEveryOneCount = count;
    else if (channel === "GroupOne") this.unreadGroupCount = count;
    else this.unreadPrivateChatCounts[peerId] = count;
  }

  clearChats() {
    for (const draft of this.drafts.values()) draft.empty();
    Object.assign(this, new ChatFields());
    this.#settle();
  }
}
