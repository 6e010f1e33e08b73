import { ChangeDetectionStrategy, Component, DestroyRef, type DoCheck, inject, Input, ViewChild } from "@angular/core";
import { GroupLayout } from "../../../protocol/enumerations.ts";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import type { Box } from "../../core/boxes.ts";
import { TriviaService } from "../../trivia/trivia-service.ts";
import { RoomClient } from "../room-client.ts";
import { PersonTile } from "../tiles/person-tile.ts";
import { hasSigns } from "../tiles/reaction-badges.ts";
import { AnonymousGroup } from "./anonymous-group.ts";
import { CrowdFaces, type Face } from "./crowd-faces.ts";
import { GroupMoves, lobbyPlace } from "./group-moves.ts";
import { GroupHeaderComponent } from "./group-name-panel.ts";
import { type Cell, cellsOf, type GridPlan, planGrid } from "./grid-plan.ts";
import { GridPlace } from "./grid-place.ts";
import { PanZoom } from "./pan-zoom.ts";
import { areInGroups, isCrowd } from "./room-places.ts";
import { touches } from "./sight.ts";
import { triviaResultOf } from "./trivia-result.ts";
import { Walk } from "./walk.ts";

/** Pixels below which people in a crowd have only a face, and no tile. */
const smallestTile = 40;

interface Place {
  cell: Cell;
  tile: Box;
}

/** All groups at once, on an area that can be moved and zoomed. My own tile can walk to another group. */
@Component({
  selector: "all-groups",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AnonymousGroup, CrowdFaces, GridPlace, GroupHeaderComponent, PanZoom, PersonTile, Walk],
  templateUrl: "./all-groups.html",
  styleUrl: "./all-groups.css",
})
export class AllGroups implements DoCheck {
  readonly roomClient = inject(RoomClient);
  readonly moves = inject(GroupMoves);
  readonly #trivia = inject(TriviaService);
  @ViewChild(PanZoom, { static: true }) ground!: PanZoom;
  @Input({ required: true }) groups: readonly GroupRecord[] = [];
  /** Whether there is only room for my group. */
  @Input() isSmall = false;

  cells: Cell[] = [];
  /** What is drawn: in a crowd, only the people in sight. */
  places: Place[] = [];
  faces: readonly Face[] = [];
  plan: GridPlan = planGrid([], null, GroupLayout.Square, { width: 0, height: 0 });
  /** The person whose tile last had the focus. It is always drawn, so that the keyboard keeps its place. */
  lastFocused = "";
  /** The group over which my tile is held. */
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
    this.#draw();
  }

  #draw() {
    this.places = this.cells.map((cell, index) => ({ cell, tile: this.plan.tiles[index] ?? this.plan }));
    const faces: Face[] = [];
    if (isCrowd(this.places)) {
      const { box, scale } = this.ground.look();
      this.places = this.places.filter(({ cell: { id, kind, peer }, tile }) => {
        if (kind === "me" || id === this.lastFocused) return true;
        if (!touches(tile, box)) return false;
        if (tile.width * scale >= smallestTile || (peer && hasSigns(peer))) return true;
        if (peer) faces.push({ peer, tile });
        return false;
      });
    }
    const isSame = ({ peer, tile }: Face, index: number) =>
      peer === this.faces[index]?.peer && tile === this.faces[index].tile;
    if (faces.length !== this.faces.length || !faces.every(isSame)) this.faces = faces;
  }

  /** Shows all groups or, if that is wished, mine. An area that the user has moved stays until the next wish. */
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

  /** Whether groups need lines around them. Single people without groups don't. */
  get hasGroups() {
    return this.roomClient.Event_isBreakoutRoomEnabled || this.groups.length > 1;
  }

  get hasHeaders() {
    return areInGroups(this.roomClient) && this.roomClient.layout !== GroupLayout.Hexagon;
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
