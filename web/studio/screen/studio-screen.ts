/*
 * Starts the programme when the screen is made, stops it when the screen goes, and lets the
 * broadcaster put people on the stage or take them off. Who is placed is known to
 * `StudioCanvasService` alone: the label and the press both ask it by id, so they agree about what
 * a press will do.
 */
import { ChangeDetectionStrategy, Component, inject, Input, type OnDestroy, type OnInit } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { OnePress } from "../../core/look/one-press.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { RoomClient } from "../../room/room-client.ts";
import { type Person, PersonTile } from "../../room/tiles/person-tile.ts";
import { StudioSidePanel } from "../panel/studio-side-panel.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { ProgrammeStage } from "./programme-stage.ts";

/** Where the broadcaster of a studio event directs the programme that everybody else watches. */
@Component({
  selector: "studio-screen",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, OnePress, PersonTile, ProgrammeStage, StudioSidePanel],
  templateUrl: "./studio-screen.html",
  styleUrl: "./studio-screen.css",
})
export class StudioStageComponent implements OnInit, OnDestroy {
  readonly roomClient = inject(RoomClient);
  readonly studio = inject(StudioCanvasService);
  readonly panel = inject(SidePanel);
  /** Whether it is in sight. The programme goes on even if it isn't. */
  @Input() isSeen = true;

  ngOnInit() {
    void this.studio.strartStreamVideo(true);
  }

  ngOnDestroy() {
    this.studio.stopStreamVideo();
  }

  /** The people on the stage: me first, and then the actors. */
  get people(): Person[] {
    // Null stands for the broadcaster, who isn't among the peers. Actors without an `iGroupId` are
    // left out.
    return [null, ...this.roomClient.PS_peers.filter(({ isStudioActor, iGroupId }) => isStudioActor && iGroupId)];
  }

  idOf(person: Person) {
    // Null leads to my own id, and to an empty text as long as `ME_me` isn't there.
    return person?.id ?? this.roomClient.ME_me?.id ?? "";
  }

  labelOf(person: Person) {
    const name = person?.displayName ?? "yourself";
    return this.isPlaced(person) ? `Remove ${name} from stream` : `Add ${name} to stream`;
  }

  isPlaced(person: Person) {
    return this.studio.placedVideos.includes(this.idOf(person));
  }

  toggle(person: Person) {
    // Decided at the time of the press, not remembered from the last one, so a video placed or
    // removed elsewhere is treated rightly.
    if (this.isPlaced(person)) this.studio.removePeerVideo(this.idOf(person));
    else this.studio.addPeerVideo(this.idOf(person));
  }
}
