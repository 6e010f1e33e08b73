import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { nameInitial } from "./name-initial.ts";

const tints = 8;

/** Stands for a person without a picture: their initials on a colour of their own. Sizes as in `.avatar`. */
@Component({
  selector: "app-avatar",
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: "avatar", "aria-hidden": "true", "[style.background]": "tint" },
  template: "{{ initials }}",
})
export class Avatar {
  @Input({ required: true }) name = "";
  /** The person's name in rooms, if that is another one, so that their colour is the same there. */
  @Input() knownAs = "";

  get initials() {
    return nameInitial(this.name).toLocaleUpperCase();
  }

  get tint() {
    return tintOf(this.knownAs || this.name);
  }
}

export function tintOf(name: string) {
  const sum = [...name].reduce((total, letter) => (total * 31 + (letter.codePointAt(0) ?? 0)) % 9973, 0);
  return `var(--vimo-avatar-${String(sum % tints)})`;
}
