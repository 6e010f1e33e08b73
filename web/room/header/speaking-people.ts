/*
 * Names the people who are speaking, and redraws itself by hand when those names change. The
 * room's signal for voices may come without a change of names, so the joined names are compared
 * with the last ones before anything is drawn. The getter that yields the names serves both this
 * comparison and the template, so the two can't disagree.
 */
import { ChangeDetectionStrategy, ChangeDetectorRef, Component, DestroyRef, inject } from "@angular/core";
import { isAdmitted } from "../page/room-screen.ts";
import { RoomClient } from "../room-client.ts";

/**
 * The people who are speaking, up to three. Only changes of voices redraw it. Its elements stay, as adding or removing
 * one would redraw the whole page.
 */
@Component({
  selector: "speaking-people",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @let names = speakers;
    <span class="bars" aria-hidden="true" [hidden]="!names.length"><i></i><i></i><i></i></span>
    <span class="cut" [hidden]="!names.length" [title]="names.join(', ')">
      <b>{{ names.join(", ") }}</b>
      <span class="does">{{ names.length === 1 ? " is speaking..." : "" }}</span>
    </span>
  `,
  styles: `
    /* Takes the room that is left, and no more. */
    :host {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-2);
      container-type: inline-size;
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
    b {
      color: var(--mat-sys-on-surface);
      font-weight: 600;
    }
    .bars {
      display: flex;
      flex: none;
      align-items: center;
      justify-content: center;
      gap: 2px;
      width: 20px;
      height: 20px;
      border-radius: 50%;
      background: #80ed99;
    }
    i {
      width: 2px;
      height: 6px;
      border-radius: 1px;
      background: #10301c;
    }
    i:nth-child(2) {
      height: 10px;
    }
    [hidden] {
      display: none;
    }
    @container (width < 260px) {
      .does {
        display: none;
      }
    }
    @container (width < 100px) {
      .bars,
      .cut {
        display: none;
      }
    }
  `,
})
export class SpeakingPeople {
  readonly #room = inject(RoomClient);

  constructor() {
    const view = inject(ChangeDetectorRef);
    // Starts as the text of an empty list, so a first signal while nobody speaks draws nothing.
    let shown = "";
    const changes = this.#room.voiceChanged.subscribe(() => {
      const names = this.speakers.join();
      // Checks this view and its children alone. The text is remembered afterwards, so the same
      // names don't draw twice.
      if (names !== shown) view.detectChanges();
      shown = names;
    });
    // Without this a later signal would call a view that has been destroyed.
    inject(DestroyRef).onDestroy(() => {
      changes.unsubscribe();
    });
  }

  get speakers() {
    const { ME_speakingPeerBar, ME_speakingPeer } = this.#room;
    if (!ME_speakingPeerBar || !isAdmitted(this.#room)) return []; // nobody hears who waits outside
    // Sorted by id, so the names keep their places whatever order the record has. Speakers with
    // the ids "b" and "a" come out as a, b each time, which also keeps the comparison above from
    // seeing a change. Object.values gives a new array, so the room's record stays as it is.
    const inOrder = Object.values(ME_speakingPeer).sort((a, b) => (a.peerId < b.peerId ? -1 : 1));
    return inOrder.map(({ name }) => name);
  }
}
