import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { BarButton, type BarButtonLook } from "./bar-button.ts";
import type { BarItem } from "./bar-items.ts";
import { CornerMenu } from "./corner-menu.ts";

/** Items of a bar side by side, each as its button. */
@Component({
  selector: "item-buttons",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BarButton, CornerMenu, MatButton],
  styleUrl: "./bar-slot.css",
  styles: ":host { display: contents; }",
  host: { role: "presentation" },
  template: `
    @for (item of items; track item) {
      @if (item.isShown()) {
        @let news = item.news?.();
        <li>
          <button
            barButton
            class="toggle"
            [icon]="item.icon"
            [look]="item.isOnAir?.() ? 'air' : look"
            [count]="item.count?.() ?? 0"
            [waiting]="!!item.isWaiting"
            [hasNews]="!!news"
            [attr.aria-pressed]="item.isOn?.()"
            [class.busy]="item.isBusy?.()"
            (click)="item.press()"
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
  @Input({ required: true }) items: BarItem[] = [];
  @Input() look: BarButtonLook = "plain";
}
