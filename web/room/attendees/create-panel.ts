/*
 * Collects a panel name and a set of attendees in a dialog, then brings them onto the stage and
 * gives the stage's group that name. Ticks are kept as ids in `panelist`, and each checkbox reads
 * its state back from there, so searching or scrolling doesn't lose a choice. `createPanel` checks
 * both inputs before it changes anything in the room, and closes the dialog only after every step
 * has succeeded. Meanwhile `isSaving` makes the whole dialog inert.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormControl, ReactiveFormsModule, Validators } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatCheckbox } from "@angular/material/checkbox";
import {
  MatDialogActions,
  MatDialogClose,
  MatDialogContent,
  MatDialogRef,
  MatDialogTitle,
} from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatError, MatFormField, MatInput, MatLabel, MatPrefix } from "@angular/material/input";
import { LongList } from "../../core/long-list.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { AttendeesSort } from "../control-bar/attendees-sort.ts";
import { RoomClient } from "../room-client.ts";
import { NameSearch } from "./name-search.ts";

/** Brings several attendees onto the stage at once, under a common name. */
@Component({
  selector: "create-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [
    AttendeesSort,
    Avatar,
    LongList,
    MatButton,
    MatCheckbox,
    MatDialogActions,
    MatDialogClose,
    MatDialogContent,
    MatDialogTitle,
    MatError,
    MatFormField,
    MatIcon,
    MatIconButton,
    MatInput,
    MatLabel,
    MatPrefix,
    NameSearch,
    ReactiveFormsModule,
  ],
  styles: `
    .search {
      margin: var(--vimo-space-4) 0 var(--vimo-space-2);
    }
    .people {
      height: 288px;
      overflow-y: auto;
    }
    li {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-3);
    }
    li mat-checkbox {
      margin-left: auto;
    }
  `,
  template: `
    <h2 mat-dialog-title>People on the stage</h2>
    @if (room.GS_groupedPeers.length) {
      <mat-dialog-content>
        <mat-form-field>
          <mat-label>Panel Name</mat-label>
          <input matInput placeholder="Panel name" maxlength="50" [formControl]="panelName" />
          <mat-error>Give the panel a name</mat-error>
        </mat-form-field>
        <mat-form-field class="search">
          <mat-label>Add Attendees To Panel</mat-label>
          <mat-icon matIconPrefix>search</mat-icon>
          <input #search matInput placeholder="Search by name" (input)="searchkey = search.value" />
        </mat-form-field>
        <div class="people">
          <ul
            #rows="longList"
            [longList]="room.GS_groupedPeers | nameSearch: searchkey | attendeesSort"
            [itemHeight]="48"
          >
            @for (peer of rows.shown; track peer.id) {
              <li>
                <app-avatar class="s32" [name]="peer.displayName" />
                <span class="cut">{{ peer.displayName }}</span>
                <mat-checkbox
                  [aria-label]="peer.displayName"
                  [checked]="panelist.has(peer.id)"
                  (change)="$event.checked ? panelist.add(peer.id) : panelist.delete(peer.id)"
                />
              </li>
            }
          </ul>
        </div>
        @if (attendeesError) {
          <mat-error role="alert">{{ attendeesError }}</mat-error>
        }
      </mat-dialog-content>
      <mat-dialog-actions align="end">
        <button matButton="filled" [disabled]="isSaving" [attr.aria-busy]="isSaving" (click)="createPanel()">
          Create Panel
        </button>
      </mat-dialog-actions>
    } @else {
      <mat-dialog-content>
        <div class="empty">
          <span class="art"><mat-icon>group</mat-icon></span>
          <b>No attendees available yet.</b>
        </div>
      </mat-dialog-content>
    }
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class CreatePanel {
  readonly room = inject(RoomClient);
  readonly #dialog = inject(MatDialogRef);
  /**
   * Both validators are needed: `required` refuses "" but lets "   " pass, while the pattern
   * refuses "   " but skips an empty value.
   */
  readonly panelName = new FormControl("", {
    nonNullable: true,
    validators: [Validators.required, Validators.pattern(/\S/)],
  });
  /**
   * Ids rather than records, as a person may leave while the dialog is open.
   */
  readonly panelist = new Set<string>();
  searchkey = "";
  /**
   * Empty means no error; the template shows the message only if there is text.
   */
  attendeesError = "";
  isSaving = false;

  async createPanel() {
    // Material shows a field's error once it is touched, so this reveals it even if the name was
    // never visited.
    this.panelName.markAsTouched();
    // A Set may lose its current entry during its own loop, so no copy is needed.
    for (const peerId of this.panelist) if (!this.room.peerOf(peerId)) this.panelist.delete(peerId); // they have left
    // Counted after the departed are removed: if the only person chosen has left, the size is 0
    // and the message appears.
    this.attendeesError = this.panelist.size ? "" : "Choose who is on the panel";
    // Both checks have run by now, so a missing name and a missing choice are shown together.
    if (this.panelName.invalid || this.attendeesError) return;
    this.isSaving = true;
    try {
      // One after another, each waiting for the one before. If one is rejected, the rest and the
      // renaming are skipped, the dialog stays open, and nothing here takes back those already
      // added.
      for (const peerId of this.panelist) await this.room.addPeerToStageGroup(peerId);
      // Read after the additions, so it sees the groups as they are then. The first panel group is
      // taken as the stage; if there is none, the renaming is skipped and the dialog still closes.
      const [stage] = this.room.GS_panelGroups;
      if (stage) await this.room.changeGroupName(stage.id, this.panelName.value);
      this.#dialog.close();
    } finally {
      // Runs after a failure too, as the dialog would otherwise stay inert and could be neither
      // retried nor closed.
      this.isSaving = false;
    }
  }
}
