import { ChangeDetectionStrategy, Component, ElementRef, inject, Input, NgZone } from "@angular/core";
import DOMPurify from "dompurify";

/**
 * Markup that hosts paste: players, pictures, tables with styles of their own. It lives in a page beside ours, whose
 * policy lets nothing run; here it can neither cover nor reach anything. Players run in frames of their own: they may
 * play and open a window, and neither use a visitor's devices nor put another page in the place of ours.
 */
@Component({
  selector: "host-frame",
  changeDetection: ChangeDetectionStrategy.Eager,
  styles: `
    :host {
      display: block;
      min-height: 100%;
    }
    iframe {
      display: block;
      width: 100%;
      height: 100%;
      border: 0;
    }
  `,
  template: `<iframe
    src="/assets/webinar/host-frame.html"
    [title]="named"
    [style.height.px]="height"
    allow="autoplay; encrypted-media; fullscreen; picture-in-picture"
    sandbox="allow-forms allow-popups allow-popups-to-escape-sandbox allow-presentation allow-same-origin allow-scripts"
    (load)="fill()"
  ></iframe>`,
})
export class HostFrame {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #zone = inject(NgZone);
  #markup = "";
  /** What screen readers say of it. */
  @Input() named = "From the host";
  /** As high as its content; else it fills its place. */
  @Input() grows = true;
  height: number | null = null;

  @Input({ required: true }) set markup(markup: string) {
    if (markup === this.#markup) return;
    this.#markup = markup;
    this.fill();
  }

  fill() {
    const frame = this.#element.querySelector("iframe");
    const page = frame?.contentDocument;
    if (!frame || !page?.querySelector("base")) return; // it is still being loaded
    const content = DOMPurify.sanitize(this.#markup, {
      ADD_TAGS: ["iframe", "style"],
      ADD_ATTR: ["frameborder", "scrolling", "target"],
      FORBID_TAGS: ["form", "input", "button", "select", "textarea"],
      FORCE_BODY: true, // or a style that comes first is lost
      RETURN_DOM_FRAGMENT: true,
    });
    for (const player of content?.querySelectorAll("iframe") ?? []) player.allow = frame.allow;
    page.body.replaceChildren(content ?? "");
    if (!this.grows) {
      page.documentElement.style.height = page.body.style.height = "100%";
      return;
    }
    const observer = new ResizeObserver(() => this.#zone.run(() => (this.height = page.documentElement.offsetHeight)));
    observer.observe(page.documentElement); // ends with the page in the frame
  }
}
