import { ChangeDetectionStrategy, Component, type DoCheck, inject, type OnDestroy } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import type { TournamentTeamEntry } from "../../../protocol/room/tournament.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { deviceProblem } from "../../room/client/device-problem.ts";
import { RoomClient } from "../../room/room-client.ts";
import { VideoPlayer } from "../../room/tiles/video-player.ts";

/**
 * Between the teams of a tournament: who watches whom, and the way in. Microphone and camera are switched by the bar,
 * and are on in the next team as they are here.
 */
@Component({
  selector: "gaming-tournament-screen",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Avatar, MatButton, MatIcon, MatTooltip, VideoPlayer],
  templateUrl: "./tournament-screen.html",
  styleUrl: "./tournament-screen.css",
})
export class TournamentScreen implements DoCheck, OnDestroy {
  readonly room = inject(RoomClient);
  readonly #activity = inject(ToastService);
  #hasPreview = false;

  /** The camera's preview follows the bar's button. */
  ngDoCheck() {
    const { initialWebcamStatus } = this.room;
    if (initialWebcamStatus === this.#hasPreview) return;
    this.#hasPreview = initialWebcamStatus;
    void (initialWebcamStatus ? this.enableWebcam() : this.disableWebcam());
  }

  ngOnDestroy() {
    void this.disableWebcam();
  }

  get camera() {
    return this.room.initialWebcamStatus ? (this.room._realStream?.getVideoTracks()[0] ?? null) : null;
  }

  async enableWebcam() {
    try {
      await this.room.InitWebcam();
    } catch (error) {
      this.room.initialWebcamStatus = false;
      this.#activity.toast(`Error enabling webcam: ${deviceProblem(error, "camera")}`, ToastKind.Danger, 5000);
    }
  }

  disableWebcam() {
    return this.room.disableWebcam(true);
  }

  joinTeam(teamId: string) {
    return this.room.joinTeamInTournament(teamId);
  }

  dragover(event: Event) {
    event.preventDefault(); // it may be dropped here
  }

  drop(event: Event, { id }: TournamentTeamEntry) {
    event.preventDefault();
    return this.joinTeam(id);
  }
}
