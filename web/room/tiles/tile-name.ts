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
      <span class="role">{{ role }}</span>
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
    /* No name can look like it. */
    .role {
      padding: 1px 6px;
      border-radius: var(--mat-sys-corner-extra-small);
      background: var(--mat-sys-secondary-container);
      color: var(--mat-sys-on-secondary-container);
    }
    @container (width < 140px) {
      .role {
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
  @Input() role: "" | "(Host)" | "(Presenter)" = "";
}
