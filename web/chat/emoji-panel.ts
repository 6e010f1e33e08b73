/*
 * Shows an emoji picker inside its own element and passes on each pick as a string. The picker
 * library is imported when the panel initialises, so the element stays empty until that import has
 * finished.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  type OnInit,
  Output,
} from "@angular/core";

/**
 * The picker draws in a shadow root, which the page's own rules can't reach; custom properties are
 * inherited into it, so the theme's colours get in this way.
 */
const look = `
  width: 100%;
  height: 100%;
  --background: var(--mat-sys-surface);
  --border-color: var(--mat-sys-outline-variant);
  --indicator-color: var(--mat-sys-primary);
  --outline-color: var(--mat-sys-primary);
  --input-border-color: var(--mat-sys-outline);
  --input-padding: 6px 10px;
  --emoji-font-family: "Noto Color Emoji";
  --emoji-padding: 0.4rem;
`;

/** The emoji picker, with our own data. */
@Component({
  selector: "emoji-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  styles: ":host { display: block; height: 280px; }",
  template: "",
})
export class EmojiPanel implements OnInit {
  readonly #host: HTMLElement = inject(ElementRef).nativeElement;
  @Output() readonly picked = new EventEmitter<string>();

  async ngOnInit() {
    const { Picker } = await import("emoji-picker-element");
    const picker = new Picker({ dataSource: "/assets/emoji/data.json", emojiVersion: 15 });
    picker.className = "dark";
    picker.style.cssText = look;
    picker.addEventListener("emoji-click", ({ detail }) => this.picked.emit(detail.unicode ?? ""));
    this.#host.append(picker);
  }
}
