import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatButtonToggle, type MatButtonToggleChange, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatTooltip } from "@angular/material/tooltip";
import type { RoomSwitch } from "./room-switches.ts";

/** Switches that show the room's settings. A press asks for a change, and the mark moves with the room's answer. */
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
          >
            <mat-button-toggle [value]="true" (change)="choose(item, $event)">{{ item.answers[0] }}</mat-button-toggle>
            <mat-button-toggle [value]="false" (change)="choose(item, $event)">{{ item.answers[1] }}</mat-button-toggle>
          </mat-button-toggle-group>
        </div>
      }
    }
  `,
})
export class SwitchList {
  @Input({ required: true }) switches!: readonly RoomSwitch[];
  /** The last choices that the room hasn't answered yet, by title. */
  readonly #wishes = new Map<string, boolean>();

  /** Asks for a change. Pressing the marked answer takes back one that is on its way. */
  async choose(item: RoomSwitch, { source, value: on }: MatButtonToggleChange & { value: boolean }) {
    const { title } = item;
    source.buttonToggleGroup.value = item.isOn();
    if (on === (this.#wishes.get(title) ?? item.isOn())) return;
    this.#wishes.set(title, on);
    try {
      await item.set(on);
    } finally {
      if (this.#wishes.get(title) === on) this.#wishes.delete(title);
    }
  }
}
