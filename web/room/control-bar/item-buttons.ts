/*
 * Draws each visible item as a bar button, with a corner menu if it has further actions. If a
 * mouse press makes its own item disappear, the item stays in the list invisibly, so the
 * neighbours don't slide under the pointer and catch the next click. That place is given up when
 * the pointer leaves the buttons or another control fills the gap.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { BarButton, type BarButtonLook } from "./bar-button.ts";
import type { BarItem } from "./bar-items.ts";
import { CornerMenu } from "./corner-menu.ts";

/** Controls of a bar side by side, each as its button. */
@Component({
  selector: "item-buttons",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BarButton, CornerMenu, MatButton],
  styleUrl: "./bar-slot.css",
  styles: `
    :host {
      display: contents;
    }
    /* The mouse is still over its place. */
    .gone > * {
      visibility: hidden;
    }
  `,
  host: { role: "presentation", "(pointerleave)": "pressed = null" },
  template: `
    @for (item of items; track item) {
      @if (item.isShown() || (item === pressed && isPlaceFree)) {
        @let news = item.news?.();
        <li [class.gone]="!item.isShown()">
          <button
            barButton
            class="toggle"
            [icon]="item.icon"
            [look]="item.isOnAir?.() ? 'air' : look"
            [count]="item.count?.() ?? 0"
            [waiting]="item.isWaiting ? 'waiting' : ''"
            [hasNews]="!!news"
            [attr.aria-pressed]="item.isOn?.()"
            [class.busy]="item.isBusy?.()"
            (click)="press(item, $event)"
          >
            {{ news || item.caption }}
          </button>
          @if (item.more) {
            <corner-menu #corner [label]="item.caption" [does]="'More about ' + item.caption">
              <ng-template>
                @for (line of item.more; track line.caption) {
                  <button matButton (click)="line.press(); corner.popup.isOpen = false">{{ line.caption }}</button>
                }
              </ng-template>
            </corner-menu>
          }
        </li>
      }
    }
  `,
})
export class ItemButtons {
  /**
   * The loop tracks the objects themselves, so the parent should pass the same ones at each check;
   * new copies would rebuild the buttons.
   */
  @Input({ required: true }) items: BarItem[] = [];
  @Input() look: BarButtonLook = "plain";
  /** The control that was just pressed. If it disappears, its place stays free until the mouse has left. */
  pressed: BarItem | null = null;
  #before = 0;

  press(item: BarItem, event: Event) {
    // Touch and keyboard leave no pointer resting over the place, so only a mouse press is
    // remembered.
    if (event instanceof PointerEvent && event.pointerType === "mouse") this.pressed = item;
    // Must be counted before the action runs, as that may change what is shown.
    this.#before = this.#count;
    return item.press();
  }

  /** Whether its place is still empty. */
  get isPlaceFree() {
    // With 5 controls before the press and 4 after it, the place is kept. If another one appears
    // in exchange, the count is 5 again and nothing is held.
    return this.#count < this.#before;
  }

  get #count() {
    return this.items.filter((item) => item.isShown()).length;
  }
}
