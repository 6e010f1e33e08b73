/*
 * Draws two icon buttons for one element, where the icon shows the present state and the label
 * names the action a click will take. A click hands the element to the shared StreamStudio, and
 * nothing is changed or remembered here. The host has display: contents, so it makes no box of its
 * own and both buttons take part directly in the layout of the row or panel around them.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Named } from "../../../core/look/named.ts";
import type { StreamElement } from "../stream-element.ts";
import { StreamStudio } from "./stream-studio.ts";

/** Buttons that hide an element, and lock its place. */
@Component({
  selector: "layer-switches",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, Named],
  styles: `
    :host {
      display: contents;
    }
  `,
  template: `
    <button
      matIconButton
      class="vimo-small"
      [named]="(element.visible ? 'Hide ' : 'Show ') + name"
      (click)="studio.toggleVisible(element)"
    >
      <mat-icon>{{ element.visible ? "visibility" : "visibility_off" }}</mat-icon>
    </button>
    <button
      matIconButton
      class="vimo-small"
      [named]="(element.locked ? 'Unlock ' : 'Lock ') + name"
      (click)="studio.toggleLock(element)"
    >
      <mat-icon [class.fill]="element.locked">{{ element.locked ? "lock" : "lock_open_right" }}</mat-icon>
    </button>
  `,
})
export class LayerSwitches {
  readonly studio = inject(StreamStudio);
  @Input({ required: true }) element!: StreamElement;
  /** The element's name in the buttons' labels. */
  @Input({ required: true }) name = "";
}
