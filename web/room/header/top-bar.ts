import { DatePipe } from "@angular/common";
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { RoomClient } from "../room-client.ts";

/** What meeting this is, and for how long I have been in it. */
@Component({
  selector: "top-bar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [DatePipe],
  template: `
    <h1 class="cut">{{ roomClient.ME_event?.eventName }}</h1>
    <span class="num muted">{{ roomClient.joinTime | date: "HH:mm:ss" : "UTC" }}</span>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 1fr minmax(0, auto) 1fr;
      align-items: center;
      gap: var(--vimo-space-2);
      height: var(--vimo-header);
      padding: 0 var(--vimo-space-4);
    }
    h1 {
      grid-column: 2;
      font: var(--mat-sys-title-medium);
    }
    .num {
      justify-self: end;
    }
    @media (max-width: 819px) {
      :host {
        grid-template-columns: minmax(0, 1fr) auto;
      }
      h1 {
        grid-column: 1;
      }
    }
  `,
})
export class TopBar {
  readonly roomClient = inject(RoomClient);
}
