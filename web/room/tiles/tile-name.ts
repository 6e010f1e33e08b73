import { ChangeDetectionStrategy, Component, Input } from "@angular/core";

/** Whose tile it is, and as what they are here. */
@Component({
  selector: "tile-name",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: "cut", "[title]": "name" },
  template: `
    {{ name }}
    @if (role) {
      <span class="role">{{ role }}</span>
    }
  `,
  styles: `
    /* No name can look like it. */
    .role {
      padding: 1px 6px;
      border-radius: var(--mat-sys-corner-extra-small);
      background: var(--mat-sys-secondary-container);
      color: var(--mat-sys-on-secondary-container);
    }
  `,
})
export class TileName {
  @Input({ required: true }) name = "";
  @Input() role: "" | "(Host)" | "(Presenter)" = "";
}
