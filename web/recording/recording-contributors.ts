/*
 * Lists the people who don't lead the event, each with a box that shows whether they may record.
 * The boxes hold no state of their own: a press sends a request to the room, and the mark follows
 * the role that the room then gives the peer. One button allows or stops everybody with a single
 * request. Long lists are drawn in part, and the end of the list raises the number of rows shown.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatCheckbox, type MatCheckboxChange } from "@angular/material/checkbox";
import { RecordAccessRole } from "../../protocol/enumerations.ts";
import type { PeerRecord } from "../../protocol/room/peer-record.ts";
import { leads } from "../../protocol/room/rules.ts";
import { atOnce, ListEnd } from "../core/list-end.ts";
import { AttendeesSort } from "../room/control-bar/attendees-sort.ts";
import { RoomClient } from "../room/room-client.ts";

/** Lets the host choose who else may record. */
@Component({
  selector: "recording-contributors",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AttendeesSort, ListEnd, MatButton, MatCheckbox],
  template: `
    <header>
      <p class="grow">Allow only selected participants to record</p>
      @if (people.length) {
        <button matButton class="vimo-small" (click)="allowAll(!isEveryoneAllowed)">
          {{ isEveryoneAllowed ? "Select none" : "Select all" }}
        </button>
      }
    </header>
    <ul class="list">
      @for (peer of (people | attendeesSort).slice(0, drawn); track peer.id) {
        <li>
          <mat-checkbox [checked]="mayRecord(peer)" (change)="allow(peer, $event)">
            {{ peer.displayName }}
          </mat-checkbox>
        </li>
      } @empty {
        <li class="muted">Nobody else is here yet.</li>
      }
    </ul>
    <list-end [length]="people.length" [(shown)]="drawn" />
  `,
  styles: `
    header {
      display: flex;
      align-items: center;
      min-height: var(--vimo-control);
      padding-top: var(--vimo-space-5);
    }
  `,
})
export class RecordingContributors {
  readonly #room = inject(RoomClient);
  drawn = atOnce;

  get people() {
    // Worked out at each read, so people who come, go or change their role are taken in at the
    // next check.
    return this.#room.PS_peers.filter((peer) => !leads(peer));
  }

  get isEveryoneAllowed() {
    // This is also true of an empty list, but the button that uses it is only drawn when there are
    // people.
    return this.people.every((peer) => this.mayRecord(peer));
  }

  mayRecord({ recordingRole }: PeerRecord) {
    // A role that only asks for access doesn't count, so that peer's box stays empty.
    return recordingRole === RecordAccessRole.Access;
  }

  /** Asks the room. The mark only moves when the room has done it. */
  allow(peer: PeerRecord, { source, checked }: MatCheckboxChange) {
    // The box has already changed itself by now, so it is put back. If an empty box is pressed,
    // checked is true, the mark returns to empty, and "access" is asked for.
    source.checked = this.mayRecord(peer);
    return this.#room.recordAllowRemove({ id: peer.id, value: checked ? "access" : "remove" });
  }

  allowAll(value: boolean) {
    return this.#room.recordHostAccess({ toggleButton: false, value });
  }
}
