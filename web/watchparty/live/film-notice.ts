/*
 * Fills the place of a film with an icon, a line of text and whatever buttons the parent puts
 * between the tags. It only displays: clicks on those buttons are handled in the parent's
 * template.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";

/** Notice in the film's place while there is no picture. What can be done about it lies between its tags. */
@Component({
  selector: "film-notice",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  template: `
    <mat-icon>{{ icon }}</mat-icon>
    <p>{{ text }}</p>
    <div><ng-content /></div>
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
      align-content: center;
      gap: var(--vimo-space-3);
      height: 100%;
      padding: var(--vimo-space-4);
      border-radius: var(--mat-sys-corner-medium);
      background: #000;
      color: #fff;
      text-align: center;
      --vimo-icon: 32px;
    }
    p {
      max-width: 420px;
      font: var(--mat-sys-body-large);
      text-wrap: balance;
    }
    div {
      display: flex;
      flex-wrap: wrap;
      justify-content: center;
      gap: var(--vimo-space-2);
      --vimo-icon: 20px;
    }
  `,
})
export class FilmNotice {
  /**
   * The name of a Material icon. The empty string only stands until the parent's binding, which is
   * required, is set.
   */
  @Input({ required: true }) icon = "";
  @Input({ required: true }) text = "";
}
