import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatButtonToggle, type MatButtonToggleChange, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatTooltip } from "@angular/material/tooltip";
import type { RoomSwitch } from "./room-switches.ts";

/** Switches that show what holds in the room: a press asks for a change, and the room's answer moves the mark. */
@Component({
  selector: "switch-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButtonToggle, MatButtonToggleGroup, MatTooltip],
  styles: `
    :host {
      display: grid;
      gap: var(--vimo-space-3);
      width: 300px;
    }
    .switch {
      display: grid;
      grid-template-columns: minmax(0, 1fr) 148px;
      align-items: center;
      gap: var(--vimo-space-3);
    }
    .title {
      font: var(--mat-sys-title-small);
    }
  `,
  template: `
    @for (item of switches; track item.title) {
      @if (item.isShown?.() ?? true) {
        <div class="switch" [matTooltip]="item.obstacle?.() ?? ''">
          <span class="title">{{ item.title }}</span>
          <mat-button-toggle-group
            hideSingleSelectionIndicator
            [attr.aria-label]="item.title"
            [value]="item.isOn()"
            [disabled]="!!item.obstacle?.()"
            (change)="choose(item, $event)"
          >
            <mat-button-toggle [value]="true">{{ item.answers[0] }}</mat-button-toggle>
            <mat-button-toggle [value]="false">{{ item.answers[1] }}</mat-button-toggle>
          </mat-button-toggle-group>
        </div>
      }
    }
  `,
})
export class SwitchList {
  @Input({ required: true }) switches!: readonly RoomSwitch[];

  choose(item: RoomSwitch, { source, value }: MatButtonToggleChange) {
    source.buttonToggleGroup.value = item.isOn();
    void item.set(value === true);
  }
}
