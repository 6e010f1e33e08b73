import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type DoCheck,
  ElementRef,
  inject,
  NgZone,
} from "@angular/core";
import { EventKind, GroupLayout } from "../../../protocol/enumerations.ts";
import { GameStreamersListComponent } from "../../gaming/streamers-list.ts";
import { WhiteBoard } from "../../whiteboard/screen/white-board.ts";
import { SidePanel } from "../client/side-panel.ts";
import { type LargeGuest, largePlaceOf } from "../page/large-place.ts";
import { PeopleGrid } from "../page/people-grid.ts";
import { type Shares, sharePlace, shareSeveral, shareStage } from "../page/place-shares.ts";
import { PresentationVideoPlayerComponent } from "../page/presentation-player.ts";
import { RoomFilm } from "../page/room-film.ts";
import { isInStudio } from "../page/room-screen.ts";
import { RoomClient } from "../room-client.ts";
import type { Person } from "../tiles/person-tile.ts";
import { ShareScreenView } from "../tiles/share-screen-view.ts";
import { AllGroups } from "./all-groups.ts";
import { AppGroup } from "./app-group.ts";
import {
  areInGroups,
  groupsInGrid,
  isCrowd,
  narrow,
  peopleBeforeStage,
  peopleBesideProgramme,
  peopleOnStage,
} from "./room-places.ts";
import { SplitHandle } from "./split-handle.ts";

const stageRow = 120;
/** The height below which a phone on its side shows nothing under what is shown. */
const shortRoom = 340;
/** The board's shape on a phone, where its tools are below it. */
const boardOnPhone = 1.15;

/**
 * How a room fills its screen. What is shown to everybody (a board, a shared screen, a conference's stage) has the
 * large place. The people have the rest, side by side in their groups, or all together.
 */
@Component({
  selector: "app-groups",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AllGroups,
    AppGroup,
    GameStreamersListComponent,
    PeopleGrid,
    PresentationVideoPlayerComponent,
    RoomFilm,
    ShareScreenView,
    SplitHandle,
    WhiteBoard,
  ],
  templateUrl: "./app-groups.html",
  styleUrl: "./app-groups.css",
  host: {
    "[class.beside]": "shares?.isBeside",
    "[class.below]": "shares?.isBeside === false",
    "[style.--large-width.px]": "shares?.width",
    "[style.--large-height.px]": "shares?.height",
    "[style.--on-stage.px]": "stage.length * 200",
    "[style.--on-stage-height.px]": "stage.length > 3 ? 176 : 120", // on phones: two rows, as high as names need
  },
})
export class GroupsScreen implements DoCheck {
  readonly roomClient = inject(RoomClient);
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #panel = inject(SidePanel);
  isNarrow = false;
  width = 0;
  #height = 0;
  /** What is shown, with its width divided by its height. The board's includes its tools. */
  readonly shapes = { board: 1.74, film: 16 / 9, presentation: 16 / 9, sharedScreen: 16 / 9 };
  /** How many games are in a row. */
  columns = 1;
  /** The part of the width that the user has chosen for the large place. */
  #chosen: number | undefined;
  #myGroupId: string | null = null;

  large: LargeGuest | null = null;
  /** How the room is divided, if there is a large place with people beside it. */
  shares: Shares | null = null;
  stage: readonly Person[] = [];
  people: readonly Person[] = [];

  constructor() {
    const media = matchMedia(narrow);
    const follow = () => (this.isNarrow = media.matches);
    follow();
    media.addEventListener("change", follow);
    const zone = inject(NgZone);
    const observer = new ResizeObserver(([entry]) => {
      if (!entry?.contentRect.width) return; // hidden for a while
      zone.run(() => {
        this.width = entry.contentRect.width;
        this.#height = entry.contentRect.height;
      });
    });
    observer.observe(this.element);
    inject(DestroyRef).onDestroy(() => {
      media.removeEventListener("change", follow);
      observer.disconnect();
    });
  }

  ngDoCheck() {
    this.#followMyGroup();
    const [stage, people] = this.#isStudio
      ? [[], peopleBesideProgramme(this.roomClient)]
      : [peopleOnStage(this.roomClient), peopleBeforeStage(this.roomClient)];
    this.large = largePlaceOf(this.roomClient);
    // On the stage, people are the first of all others without an audience, or without room for a row.
    const isShowing = this.large !== "stage";
    const isOneRow = this.view === "people" && !this.isNarrow;
    const isTogether = isShowing && (!people.length || (isOneRow && this.#height < shortRoom));
    [this.stage, this.people] = isTogether ? [[], [...stage, ...people]] : [stage, people];
    this.shares = this.large && this.people.length ? this.#share(this.large) : null;
    if (isShowing && isOneRow && this.shares?.isBeside === false)
      [this.stage, this.people] = [[], [...this.stage, ...this.people]];
  }

  #share(large: LargeGuest) {
    const room = { width: this.width, height: this.#height, taken: this.#panel.taken };
    if (large === "stage") return shareStage(room, this.#chosen);
    const below = this.stage.length ? Math.min(stageRow, room.height / 4) : 0;
    if (large === "games") return this.#shareGames(room, below);
    const shape = large === "board" && this.isNarrow ? boardOnPhone : this.shapes[large];
    return sharePlace(room, shape, below, this.#chosen);
  }

  /** Arranges the games. On a phone, one is in sight at a time. */
  #shareGames(room: Parameters<typeof sharePlace>[0], below: number) {
    const count = this.isNarrow ? 1 : this.roomClient.gamesOn;
    const { columns, ...shares } = shareSeveral(room, 16 / 9, count, below, this.#chosen);
    this.columns = columns;
    return shares;
  }

  /** Moves the edge between the large place and the people. */
  part(share: number | null) {
    this.#chosen = share === null ? undefined : (share * this.width) / (this.width + this.#panel.taken);
  }

  /** Scrolls to the start on a phone when I change groups, as my own group is first there. */
  #followMyGroup() {
    const { GS_myGroupId } = this.roomClient;
    if (GS_myGroupId === this.#myGroupId) return;
    this.#myGroupId = GS_myGroupId;
    if (this.isNarrow && GS_myGroupId) this.element.querySelector(".cards")?.scrollTo({ top: 0, behavior: "smooth" });
  }

  /** Whether I play in a studio's programme. Then I see the others who do beside it. */
  get isInStudio() {
    return isInStudio(this.roomClient);
  }

  get #isStudio() {
    return this.roomClient.Event_mode === EventKind.Studio;
  }

  get isCrowd() {
    return isCrowd(this.roomClient.PS_peers);
  }

  get share() {
    return this.roomClient.ME_shareScreenPeerList[0];
  }

  get groups() {
    return groupsInGrid(this.roomClient);
  }

  /** Whether only my own group is shown below the film, as a match's score card is open. */
  get isMineAlone() {
    return this.#panel.shown === "scorecard" && this.shares?.isBeside === false;
  }

  /** How people are shown: groups in a grid or as cards, or everybody together. A honeycomb is always a grid. */
  get view() {
    const hasGroups = areInGroups(this.roomClient) && !this.isInStudio;
    if (this.isNarrow) return hasGroups ? "cards" : "people";
    return hasGroups || this.roomClient.layout === GroupLayout.Hexagon ? "grid" : "people";
  }
}
