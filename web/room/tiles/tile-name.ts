/*
 * Shows a name beside marks that keep their full width, and drops the role by the width of the
 * container around it. At 180 pixels (Host) stays and (Presenter) goes; below 140 both go, and my
 * own role goes below 220.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";

/** A tile's name, and the person's role. */
@Component({
  selector: "tile-name",
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { "[title]": "name" },
  template: `
    <span class="cut" dir="auto">{{ name }}</span>
    @if (isMe) {
      <span class="me"> (You)</span>
    }
    @if (role) {
      <span class="role" [class.presenter]="role === '(Presenter)'">{{ role }}</span>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 4px;
      min-width: 0;
    }
    /* No name can push them out. */
    .me,
    .role {
      flex: none;
    }
    @container (width < 140px) {
      .role {
        display: none;
      }
    }
    /* A small tile has room for the name alone, but nobody may pass for a host. */
    @container (width < 200px) {
      .presenter {
        display: none;
      }
    }
    /* What I am here I know. */
    @container (width < 220px) {
      .me + .role {
        display: none;
      }
    }
  `,
})
export class TileName {
  @Input({ required: true }) name = "";
  @Input() isMe = false;
  /**
   * The exact text counts, as the template compares it with '(Presenter)' to set the class that
   * hides it sooner.
   */
  @Input() role: "" | "(Host)" | "(Presenter)" = "";
}
