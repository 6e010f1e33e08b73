/*
 * Offers the playlist's videos, a switch for private screen sharing and a way to the video
 * settings. It opens nothing itself: shared and settings are passed up as events for its parent to
 * act on. The private switch writes to the RoomClient, where MediaActions later reads
 * ME_privateScreenShare to decide whether a screen becomes the presentation.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { EventKind } from "../../../protocol/enumerations.ts";
import { isDesktopView } from "../../core/device.ts";
import { PlaylistRows } from "../../watchparty/songs/playlist-rows.ts";
import { RoomClient } from "../room-client.ts";
import { videoHint } from "./bar-items.ts";
import { PrivateSwitch } from "./private-switch.ts";

@Component({
  selector: "share-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, PlaylistRows, PrivateSwitch],
  styleUrl: "./bar-menu.css",
  template: `
    @if (room.playlistVideos.length) {
      <h2>Select video to share</h2>
      <playlist-rows (shared)="shared.emit()" />
    }
    @if (hasScreen) {
      <h2>Private Screen Share</h2>
      <private-switch
        text="Only my group sees my screen"
        [isOn]="room.ME_privateScreenShare"
        [isAllowed]="room.Event_isPrivateScreenShareEnabled"
        (switched)="room.privateScreenShareStatusCheckBoxChange(false, $event)"
      />
    }
    <button matButton class="settings" (click)="settings.emit()">
      <mat-icon>queue_music</mat-icon>Video Share Settings
    </button>
    <p class="hint muted">{{ videoHint }}</p>
  `,
})
export class ShareMenu {
  readonly room = inject(RoomClient);
  /**
   * A template reaches only members of its class, so the imported text needs this field.
   */
  readonly videoHint = videoHint;
  @Output() readonly shared = new EventEmitter<void>();
  @Output() readonly settings = new EventEmitter<void>();

  /** Whether the menu has a part for screens. Not in a webinar, on a phone, or while I present to everybody. */
  get hasScreen() {
    // Without a participant the last test passes, so the part for screens then depends on the
    // device and the kind of event.
    const { Event_mode, ME_me } = this.room;
    return isDesktopView && Event_mode !== EventKind.Webinar && !ME_me?.isProducingPresentation;
  }
}
