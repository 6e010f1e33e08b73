import { CdkTextareaAutosize } from "@angular/cdk/text-field";
import {
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  inject,
  Input,
  type OnInit,
  ViewChild,
} from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatIconButton } from "@angular/material/button";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { EventKind } from "../../protocol/enumerations.ts";
import { chatFileRules } from "../../protocol/rest/chat-files.ts";
import { openQuestion } from "../core/dialogs/open-dialog.ts";
import { EndInView } from "../core/end-in-view.ts";
import { AppEnvironment } from "../core/environment.ts";
import { textFields } from "../core/keys.ts";
import { Avatar } from "../core/look/avatar.ts";
import { FileName } from "../core/look/file-name.ts";
import { reasonOf } from "../core/rest/remote.ts";
import { smallerPicture } from "../core/smaller-picture.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { RoomClient } from "../room/room-client.ts";
import { fileTypeOf, mostFiles, refusalOf, sizeLabel } from "./chat-attachment-rules.ts";
import type { ChatDraft } from "./chat-draft.ts";
import { ChatFileRemote } from "./chat-file-remote.ts";
import { isSameConversation } from "./chat-message.ts";
import { ChatService, type OpenChat } from "./chat-service.ts";
import { EmojiPanel } from "./emoji-panel.ts";
import { GifPanel } from "./gif-panel.ts";
import { GifSearch } from "./gif-search.ts";
import { MessageBubble } from "./message-bubble.ts";
import { FindUrlLink } from "./message-links.ts";
import { TimeAgoPipe } from "../core/dates/time-ago.ts";
import { Named } from "../core/look/named.ts";

const page = 200;
/** Indexes of the colours for names beside a game, without the yellow one. */
const colours = [0, 1, 2, 3, 4, 7, 5];

/** A photo as light as a screen can show it: everybody loads it over the line that carries the voices. */
async function lighter(original: File) {
  const { name, type } = original;
  if (type !== "image/jpeg") return original;
  const photo = await smallerPicture(original).catch(() => null);
  return photo && photo.file.size < original.size ? new File([photo.file], name, { type }) : original;
}

/** One conversation: with everyone, with my group, or with one person. */
@Component({
  selector: "chat-window",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    Avatar,
    CdkTextareaAutosize,
    EmojiPanel,
    EndInView,
    FileName,
    FindUrlLink,
    FormsModule,
    GifPanel,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatIcon,
    MatIconButton,
    MatTooltip,
    Named,
    MessageBubble,
    TimeAgoPipe,
  ],
  templateUrl: "./chat-window.html",
  styleUrl: "./chat-window.css",
  host: {
    class: "panel",
    role: "complementary",
    "[attr.aria-label]": "conversation.title",
    "(keydown.escape)": "closeExtra($event)",
    "(dragover)": "onDragOver($event)",
    "(drop)": "onDrop($event)",
  },
})
export class ChatWindow implements OnInit {
  readonly chatService = inject(ChatService);
  readonly roomClient = inject(RoomClient);
  readonly gifs = inject(GifSearch);
  readonly #files = inject(ChatFileRemote);
  readonly #dialog = inject(MatDialog);
  readonly #toast = inject(ToastService);

  @Input({ required: true }) conversation!: OpenChat;

  @ViewChild(EndInView) list?: EndInView;
  @ViewChild("input") input?: ElementRef<HTMLTextAreaElement>;

  readonly mostFiles = mostFiles;
  readonly sizeLabel = sizeLabel;
  extra: "emoji" | "gif" | null = null;
  /** How many messages are drawn, from the end. More are when one scrolls back. */
  drawn = page;

  ngOnInit() {
    void this.gifs.loadGIFCategories().catch(this.roomClient.handleError);
    this.focus();
  }

  get draft() {
    return this.chatService.draftOf(this.conversation);
  }

  /** The people who read this chat. */
  get readers() {
    const { channel, title } = this.conversation;
    return {
      EveryOne: "everyone",
      GroupOne: this.hasTabs ? "the host and the presenters" : "your group",
      Personal: title,
    }[channel];
  }

  /** The same, for the window's header. */
  get audience() {
    const group = this.hasTabs ? "host and presenters" : "all Group Members";
    return { EveryOne: "all participants", GroupOne: group, Personal: "the two of you" }[this.conversation.channel];
  }

  /** Whether it only takes short lines and no files, as beside a game many people write at once. */
  get isPlain() {
    return this.roomClient.isGamingTournamentEvent && this.conversation.channel === "EveryOne";
  }

  /** The colour of a name, by the index of the message. */
  colourOf(index: number) {
    const place = Math.max(0, this.messages.length - this.drawn) + index;
    return `var(--vimo-avatar-${String(colours[place % colours.length])})`;
  }

  get hasTabs() {
    return this.#tab !== undefined;
  }

  get #tab() {
    return this.chatService.tabs.find(({ channel }) => channel === this.conversation.channel);
  }

  fold() {
    this.chatService.fold(this.conversation);
    this.focus();
  }

  get messages() {
    return this.chatService.messagesOf(this.conversation);
  }

  get unsent() {
    return this.roomClient.unsentMessages.filter(({ conversation }) =>
      isSameConversation(conversation, this.conversation),
    );
  }

  /** Why I can't write here, or empty. */
  get obstacle() {
    const isBanned = this.conversation.channel === "EveryOne" && this.roomClient.ME_me?.isChatBannedByHost;
    return isBanned ? "The host has banned you from the public chat." : (this.#tab?.obstacle ?? "");
  }

  scrolledTo(place: number) {
    if (place <= 0 && this.drawn < this.messages.length) this.drawn += page;
  }

  /** Lets its user write here, unless they have gone on to another field meanwhile, such as the search for GIFs. */
  focus() {
    const before = document.activeElement;
    setTimeout(() => {
      const { activeElement: now } = document;
      if (now === before || !now?.matches(textFields)) this.input?.nativeElement.focus();
    }, 100);
  }

  toggle(extra: "emoji" | "gif") {
    this.extra = this.extra === extra ? null : extra;
  }

  closeExtra(event: Event) {
    if (!this.extra) return;
    event.stopPropagation();
    this.extra = null;
    this.focus();
  }

  /** Puts an emoji where the cursor was. */
  addEmoji(emoji: string) {
    const field = this.input?.nativeElement;
    if (!field) return;
    field.setRangeText(emoji, field.selectionStart, field.selectionEnd, "end");
    this.draft.text = field.value;
    this.focus();
  }

  async sendGif(address: string) {
    this.extra = null;
    this.list?.toEnd();
    if (!this.obstacle)
      await this.roomClient.sendChatMessage(this.conversation, {
        text: address,
        fileContentType: "gif",
        type: "image",
      });
  }

  /** Sends the text at once, and then files one after the other. What can't be sent stays in the window. */
  async send(event?: Event) {
    event?.preventDefault();
    const { draft } = this;
    if (this.obstacle) return;
    this.extra = null;
    const conversation = { ...this.conversation, groupId: this.roomClient.chatGroupId };
    const text = draft.text.trim();
    draft.text = "";
    if (this.input) this.input.nativeElement.value = ""; // the binding misses what is typed and sent within one redraw
    this.focus(); // now, as the user may be elsewhere once the files are sent
    this.list?.toEnd();
    if (text) void this.roomClient.sendChatMessage(conversation, { text, fileContentType: "nothing", type: "text" });
    for (const item of draft.previewFiles) item.to ??= conversation;
    if (!draft.isUploading) await this.#sendFiles(draft);
  }

  async #sendFiles(draft: ChatDraft) {
    /** The event was left meanwhile, and the next one has other people. */
    const isGone = () => ![...this.chatService.drafts.values()].includes(draft);
    const next = () => draft.previewFiles.find(({ to }) => to);
    draft.isUploading = true;
    try {
      for (let item = next(); item?.to; item = next()) {
        const { to } = item;
        const file = await lighter(item.file);
        if (isGone()) return;
        const name = await this.#files.everyOneImgUpload(file, to);
        if (isGone()) return;
        draft.remove(item);
        const fileContentType = file.type || "application/octet-stream";
        void this.roomClient.sendChatMessage(to, {
          text: name,
          fileContentType,
          type: fileTypeOf(file.name),
          fileName: file.name,
        });
      }
    } catch (error) {
      for (const item of draft.previewFiles) item.to = null;
      if (!isGone())
        this.#toast.toast(reasonOf(error, "The file could not be sent. Try again"), ToastKind.Danger, 5000);
    } finally {
      draft.isUploading = false;
    }
  }

  /** Lets files be dropped anywhere on an open chat. */
  onDragOver(event: DragEvent) {
    const isOpen = !this.conversation.collapse && !this.isPlain && !this.obstacle;
    if (isOpen && event.dataTransfer?.types.includes("Files")) event.preventDefault();
  }

  onDrop(event: DragEvent) {
    this.onDragOver(event);
    if (event.defaultPrevented) this.#attach([...(event.dataTransfer?.files ?? [])]);
  }

  onFileChanged(event: Event) {
    const chooser = event.target as HTMLInputElement;
    this.#attach([...(chooser.files ?? [])]);
    chooser.value = "";
  }

  onPaste(event: ClipboardEvent) {
    const files = [...(event.clipboardData?.files ?? [])].filter((file) => file.type.startsWith("image/"));
    // Cells of a spreadsheet and text from a word processor bring a picture of themselves: their words are pasted.
    if (!files.length || this.isPlain || hasWords(event.clipboardData?.getData("text/html") ?? "")) return;
    event.preventDefault();
    this.#attach(files);
  }

  #attach(files: File[]) {
    const isRestricted = AppEnvironment.enableChatFileRestrictions || this.roomClient.Event_mode === EventKind.Webinar;
    for (const file of files) {
      if (this.draft.previewFiles.length >= mostFiles) {
        this.#toast.toast("Too many files selected. Limit is 10.", ToastKind.Danger, 5000);
        return;
      }
      const refusal = refusalOf(file, isRestricted);
      if (refusal) void this.#refuse(refusal);
      else this.draft.add(file);
    }
    this.extra = null;
    this.focus();
  }

  async #refuse(name: "chat" | "chatSize" | "chatFileType") {
    const { DeleteConfirmationDialog } = await import("../core/dialogs/delete-confirmation-dialog.ts");
    const data = name === "chatFileType" ? { name, more: `${chatFileRules.extensions.join(", ")}.` } : { name };
    openQuestion(this.#dialog, DeleteConfirmationDialog, data);
  }
}

/** Whether copied markup says anything. That of a picture alone has none. */
const hasWords = (markup: string) =>
  new DOMParser().parseFromString(markup, "text/html").body.textContent.trim() !== "";
