import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  type OnInit,
  Output,
} from "@angular/core";

/** The emoji picker, with data of our own. */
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
    Object.assign(picker.style, { width: "100%", height: "100%" });
    picker.style.setProperty("--background", "var(--mat-sys-surface)");
    picker.style.setProperty("--border-color", "var(--mat-sys-outline-variant)");
    picker.style.setProperty("--emoji-font-family", '"Noto Color Emoji"');
    picker.addEventListener("emoji-click", ({ detail }) => this.picked.emit(detail.unicode ?? ""));
    this.#host.append(picker);
  }
}
