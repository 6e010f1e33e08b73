/*
 * Supplies the bar's template with captions, switch rows and actions. It keeps no state of its
 * own: the rows and getters read the room client whenever they are asked, so the bar follows
 * changes of role or mode. Actions go back to the same client, except that closing a panel goes to
 * the side panel directly.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatBadge } from "@angular/material/badge";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { MatTooltip } from "@angular/material/tooltip";
import { SidePanel } from "../../room/client/side-panel.ts";
import { RoomClient } from "../../room/room-client.ts";
import { Named } from "../../core/look/named.ts";
import { BoardActions } from "../board-actions.ts";

/** The bar above the board: what I may do with it as a whole. */
@Component({
  selector: "board-bar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatBadge, MatButton, MatIcon, MatIconButton, MatMenu, MatMenuItem, MatMenuTrigger, MatTooltip, Named],
  templateUrl: "./board-bar.html",
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 4px;
      min-height: 40px;
    }
    .notice {
      color: var(--vimo-warning);
    }
    .vimo-danger {
      margin-left: var(--vimo-space-2);
    }
    /* It may stand in a line of its own. */
    @media (max-width: 819px) {
      .vimo-danger {
        margin-left: 0;
      }
    }
    /* All of a host's buttons have room in a phone of 360. */
    @media (max-width: 389px) {
      :host {
        gap: 0;
        --mat-icon-button-state-layer-size: 36px;
      }
    }
  `,
})
export class BoardBar {
  readonly msService = inject(RoomClient);
  readonly actions = inject(BoardActions);
  /**
   * A template can't reach a # field, so this one serves the class alone.
   */
  readonly #panel = inject(SidePanel);

  /**
   * Reading and toggling are functions because plain values would freeze at what they were when
   * the component was built.
   */
  readonly settingsRows = [
    {
      caption: "Allow to post questions",
      isOn: () => this.msService._whiteBoardAllowQuestionToPost,
      // Takes an object with the wanted value under checked, unlike lockLobby below, which takes
      // the bare boolean.
      toggle: () => this.msService.toggleAllowQuestions({ checked: !this.msService._whiteBoardAllowQuestionToPost }),
    },
    {
      caption: "Auto admit attendees",
      // The caption says the opposite of the flag: with ME_lockLobby true the row is off, and
      // toggling it asks for false.
      isOn: () => !this.msService.ME_lockLobby,
      toggle: () => this.msService.lockLobby(!this.msService.ME_lockLobby),
    },
  ];

  /**
   * With the chat shown, "chat" closes the board's panel, while "req" opens the requests.
   */
  togglePanel(tab: "chat" | "req") {
    if (this.msService.isBoardPanelShown(tab)) this.#panel.close("board");
    else this.msService.openMsgRequestPanel(tab);
  }

  get leads() {
    return this.msService.isHostOrCoHost;
  }

  /**
   * Undefined as long as ME_me is not set.
   */
  get role() {
    return this.msService.ME_me?.whiteBoardRole;
  }

  /**
   * The transparent mode is tested first, then the role: outside that mode a host or co-host reads
   * "End board" and others read "Leave board".
   */
  get endCaption() {
    if (this.msService._transparentWb) return this.leads ? "End Annotate Whiteboard" : "Stop Annotate Whiteboard";
    return this.leads ? "End board" : "Leave board";
  }
}
