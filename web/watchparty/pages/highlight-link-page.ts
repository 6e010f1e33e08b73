/*
 * Turns a link to a recording into a watch party and moves the visitor into its room. The name and
 * key are resolved to a recording, a party is created for it, and the router goes to the room.
 * `problem` alone decides what is seen: progress while it is empty, otherwise the reason and a
 * button that runs open again.
 */
import { ChangeDetectionStrategy, Component, inject, Input, type OnInit } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Router, RouterLink } from "@angular/router";
import { isOn } from "../../../protocol/enumerations.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { reasonOf, unreachable } from "../../core/rest/remote.ts";

/** Page that a link to a recording opens: a watch party of the visitor's own. */
@Component({
  selector: "highlight-link-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, RouterLink],
  styleUrl: "../../core/pages/notice-page.css",
  template: `
    <main class="empty">
      <span class="art"
        ><mat-icon>{{ problem ? "link_off" : "movie" }}</mat-icon></span
      >
      @if (problem) {
        <b role="alert">{{ problem }}</b>
        <p class="muted">Ask who sent the link, or try again.</p>
        <button matButton="filled" (click)="open()">Try again</button>
        <a matButton routerLink="/dashboard">Go to my events</a>
      } @else {
        <b role="status">Opening the watch party…</b>
      }
    </main>
  `,
})
export class WatchPartyHighlightPageComponent implements OnInit {
  readonly #eventRemote = inject(EventRemote);
  readonly #router = inject(Router);
  @Input({ required: true }) name = "";
  @Input({ required: true }) key = "";
  problem = "";

  /**
   * Not done in the constructor, as the inputs aren't set there yet.
   */
  ngOnInit() {
    return this.open();
  }

  async open() {
    // Brings the progress text back when this is another try.
    this.problem = "";
    try {
      const [recording] = await this.#eventRemote.resolveHighlightLink(this.name, this.key);
      // Covers both an empty answer and a recording without an event.
      if (!recording?.eventId) {
        this.problem = "You can't watch this recording";
        return;
      }
      const party = await this.#eventRemote.playHighlightWatchParty(recording.eventId, recording.linkType);
      sessionStorage.setItem("lseid", party.eventNumber ?? "");
      // The pass is added to the address only if the party has its password switched on.
      const queryParams = isOn(party.enablePassword) ? { pwd: party.eventPass } : {};
      // Replaces this page in the history; otherwise Back would return here and create another
      // party. The result is false when the navigation was cancelled.
      const isHere = await this.#router.navigate(["/room", party.eventNumber], { queryParams, replaceUrl: true });
      // The desktop app has opened a window for this page.
      if (!isHere) await this.#router.navigateByUrl("/dashboard", { replaceUrl: true });
    } catch (error) {
      this.problem = reasonOf(error, unreachable);
    }
  }
}
