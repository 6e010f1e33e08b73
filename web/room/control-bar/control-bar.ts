import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { RoomClient } from "../room-client.ts";

/** The bar under every room but the webinar's. */
@Component({
  selector: "controlbar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  templateUrl: "./control-bar.html",
  styleUrl: "./control-bar.css",
})
export class ControlBar {
  readonly roomClient = inject(RoomClient);
  @Output() readonly leaveRoom = new EventEmitter<void>();

  async toggleMic() {
    await this.#carryOut(this.roomClient.ME_audioUnmute ? this.roomClient.muteMic() : this.roomClient.unmuteMic());
  }

  async toggleWebcam() {
    await this.#carryOut(
      this.roomClient.ME_videoVisible ? this.roomClient.disableWebcam() : this.roomClient.enableWebcam(),
    );
  }

  async toggleShare() {
    await this.#carryOut(
      this.roomClient.ME_shareState ? this.roomClient.disableShare() : this.roomClient.enableShare(),
    );
  }

  async #carryOut(change: Promise<void>) {
    try {
      await change;
    } catch (error) {
      this.roomClient.handleError(error);
    }
  }
}
