import { inject, NgZone, Service } from "@angular/core";
import { Router } from "@angular/router";
import type { RoomHandoff } from "../../../protocol/bridge.ts";
import { AppState } from "../app-state.ts";
import { desktopBridge } from "../bridge.ts";
import { Losses } from "../losses.ts";
import { EventRemote } from "../rest/event-remote.ts";
import { takeSession } from "./room-window.ts";

/** What the desktop app tells a window about its others. */
@Service()
export class AppWindows {
  readonly #appState = inject(AppState);
  readonly #losses = inject(Losses);
  readonly #router = inject(Router);
  readonly #eventRemote = inject(EventRemote);
  /** The event's page in this window. */
  visit: { readonly isOver: boolean; enter(): Promise<void> } | null = null;
  #entering: Promise<void> | null = null;

  constructor() {
    const [bridge, zone] = [desktopBridge(), inject(NgZone)];
    bridge?.onRoomClosed(() => zone.run(() => this.#eventRemote.dialogClosed())); // events may have been planned there
    bridge?.onRoomWanted((handoff) =>
      zone.run(() => (this.#entering ??= this.#enter(handoff).finally(() => (this.#entering = null)))),
    );
  }

  /** Enters the event again when "Join" is pressed on the dashboard while this window still shows a goodbye. */
  async #enter(handoff: RoomHandoff) {
    const { visit } = this;
    if (visit && !visit.isOver) return;
    // The dashboard may have another user by now. With something to save, this page stays.
    const isAnothers = this.#appState.isOutdated && !this.#losses.textOf("page");
    if (isAnothers) sessionStorage.clear();
    takeSession(handoff);
    if (isAnothers) {
      location.replace(location.origin + handoff.url);
      return;
    }
    await this.#router.navigateByUrl(handoff.url, { replaceUrl: true }); // the link may have changed
    await visit?.enter();
  }
}
