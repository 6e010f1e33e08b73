import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { Named } from "../../core/look/named.ts";
import { RoomClient } from "../room-client.ts";

/** My hand, my wave and my vote: each is on until I take it back. */
@Component({
  selector: "reactions-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Named],
  styles: `
    :host {
      display: flex;
      gap: var(--vimo-space-2);
    }
    button {
      width: 52px;
      height: 52px;
      border: 0;
      border-radius: 50%;
      background: var(--mat-sys-surface-container-high);
      font-size: 24px;
      cursor: pointer;
      transition: transform var(--vimo-fast) var(--vimo-ease);
    }
    button:hover {
      transform: scale(1.1);
    }
    button[aria-pressed="true"] {
      background: var(--mat-sys-primary);
    }
  `,
  template: `
    @if (room.ME_me; as me) {
      @for (reaction of reactions; track reaction.emoji) {
        <button
          class="emoji"
          [attr.aria-pressed]="me[reaction.flag]"
          [named]="reaction.name"
          (click)="reaction.set(!me[reaction.flag])"
        >
          {{ reaction.emoji }}
        </button>
      }
    }
  `,
})
export class ReactionsMenu {
  readonly room = inject(RoomClient);
  readonly reactions = [
    {
      emoji: "✋",
      name: "Raise hand",
      flag: "isRaiseHand",
      set: (on: boolean) => (on ? this.room.raiseHand() : this.room.downHand()),
    },
    { emoji: "👋", name: "Wave", flag: "isWaveHand", set: (on: boolean) => this.room.updateWaveHandStatus(on) },
    { emoji: "👍", name: "Up-vote", flag: "isUpVote", set: (on: boolean) => this.room.updateUpVoteStatus(on) },
    { emoji: "👎", name: "Down-vote", flag: "isDownVote", set: (on: boolean) => this.room.updateDownVoteStatus(on) },
  ] as const;
}
