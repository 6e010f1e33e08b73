import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type DoCheck,
  ElementRef,
  EventEmitter,
  inject,
  NgZone,
  Output,
} from "@angular/core";
import { SidePanel } from "../room/client/side-panel.ts";
import { speakersOf } from "../room/groups/room-places.ts";
import { SplitHandle } from "../room/groups/split-handle.ts";
import { PeopleGrid } from "../room/page/people-grid.ts";
import { type Shares, sharePlace } from "../room/page/place-shares.ts";
import { PresentationVideoPlayerComponent } from "../room/page/presentation-player.ts";
import { RoomNotice } from "../room/page/room-notice.ts";
import { RoomClient } from "../room/room-client.ts";
import type { Person } from "../room/tiles/person-tile.ts";
import { LiveState } from "../studio/golive/live-state.ts";
import { PipService } from "./pip/pip.ts";

/** The share of the width that slides have until the user chooses. A phone has the people below. */
const slidesShare = 0.8;
const phoneWidth = 820;

/** A webinar's stage, the same for everyone: the presentation, large, and the people who speak. */
@Component({
  selector: "webinar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [PeopleGrid, PresentationVideoPlayerComponent, RoomNotice, SplitHandle],
  template: `
    @if (roomClient.hasPresentation) {
      <presentation-player
        [videoTrack]="roomClient.ME_presentationVideoTrack"
        [audioTrack]="roomClient.ME_presentationAudioTrack"
        (shape)="shape = $event"
      />
      @if (shares?.isBeside) {
        <split-handle [share]="1 - (shares?.width ?? 0) / width" (shareChange)="part($event)" />
      }
    }
    @if (people.length) {
      <people-grid
        [people]="people"
        [isOnStage]="true"
        [isBeside]="shares !== null"
        [inRow]="shares && isPhone ? 2 : undefined"
      />
    } @else if (!shares) {
      <room-notice icon="co_present" heading="The host will be back in a moment" />
    }
  `,
  styleUrl: "./webinar.css",
  host: {
    "[class.beside]": "shares?.isBeside",
    "[class.above]": "shares?.isBeside === false",
    "[style.--slides-width.px]": "shares?.width",
    "[style.--slides-height.px]": "shares?.height",
  },
})
export class Webinar implements DoCheck {
  readonly roomClient = inject(RoomClient);
  readonly #panel = inject(SidePanel);
  width = 0;
  #height = 0;
  /** The presentation's width divided by its height. */
  shape = 16 / 9;
  /** The share of the width that the user has given to the presentation. */
  #chosen: number | undefined;
  shares: Shares | null = null;
  people: Person[] = [];
  /** Emits how many pixels below the stage's upper edge the slides begin. */
  @Output() readonly slidesTop = new EventEmitter<number>();

  constructor() {
    const zone = inject(NgZone);
    const observer = new ResizeObserver(([entry]) => {
      if (!entry?.contentRect.width) return; // hidden for a while
      zone.run(() => {
        this.width = entry.contentRect.width;
        this.#height = entry.contentRect.height;
      });
    });
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    inject(DestroyRef).onDestroy(inject(PipService).follow());
    const live = inject(LiveState);
    inject(DestroyRef).onDestroy(() => live.close());
  }

  ngDoCheck() {
    this.people = this.#speakers;
    const room = { width: this.width, height: this.#height, taken: this.#panel.taken };
    const share = this.#chosen ?? (this.isPhone ? undefined : slidesShare);
    this.shares = this.roomClient.hasPresentation ? sharePlace(room, this.shape, 0, share) : null;
    const free = this.shares && !this.isPhone ? this.#height - this.shares.height : 0;
    this.slidesTop.emit(this.shares?.isBeside ? free / 2 : free);
  }

  get isPhone() {
    return innerWidth < phoneWidth;
  }

  /** Moves the edge between the people and the presentation. */
  part(people: number | null) {
    this.#chosen = people === null ? undefined : 1 - (people * this.width) / (this.width + this.#panel.taken);
  }

  /** The speakers, whoever presents first. */
  get #speakers() {
    const { ME_me } = this.roomClient;
    const presents = (person: Person) =>
      person ? person.isProducingPresentationVideo : ME_me?.isProducingPresentation === true;
    return speakersOf(this.roomClient).sort((a, b) => Number(presents(b)) - Number(presents(a)));
  }
}
