import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { RoomClient } from "../room-client.ts";
import { PrivateSwitch } from "./private-switch.ts";

@Component({
  selector: "share-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [PrivateSwitch],
  styleUrl: "./bar-menu.css",
  template: `
    <h2>Private Screen Share</h2>
    <private-switch
      text="Only my group sees my screen"
      [isOn]="room.ME_privateScreenShare"
      [isAllowed]="room.Event_isPrivateScreenShareEnabled"
      (switched)="room.privateScreenShareStatusCheckBoxChange(false, $event)"
    />
  `,
})
export class ShareMenu {
  readonly room = inject(RoomClient);
}
