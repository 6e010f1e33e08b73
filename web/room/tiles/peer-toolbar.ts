/*
 * Holds what the buttons on a person's tile need: whether to offer chat and a menu, the camera's
 * sign, and events for what the tile itself must do, such as volume or full screen. The getters
 * read the room afresh at each check and keep no copy, and they share their rules with the menu,
 * so that a button and the menu's lines agree.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatMenuTrigger } from "@angular/material/menu";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { leads } from "../../../protocol/room/rules.ts";
import { ChatService } from "../../chat/chat-service.ts";
import { AppState } from "../../core/app-state.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { WebinarService } from "../../webinar/webinar-service.ts";
import { RoomClient } from "../room-client.ts";
import { PeerActions } from "./peer-actions.ts";
import { cameraState } from "./peer-indicators.ts";
import { canChat, peerMenuLines } from "./peer-menu-lines.ts";
import { PeerMenu } from "./peer-menu.ts";

/** The buttons of a person's tile, while it is pointed at or has the focus. */
@Component({
  selector: "peer-toolbar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatMenuTrigger, PeerMenu],
  templateUrl: "./peer-toolbar.html",
  styleUrl: "./peer-toolbar.css",
})
export class PeerToolbar {
  readonly roomClient = inject(RoomClient);
  readonly appState = inject(AppState);
  readonly chatService = inject(ChatService);
  readonly actions = inject(PeerActions);
  readonly #webinar = inject(WebinarService);

  @Input({ required: true }) peer!: PeerRecord;
  @Input() hasVolume = false;
  /** How loud this page plays them, from 0 to 1. */
  @Input() volume = 0.8;
  @Input() bInviteOptionVisible = false;
  @Input() isStagePeer = false;
  @Input() canFullScreen = false;
  @Output() readonly volumeChange = new EventEmitter<number>();
  @Output() readonly toggleScore = new EventEmitter<void>();
  @Output() readonly toggleVideo = new EventEmitter<boolean>();
  @Output() readonly fullScreen = new EventEmitter<Event>();

  /**
   * The webinar's participants panel counts as the open list of attendees, so their camera signs
   * come and go with it.
   */
  get camera() {
    return cameraState(this.roomClient, this.peer, this.#webinar.isShowParticipants);
  }

  /**
   * Narrower than the shared rule: on a small view the button goes, while the menu's own line may
   * still offer the chat.
   */
  get canChat() {
    return this.appState.isDesktopView && canChat(this.roomClient, this.peer);
  }

  get hasMenu() {
    const { ME_me: me, GS_myGroupId, Event_mode } = this.roomClient;
    // Without my own record there is no role to judge by, so there is no menu.
    if (!me || !this.#offersAnything) return false;
    const canOpen = leads(me) || (this.bInviteOptionVisible && GS_myGroupId !== null) || this.peer.iGroupId !== null;
    if (Event_mode !== EventKind.Webinar) return canOpen;
    // A webinar is stricter. For example, a co-host gets no menu for somebody whose chat is
    // hidden, while the host still does, and in a phone's browser nobody does.
    return canOpen && !isMobileWebBrowser && (me.isHost || !this.peer.isWebinarChatHide);
  }

  /** Whether the menu has any lines. On phones it may have none, as they have no private messages. */
  get #offersAnything() {
    const { roomClient: room, peer, bInviteOptionVisible, isStagePeer } = this;
    const { enablePublicChat } = this.#webinar;
    const state = { room, peer, bInviteOptionVisible, isStagePeer, enablePublicChat };
    // The chat rule is asked first as it is cheap and settles most cases. Otherwise the whole list
    // is filtered, and an empty result hides the menu button.
    return canChat(room, peer) || peerMenuLines(state).length > 0;
  }
}
