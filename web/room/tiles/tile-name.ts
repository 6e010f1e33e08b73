import { ChangeDetectionStrategy, Component, Input } from "@angular/core";

/** Whose tile it is, and as what they are here. */
@Component({
  selector: "tile-name",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: "cut", "[title]": "name" },
  template: `{{ name }} <span class="role">{{ role }}</span>`,
  styles: `
    .role {
      color: #cfd6db;
      font-weight: 500;
    }
  `,
})
export class TileName {
  @Input({ required: true }) name = "";
  @Input() role: "" | "(Host)" | "(Presenter)" = "";
}
