import { ChangeDetectionStrategy, Component, Input } from "@angular/core";

const endLength = 8;

/** A file's name. If it is too long, its middle is left out, as the end tells the kind. */
@Component({
  selector: "file-name",
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { dir: "auto", "[title]": "name" },
  template: `<span class="cut">{{ letters.slice(0, -endLength).join("") }}</span
    ><span>{{ letters.slice(-endLength).join("") }}</span>`,
  styles: `
    :host {
      display: flex;
      min-width: 0;
    }
    span {
      white-space: pre;
    }
  `,
})
export class FileName {
  readonly endLength = endLength;
  letters: string[] = [];

  @Input({ required: true }) set name(name: string) {
    this.letters = [...name];
  }
  get name() {
    return this.letters.join("");
  }
}
