/*
 * Shows a window for each chat that `ChatService` lists, and places it by its index and by what
 * `SidePanel` says is open. The service owns the list and the folding; this component reacts to
 * its `opened` event by making room and moving the focus.
 */
import { ChangeDetectionStrategy, Component, inject, QueryList, ViewChildren } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { isSameConversation } from "./chat-message.ts";
import { SidePanel } from "../room/client/side-panel.ts";
import { ChatService } from "./chat-service.ts";
import { ChatWindow } from "./chat-window.ts";

const hasRoomForOne = "(max-width: 1279px)";

/** The open chats, from right to left. The first is a side panel, the others stand at the room's lower edge. */
@Component({
  selector: "chat-bot",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ChatWindow],
  styleUrl: "./chat-bot.css",
  template: `
    @for (chat of chatService.shownChats; track chat) {
      <chat-window
        [style.--slot]="$index"
        [style.--beside.px]="panel.shown === 'chat' ? 0 : panel.taken"
        [class.folded]="chat.collapse"
        [class.docked]="$index > 0 || panel.shown !== 'chat'"
        [class.covers]="panel.covers"
        [conversation]="chat"
      />
    }
  `,
})
export class ChatBot {
  readonly chatService = inject(ChatService);
  readonly panel = inject(SidePanel);
  @ViewChildren(ChatWindow) windows?: QueryList<ChatWindow>;

  constructor() {
    this.chatService.opened.pipe(takeUntilDestroyed()).subscribe((chat) => {
      const others = this.chatService.openChats.filter((other) => !isSameConversation(other, chat));
      // On narrow screens the opened chat stays unfolded alone; on wider ones the others keep
      // their state.
      if (matchMedia(hasRoomForOne).matches) for (const other of others) this.chatService.fold(other, true);
      // A chat whose window isn't rendered yet is not found here, and gets no focus from this
      // call.
      this.windows?.find(({ conversation }) => isSameConversation(conversation, chat))?.focus();
    });
  }
}
