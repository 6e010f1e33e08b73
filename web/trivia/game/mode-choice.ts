/*
 * Offers the three result modes as switches that behave like radio buttons, and tells how many
 * groups would play. The mode is owned by the parent: a switch emits its mode, and the parent has
 * to pass it back in for the former switch to turn off. The switch of the current mode is
 * disabled, so there is no way to have none chosen, yet it stays focusable. Group counts come
 * straight from the room, so the text and the button for enabling groups follow people as they
 * move.
 */
import { ChangeDetectionStrategy, Component, inject, Input, Output, EventEmitter } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatSlideToggle } from "@angular/material/slide-toggle";
import type { TriviaMode } from "../../../protocol/trivia-phase.ts";
import { RoomClient } from "../../room/room-client.ts";

/**
 * The template tracks entries by mode, so a mode may appear once. The order here is the order on
 * screen.
 */
const modes: { mode: TriviaMode; heading: string; text: string }[] = [
  {
    mode: "Public",
    heading: "Public Trivia",
    text: "Leaderboard results will be visible for all the participants.",
  },
  { mode: "Private", heading: "Private Trivia", text: "Leaderboard results will be visible only to the Host." },
  {
    mode: "Interview",
    heading: "Interview Trivia",
    text: "Right answers and results will be visible only to the Host.",
  },
];

/** Chooses who will see the results. */
@Component({
  selector: "mode-choice",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatSlideToggle],
  template: `
    <button matButton class="back" (click)="back.emit()"><mat-icon>arrow_back</mat-icon>Back to Main menu</button>
    @for (choice of modes; track choice.mode) {
      <section>
        <b>{{ choice.heading }}</b>
        <mat-slide-toggle
          [aria-label]="choice.heading"
          [checked]="mode === choice.mode"
          [disabled]="mode === choice.mode"
          [disabledInteractive]="true"
          (change)="modeChange.emit(choice.mode)"
        />
        <p class="muted">{{ choice.text }}</p>
      </section>
    }
    <p class="groups"><mat-icon>groups</mat-icon>{{ groupsText }}</p>
    @if (playing === 1 && !room.Event_isBreakoutRoomEnabled) {
      <button matButton="tonal" class="enable" (click)="room.enableBreakoutRoom()">Enable groups</button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--vimo-space-3);
    }
    .back,
    .enable {
      align-self: start;
    }
    section {
      display: grid;
      grid-template-columns: 1fr auto;
      gap: var(--vimo-space-1) var(--vimo-space-4);
      align-items: center;
      padding: var(--vimo-space-4);
      border-radius: var(--mat-sys-corner-medium);
      background: var(--mat-sys-surface-container);
    }
    mat-slide-toggle {
      --mat-slide-toggle-disabled-selected-handle-opacity: 1;
      --mat-slide-toggle-disabled-track-opacity: 1;
      --mat-slide-toggle-disabled-selected-track-color: var(--mat-sys-primary);
      --mat-slide-toggle-disabled-selected-handle-color: var(--mat-sys-on-primary);
      grid-row: span 2;
    }
    b {
      font: var(--mat-sys-title-medium);
    }
    .groups {
      display: flex;
      gap: var(--vimo-space-2);
      padding: var(--vimo-space-3) var(--vimo-space-4);
    }
  `,
})
export class ModeChoice {
  readonly room = inject(RoomClient);
  readonly modes = modes;
  /**
   * The initial value merely satisfies the type, as the parent has to bind this input.
   */
  @Input({ required: true }) mode: TriviaMode = "Public";
  /**
   * Emits the wish for a mode. Nothing here changes the mode itself.
   */
  @Output() readonly modeChange = new EventEmitter<TriviaMode>();
  @Output() readonly back = new EventEmitter<void>();

  /** The groups that will play. The host's own doesn't, as they will stand alone. */
  get playing() {
    const { GS_Groups, ME_me } = this.room;
    // A group counts if at least one of its peers is somebody else. With own id "a", the groups
    // [a], [a, b] and [c, d] give 2. An empty group doesn't count, as some() is false for it.
    // Before the own peer is known, each group with anybody in it counts.
    return GS_Groups.filter(({ peers }) => peers.some((id) => id !== ME_me?.id)).length;
  }

  get groupsText() {
    // Zero and more than one are dealt with first, so the texts below are for exactly one group.
    // Which of them is shown depends on whether people can already form groups by themselves. If
    // they can't, the template also offers the button that enables it.
    if (this.playing === 0) return "Nobody is here to play yet.";
    if (this.playing > 1) return `${String(this.playing)} groups will play.`;
    return this.room.Event_isBreakoutRoomEnabled
      ? "Everybody plays as one group. To compete, people press “New group”, or walk over to others."
      : "Everybody plays as one group. Let people part into groups first to have them compete.";
  }
}
