import { ChangeDetectionStrategy, Component, DestroyRef, type DoCheck, inject, Input, ViewChild } from "@angular/core";
import { GroupLayout } from "../../../protocol/enumerations.ts";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import { TriviaService } from "../../trivia/trivia-service.ts";
import { RoomClient } from "../room-client.ts";
import { PersonTile } from "../tiles/person-tile.ts";
import { AnonymousGroup } from "./anonymous-group.ts";
import { GroupMoves, lobbyPlace } from "./group-moves.ts";
import { GroupHeaderComponent } from "./group-name-panel.ts";
import { type Cell, cellsOf, type GridPlan, planGrid } from "./grid-plan.ts";
import { GridPlace } from "./grid-place.ts";
import { PanZoom } from "./pan-zoom.ts";
import { triviaResultOf } from "./trivia-result.ts";
import { Walk } from "./walk.ts";

/** All groups at once, on a ground to move over and zoom into. My own tile walks over to another group. */
@Component({
  selector: "all-groups",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AnonymousGroup, GridPlace, GroupHeaderComponent, PanZoom, PersonTile, Walk],
  templateUrl: "./all-groups.html",
  styleUrl: "./all-groups.css",
})
export class AllGroups implements DoCheck {
  readonly roomClient = inject(RoomClient);
  readonly moves = inject(GroupMoves);
  readonly #trivia = inject(TriviaService);
  @ViewChild(PanZoom, { static: true }) ground!: PanZoom;
  @Input({ required: true }) groups: readonly GroupRecord[] = [];
  /** There is room for my group alone. */
  @Input() isSmall = false;

  cells: Cell[] = [];
  plan: GridPlan = planGrid([], null, GroupLayout.Square, { width: 0, height: 0 });
  /** My tile is held over this group. */
  groupBelow: string | null = null;
  #planned = "";
  #area = "";
  #shown = "";

  constructor() {
    const { GS_resetViewClickObserver, GS_myGroupClickObserver } = this.roomClient;
    const subscriptions = [GS_resetViewClickObserver, GS_myGroupClickObserver].map((asked) =>
      asked.subscribe(() => (this.#shown = "")),
    );
    inject(DestroyRef).onDestroy(() => {
      for (const subscription of subscriptions) subscription.unsubscribe();
    });
  }

  ngDoCheck() {
    const { roomClient: room, ground } = this;
    this.cells = cellsOf(this.groups, room);
    const area = `${String(ground.width)} ${String(ground.height)}`;
    const ids = this.cells.map(({ id, group }) => `${id} ${group.id}`);
    const planned = [area, room.layout, room.GS_myGroupId, ...ids].join();
    if (planned !== this.#planned) {
      this.#planned = planned;
      this.plan = planGrid(this.cells, room.GS_myGroupId, room.layout, ground);
    }
    this.#look(area);
  }

  /** The ground shows all groups, or mine when that is wished. Whoever moves it by hand is left alone until the next wish. */
  #look(area: string) {
    const { resetViewEnable, myGroupViewEnable } = this.roomClient;
    const box = ((myGroupViewEnable || this.isSmall) && this.plan.myGroupBox) || this.plan;
    const isFirst = area !== this.#area;
    const shown = [area, box.x, box.y, box.width, box.height].join();
    if (shown === this.#shown) return;
    const isLeftAlone = this.ground.isTaken && !resetViewEnable && !myGroupViewEnable && this.#shown !== "";
    this.#area = area;
    this.#shown = shown;
    if (!isLeftAlone) this.ground.show(box, this.plan, !isFirst);
  }

  /** Single people without groups need no line around them. */
  get hasGroups() {
    return this.roomClient.Event_isBreakoutRoomEnabled || this.groups.length > 1;
  }

  get hasHeaders() {
    return this.roomClient.Event_isBreakoutRoomEnabled && this.roomClient.layout !== GroupLayout.Hexagon;
  }

  resultOf({ groupId, isMine }: GridPlan["outlines"][number]) {
    return triviaResultOf(groupId, isMine, this.#trivia);
  }

  drop(groupId: string) {
    if (groupId === lobbyPlace) void this.moves.backToLobby();
    const group = this.groups.find(({ id }) => id === groupId);
    if (group) void this.moves.moveTo(group);
  }
}
