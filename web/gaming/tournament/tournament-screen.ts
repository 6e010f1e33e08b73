import { ChangeDetectionStrategy, Component, inject, type OnInit } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import type { TournamentTeamEntry } from "../../../protocol/room/tournament.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { RoomClient } from "../../room/room-client.ts";
import { VideoPlayer } from "../../room/tiles/video-player.ts";

/**
 * The teams of a tournament, before one is entered. Microphone and camera are switched by the bar, and stay so in the
 * next team.
 */
@Component({
  selector: "gaming-tournament-screen",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Avatar, MatButton, MatIcon, MatTooltip, VideoPlayer],
  templateUrl: "./tournament-screen.html",
  styleUrl: "./tournament-screen.css",
})
export class TournamentScreen implements OnInit {
  readonly room = inject(RoomClient);

  /** Microphone and camera as they were in the last team. */
  ngOnInit() {
    if (this.room.ownCamera.isWanted) void this.room.enableWebcam();
  }

  get camera() {
    return this.room._realStream?.getVideoTracks()[0] ?? null;
  }

  joinTeam(teamId: string) {
    return this.room.joinTeamInTournament(teamId);
  }

  dragover(event: Event) {
    event.preventDefault(); // lets it be dropped here
  }

  drop(event: Event, { id }: TournamentTeamEntry) {
    event.preventDefault();
    return this.joinTeam(id);
  }
}
