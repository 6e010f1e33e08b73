/*
 * Greets people above the room with the event's name and at most one hint: how to join a group,
 * how to show a game, or a button to sign in for that. The getters read the room client anew at
 * each check, so the words follow the room's state. Nothing is hidden here: the timer and the
 * close button both end in close(), which clears a flag that the room client sets after a first
 * join.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { TriviaService } from "../../trivia/trivia-service.ts";
import { SidePanel } from "../client/side-panel.ts";
import { ViewActions } from "../control-bar/view-actions.ts";
import { mayWalk, narrow } from "../groups/room-places.ts";

/**
 * Milliseconds that the greeting stays if nobody closes it.
 */
const patience = 10_000;

/** Greets people who have just come in, and closes by itself. What is below it can still be pressed. */
@Component({
  selector: "welcome-popup",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton],
  host: { role: "status", "[style.left.px]": "panel.opposite", "[style.right.px]": "panel.beside" },
  template: `
    <mat-icon class="fill">waving_hand</mat-icon>
    <div class="grow">
      <b class="told">{{ greeting }} {{ room.ME_event?.eventName }}</b>
      @if (mayWalk) {
        <p class="muted">
          Join any group by {{ isNarrow.matches ? "pressing its three dots" : "dragging your picture onto it" }}
        </p>
      } @else if (room.mayPlay && !room.Game_isMeStreaming) {
        @if (room.appState.CurrentUser) {
          <p class="muted">Press “Start Streaming” to show your game</p>
        } @else {
          <button matButton class="vimo-small" (click)="actions.onSettings('game')">Sign in to show your game</button>
        }
      }
    </div>
    <button matIconButton class="vimo-small" aria-label="Close the greeting" (click)="close()">
      <mat-icon>close</mat-icon>
    </button>
  `,
  styles: `
    :host {
      position: absolute;
      inset: var(--vimo-space-2) 0 auto;
      z-index: var(--vimo-z-bar); /* below a panel that covers the window */
      display: flex;
      align-items: center;
      gap: var(--vimo-space-3);
      width: max-content;
      max-width: min(440px, 100% - 32px);
      margin: auto;
      padding: var(--vimo-space-2) var(--vimo-space-2) var(--vimo-space-2) var(--vimo-space-4);
      border-radius: var(--mat-sys-corner-medium);
      background: var(--mat-sys-surface);
      box-shadow: var(--mat-sys-level3);
      overflow-wrap: anywhere;
      pointer-events: none;
      animation: appear var(--vimo-slow) var(--vimo-ease);
    }
    .fill {
      flex: none;
      color: var(--vimo-hand);
    }
    b {
      font: var(--mat-sys-title-small);
    }
    button {
      pointer-events: auto;
    }
    .grow button {
      margin-left: -12px; /* its words stand below the greeting's */
    }
    @keyframes appear {
      from {
        opacity: 0;
        translate: 0 -8px;
      }
    }
  `,
})
export class WelcomePopup {
  readonly actions = inject(ViewActions);
  readonly room = this.actions.roomClient;
  readonly panel = inject(SidePanel);
  readonly #trivia = inject(TriviaService);
  /**
   * The list is live, and the template reads `matches` at each check, so the hint changes with the
   * window's width without a listener here.
   */
  readonly isNarrow = matchMedia(narrow);

  /**
   * A host reads "Welcome to Quiz", and a guest called Ana reads "Ana, welcome to Quiz". The
   * template adds the event's name.
   */
  get greeting() {
    return this.room.isHost ? "Welcome to" : `${this.room.ME_me?.displayName ?? ""}, welcome to`;
  }

  /** Whether I may walk to other groups. Trivia players stay in theirs. */
  get mayWalk() {
    const { GS_myGroupId, GS_isMeInPanelGroup } = this.room;
    return mayWalk(this.room) && GS_myGroupId && !GS_isMeInPanelGroup && !this.#trivia.TS_isTriviaStatus;
  }

  constructor() {
    const timer = setTimeout(() => {
      this.close();
    }, patience);
    // Somebody who closes the greeting after three seconds would otherwise leave a timer that
    // clears the flag seven seconds later, perhaps under a newer greeting.
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(timer);
    });
  }

  close() {
    this.room.isWelcomePopupVisible = false;
  }
}
