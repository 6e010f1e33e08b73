import { ChangeDetectionStrategy, Component, DestroyRef, type DoCheck, ElementRef, inject } from "@angular/core";
import { GroupLayout } from "../../../protocol/enumerations.ts";
import { WhiteBoard } from "../../whiteboard/screen/white-board.ts";
import { RoomClient } from "../room-client.ts";
import { PeopleGrid } from "../page/people-grid.ts";
import { ShareScreenView } from "../tiles/share-screen-view.ts";
import { AllGroups } from "./all-groups.ts";
import { AppGroup } from "./app-group.ts";
import { areInGroups, groupsInGrid, peopleBeforeStage, peopleOnStage } from "./room-places.ts";
import { SplitHandle } from "./split-handle.ts";

const narrow = "(max-width: 819px)";

/**
 * How a room fills its screen: what is shown to everybody (a shared screen, a conference's stage) takes the larger
 * part, the people the rest: side by side in their groups, or all together.
 */
@Component({
  selector: "app-groups",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AllGroups, AppGroup, PeopleGrid, ShareScreenView, SplitHandle, WhiteBoard],
  templateUrl: "./app-groups.html",
  styleUrl: "./app-groups.css",
  host: { "[class.hasStage]": "hasStage", "[class.hasShare]": "share", "[style.--stage]": "stageWidth" },
})
export class GroupsScreen implements DoCheck {
  readonly roomClient = inject(RoomClient);
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  isNarrow = false;
  /** As a part of the whole. */
  stageShare = 0.7;
  #myGroupId: string | null = null;

  constructor() {
    const media = matchMedia(narrow);
    const follow = () => (this.isNarrow = media.matches);
    follow();
    media.addEventListener("change", follow);
    inject(DestroyRef).onDestroy(() => {
      media.removeEventListener("change", follow);
    });
  }

  /** On a phone my own group stands first: whoever moves sees where they are. */
  ngDoCheck() {
    const { GS_myGroupId } = this.roomClient;
    if (GS_myGroupId === this.#myGroupId) return;
    this.#myGroupId = GS_myGroupId;
    if (this.isNarrow && GS_myGroupId) this.element.querySelector(".cards")?.scrollTo({ top: 0, behavior: "smooth" });
  }

  get share() {
    return this.roomClient.ME_shareScreenPeerList[0];
  }

  get stage() {
    return peopleOnStage(this.roomClient);
  }

  get people() {
    return peopleBeforeStage(this.roomClient);
  }

  get groups() {
    return groupsInGrid(this.roomClient);
  }

  get hasStage() {
    return this.roomClient.whiteBoardOpen || this.share !== undefined || this.stage.length > 0;
  }

  get stageWidth() {
    return `${String(this.stageShare * 100)}%`;
  }

  /** One crowd fills its part of the screen, unless it stands in a honeycomb. */
  get view() {
    const hasGroups = areInGroups(this.roomClient);
    if (this.isNarrow) return hasGroups ? "cards" : "people";
    return hasGroups || this.roomClient.layout === GroupLayout.Hexagon ? "grid" : "people";
  }
}
