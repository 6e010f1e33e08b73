/*
 * Shows the room's four reactions as counts, and lets hosts and co-hosts look behind them. One
 * table ties each reaction to the room's members for its count, its flag on a person and its
 * clearing, so the template and the methods work for any row without a case of their own. A press
 * on a count sets the opened row and the element the popup hangs on, and the popup then lists the
 * people with that flag. Clearing goes through a confirmation before the room is asked.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { reactionName } from "../../../protocol/room/reactions.ts";
import {
  type DeleteConfirmationData,
  DeleteConfirmationDialog,
} from "../../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { BarPopup } from "../control-bar/bar-popup.ts";
import { RoomClient } from "../room-client.ts";

/**
 * The strings are names of members of the room client and of a person, looked up as room[count],
 * person[flag] and room[clear](). The const assertion keeps them as literal types, so a misspelt
 * or renamed member fails to compile. The order here is the order on screen.
 */
const reactions = [
  {
    emoji: "✋",
    count: "raiseHandCount",
    flag: "isRaiseHand",
    clear: "lowerAllHands",
    question: "clearAllRaiseHand",
  },
  {
    emoji: "👋",
    count: "waveHandCount",
    flag: "isWaveHand",
    clear: "lowerAllWaveHands",
    question: "clearAllWaveHand",
  },
  {
    emoji: "👍",
    count: "upVoteCount",
    flag: "isUpVote",
    clear: "lowerAllUpVotes",
    question: "clearAllUpVote",
  },
  {
    emoji: "👎",
    count: "downVoteCount",
    flag: "isDownVote",
    clear: "lowerAllDownVotes",
    question: "clearAllDownVote",
  },
] as const;
type Reaction = (typeof reactions)[number];

/** How many people raise a hand, wave or vote. Hosts also see who, and can clear it. */
@Component({
  selector: "reaction-menus",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Avatar, BarPopup, MatButton, MatIcon],
  styleUrl: "./reaction-menus.css",
  host: { "[class.isUsed]": "hasReactions" },
  template: `
    @for (reaction of reactions; track reaction.flag) {
      @if (room[reaction.count]; as count) {
        @if (leads) {
          <button
            #button
            class="reaction"
            [attr.aria-expanded]="opened === reaction"
            [attr.aria-label]="nameOf(reaction) + ': ' + count"
            (click)="open(reaction, button)"
          >
            <i class="emoji">{{ reaction.emoji }}</i>
            ({{ count }}/{{ total }})
            <mat-icon>keyboard_arrow_up</mat-icon>
          </button>
        } @else {
          <span class="reaction" role="img" [attr.aria-label]="nameOf(reaction) + ': ' + count">
            <i class="emoji">{{ reaction.emoji }}</i>
            ({{ count }}/{{ total }})
          </span>
        }
      }
    }
    @if (leads && hasReactions) {
      <button matButton class="vimo-small all" (click)="clearAllReactions()">Clear all</button>
    }

    <bar-popup
      [origin]="origin"
      [isOpen]="opened !== null && room[opened.count] > 0"
      [label]="opened ? nameOf(opened) : ''"
      (closed)="opened = null"
    >
      <ng-template>
        @if (opened; as reaction) {
          <header>
            <i class="emoji">{{ reaction.emoji }}</i>
            <h2 class="grow">{{ nameOf(reaction) }}</h2>
            <button matButton class="vimo-small" (click)="clear(reaction)">Clear all</button>
          </header>
          <ul>
            @for (person of peopleWith(reaction); track person.id) {
              <li>
                <app-avatar class="s32" [name]="person.displayName" /><span class="cut">{{ person.displayName }}</span>
              </li>
            }
          </ul>
        }
      </ng-template>
    </bar-popup>
  `,
})
export class ReactionMenus {
  readonly room = inject(RoomClient);
  readonly #dialog = inject(MatDialog);
  readonly reactions = reactions;

  opened: Reaction | null = null;
  /**
   * Has no value until the first press, so it may only be relied on while a menu is open.
   */
  origin!: HTMLElement;

  get leads() {
    return this.room.isHostOrCoHost;
  }

  get hasReactions() {
    return reactions.some(({ count }) => this.room[count] > 0);
  }

  /** The number of people in groups, as the others still wait. */
  get total() {
    return this.room.GS_groupedPeers.length + (this.room.GS_myGroupId ? 1 : 0);
  }

  nameOf({ flag }: Reaction) {
    return reactionName(flag, this.room.Event_mode, "all");
  }

  peopleWith({ flag }: Reaction) {
    const { ME_me: me, PS_peers } = this.room;
    const people = (me ? [me, ...PS_peers] : PS_peers).filter((person) => person[flag]);
    // Raised hands are listed by their turn, lowest first. The other reactions keep the order of
    // the peers.
    return flag === "isRaiseHand" ? people.sort((a, b) => this.room.turnOf(a) - this.room.turnOf(b)) : people;
  }

  /** Opens a menu, or closes it if it is open. */
  open(reaction: Reaction, button: HTMLElement) {
    // Comparing by identity is enough, as the rows are constant objects that are never copied.
    this.opened = this.opened === reaction ? null : reaction;
    this.origin = button;
  }

  async clear({ question, clear }: Reaction) {
    // The call is made on the room itself, so the method keeps its "this". A refusal ends here
    // without a request.
    if (await this.#confirms(question)) await this.room[clear]();
  }

  async clearAllReactions() {
    if (await this.#confirms("clearAllReaction")) await this.room.clearAllReactions();
  }

  async #confirms(name: DeleteConfirmationData["name"]) {
    // Who doesn't lead gets false at once, and no dialog opens.
    return this.leads && (await saysYes(this.#dialog, DeleteConfirmationDialog, { name }));
  }
}
