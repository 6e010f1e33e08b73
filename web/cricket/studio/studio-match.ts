/*
 * Lays a celebration over the clip that a viewer watches, and hands the clip's link to the
 * studio's player at every check. LiveHighlights owns the link, and an empty one means that the
 * studio's picture shows.
 */
import { ChangeDetectionStrategy, Component, type DoCheck, inject, type OnDestroy } from "@angular/core";
import { StudioStreamPlayer } from "../../studio/watch/studio-stream-player.ts";
import { CelebrationBadge } from "../celebration-badge.ts";
import { CricketEventService } from "../cricket-event-service.ts";
import { LiveHighlights } from "./live-highlights.ts";

/** Celebrates the clip that this viewer watches over a studio's picture. */
@Component({
  selector: "studio-match",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CelebrationBadge],
  template: `
    @if (highlights.link && studio.player; as film) {
      <celebration-badge [kind]="playing.watchpartyLinkStatus" [position]="film.position" [length]="film.length" />
    }
  `,
})
export class StudioMatch implements DoCheck, OnDestroy {
  readonly highlights = inject(LiveHighlights);
  readonly studio = inject(StudioStreamPlayer);
  readonly #cricket = inject(CricketEventService);

  get playing() {
    return this.#cricket._cricketEventData;
  }

  ngDoCheck() {
    // Must come first: it empties the link when hosts withdraw the clips, and the player would
    // otherwise get the old link until the next check.
    this.highlights.followHosts();
    this.studio.ownFilm = this.highlights.link;
  }

  ngOnDestroy() {
    // LiveHighlights is not provided by this component, so its timer and its link have to be ended
    // here.
    this.highlights.end();
  }
}
