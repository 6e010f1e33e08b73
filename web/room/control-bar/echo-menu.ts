/*
 * Shows two lists made from the same people: first those already marked for echo, checked, then
 * the rest, unchecked and searchable. A press on a box only sends a request to the room. Once the
 * room changes a person's mark, the next check moves them to the other list. The second list is
 * drawn only up to `drawn`, which is bound both ways to the element at its end.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatCheckbox, type MatCheckboxChange } from "@angular/material/checkbox";
import { MatFormField, MatSuffix } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { EventKind } from "../../../protocol/enumerations.ts";
import { isFoundIn } from "../../../protocol/found-in.ts";
import { atOnce, ListEnd } from "../../core/list-end.ts";
import { RoomClient } from "../room-client.ts";
import { AttendeesSort } from "./attendees-sort.ts";

/**
 * The search field appears from this many unmarked people on: with 9 there is none, with 10 there
 * is.
 */
const searchFrom = 10;

/** Lets me choose people whom I don't hear through the meeting, as they sit beside me. */
@Component({
  selector: "echo-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AttendeesSort, ListEnd, MatCheckbox, MatFormField, MatIcon, MatInput, MatSuffix],
  styleUrl: "./bar-menu.css",
  styles: `
    mat-checkbox {
      display: block;
    }
    hr {
      width: 100%;
      border: 0;
      border-top: 1px solid var(--mat-sys-outline-variant);
    }
  `,
  template: `
    <h2>Echo Detection</h2>
    <p class="muted">
      <em>Echo prevention is turned on for those next to you. Uncheck if they are not in your audible proximity.</em>
    </p>
    @for (peer of people | attendeesSort; track peer.id) {
      @if (peer.isEchoCancellationInProgress) {
        <mat-checkbox checked (change)="checkBoxChange(peer.id, $event)">{{ peer.displayName }}</mat-checkbox>
      }
    }
    @if (heard > 0) {
      <hr />
    }
    @if (heard >= searchFrom) {
      <mat-form-field class="vimo-well">
        <input
          matInput
          aria-label="Search people"
          placeholder="Search"
          #search
          (input)="searchkey_echo = search.value"
        />
        @if (!search.value) {
          <mat-icon matIconSuffix>search</mat-icon>
        }
      </mat-form-field>
    }
    @for (peer of (found | attendeesSort).slice(0, drawn); track peer.id) {
      <mat-checkbox (change)="checkBoxChange(peer.id, $event)">{{ peer.displayName }}</mat-checkbox>
    }
    <list-end [length]="found.length" [(shown)]="drawn" />
  `,
})
export class EchoMenu {
  readonly room = inject(RoomClient);
  readonly searchFrom = searchFrom;
  searchkey_echo = "";
  drawn = atOnce;

  /** The people to choose from. A webinar's audience isn't heard. */
  get people() {
    // Spread into a new array, so the room's own collection isn't handed out here.
    return this.room.Event_mode === EventKind.Webinar ? this.room.GS_panelGroupPeers : [...this.room.PS_peers];
  }

  get heard() {
    // Counts the unmarked without regard to the search, so the field doesn't vanish while somebody
    // types. With 12 people and 3 marked it gives 9.
    return this.people.length - this.room.numberOfPeersInEchoCancellationList;
  }

  get found() {
    // Marked people are left out because they already stand in the list above, which the search
    // doesn't touch.
    return this.people.filter(
      (peer) => !peer.isEchoCancellationInProgress && isFoundIn(peer.displayName, this.searchkey_echo),
    );
  }

  /** Asks the room. The mark only moves with its answer. */
  checkBoxChange(peerId: string, { source, checked }: MatCheckboxChange) {
    // The box has already switched itself, so this puts it back: a press on an empty box arrives
    // as checked true and is set to false again.
    source.checked = !checked;
    return this.room.changeEchoCancellationState(peerId);
  }
}
