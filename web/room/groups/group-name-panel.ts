/*
 * Holds the state behind a group's name, its lock and its menu. Editing works on a copy in
 * `groupName`, so the group itself stays untouched until a save sends the new name to the room.
 * Enter saves and Escape discards, and both then hand the focus on.
 */
import { ChangeDetectionStrategy, Component, type ElementRef, inject, Input, ViewChild } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import { fieldFocus } from "../../core/look/field-focus.ts";
import { Named } from "../../core/look/named.ts";
import { RoomClient } from "../room-client.ts";
import { GroupMenu } from "./group-menu.ts";
import { GroupMoves } from "./group-moves.ts";

/**
 * Counted after spaces at both ends are cut off.
 */
const shortestName = 2;

/** A group's name, its lock and its menu, for insiders and outsiders. */
@Component({
  selector: "group-name-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, GroupMenu, MatIcon, MatTooltip, Named],
  templateUrl: "./group-name-panel.html",
  styleUrls: ["./chip-button.css", "./group-name-panel.css"],
})
export class GroupHeaderComponent {
  readonly roomClient = inject(RoomClient);
  readonly moves = inject(GroupMoves);
  @Input({ required: true }) group!: GroupRecord;
  @ViewChild("groupNameInput") groupNameInputEle?: ElementRef<HTMLInputElement>;
  readonly #focus = fieldFocus();
  groupNameEditable = false;
  groupName: string | null = null;

  get isMine() {
    return this.group.id === this.roomClient.GS_myGroupId;
  }

  /**
   * Up to four digits at the end, with one space before them if there is one. "Group 12" gives "
   * 12" and leaves "Group" for `words`. "Room12345" gives "2345" and leaves "Room1". Together the
   * two always make up the whole name.
   */
  get number() {
    return / ?\d{1,4}$/.exec(this.group.name)?.[0] ?? "";
  }

  get words() {
    return this.group.name.slice(0, this.group.name.length - this.number.length);
  }

  /**
   * A locked group shows its lock even when locking is switched off.
   */
  get hasLock() {
    const { areGroupsInUse, Event_isLockUnlockGroupEnabled } = this.roomClient;
    return areGroupsInUse && (Event_isLockUnlockGroupEnabled || this.group.lockStatus);
  }

  editGroupName() {
    this.groupNameEditable = true;
    this.groupName = this.group.name;
    // Waits a turn, so that the field can be drawn before its text is selected.
    setTimeout(() => this.groupNameInputEle?.nativeElement.select());
  }

  /** Ignores a key that is held since it opened the field. */
  keyDown(event: KeyboardEvent) {
    // While an input method composes text, Enter belongs to it and must not save.
    if (event.isComposing || event.repeat) return;
    if (event.key === "Enter") this.groupNameSave();
    else if (event.key === "Escape") this.groupNameDiscard();
    else return;
    // Reached only by Enter and Escape, so that other keys still type.
    event.preventDefault();
    this.#focus("button.name");
  }

  groupNameSave() {
    const name = this.groupName?.trim() ?? "";
    // A name that is too short, or only spaces, sends nothing and leaves the field open.
    if (name.length < shortestName) return;
    void this.roomClient.changeGroupName(this.group.id, name);
    this.groupNameEditable = false;
  }

  groupNameDiscard() {
    this.groupName = null;
    this.groupNameEditable = false;
  }

  toggleLock() {
    void this.roomClient.setGroupLockStatus(this.group.id, !this.group.lockStatus);
  }
}
