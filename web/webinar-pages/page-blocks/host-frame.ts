import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  Output,
} from "@angular/core";
import DOMPurify from "dompurify";

/**
 * Shows markup that hosts paste: players, pictures, tables with their own styles. It lives in a page beside ours, whose
 * policy lets no script run, and can neither cover nor reach anything here. Players run in frames of their own, which
 * may play and open a window, but not use a visitor's devices or replace our page.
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
    sandbox="allow-forms allow-orientation-lock allow-popups allow-popups-to-escape-sandbox allow-presentation allow-same-origin allow-scripts allow-storage-access-by-user-activation"
    (load)="fill()"
  ></iframe>`,
})
export class HostFrame {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #zone = inject(NgZone);
  #markup = "";
  #observer: ResizeObserver | null = null;
  /** What screen readers say of it. */
  @Input() named = "From the host";
  /** Whether the frame is as high as its content. Otherwise it fills its place and emits the height it would need. */
  @Input() grows = true;
  @Output() readonly filled = new EventEmitter<number>();
  height: number | null = null;

  constructor() {
    // A browser would go on looking for the removed page, and complain at each redraw.
    inject(DestroyRef).onDestroy(() => this.#observer?.disconnect());
  }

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
      ADD_ATTR: ["frameborder", "scrolling"],
      FORBID_TAGS: ["form", "input", "button", "select", "textarea"],
      FORCE_BODY: true, // or a style that comes first is lost
      RETURN_DOM_FRAGMENT: true,
    });
    for (const player of content?.querySelectorAll("iframe") ?? []) {
      player.allow = frame.allow;
      player.referrerPolicy = "strict-origin-when-cross-origin"; // some play only for sites that they know
      if (/^[^?#]+\.pdf(?=$|[?#])/i.test(player.src)) player.replaceWith(linkTo(player));
    }
    for (const link of content?.querySelectorAll("a") ?? [])
      link.setAttribute("target", link.getAttribute("href")?.startsWith("#") ? "_self" : "_blank");
    page.body.replaceChildren(content ?? "");
    this.#observer?.disconnect();
    if (!this.grows) {
      page.documentElement.style.height = page.body.style.height = "100%";
      page.body.style.display = "flow-root"; // or what stands first pushes the whole page down
      this.#observer = new ResizeObserver(() => {
        const height = neededHeight(frame, page.documentElement);
        this.#zone.run(() => this.filled.emit(height));
      });
      for (const part of [page.documentElement, ...page.body.children]) this.#observer.observe(part);
      return;
    }
    const observer = new ResizeObserver(() => {
      const height = page.documentElement.offsetHeight;
      frame.style.height = `${String(height)}px`;
      // Content that is as high as its window and has more below would grow with it for ever.
      if (page.documentElement.offsetHeight > height) observer.disconnect();
      this.#zone.run(() => (this.height = height));
    });
    this.#observer = observer;
    observer.observe(page.documentElement);
  }
}

/** The content's height, measured in a frame without any, as some content is as high as its frame. */
function neededHeight({ style }: HTMLIFrameElement, content: HTMLElement) {
  style.height = "0";
  const { scrollHeight } = content;
  style.height = "";
  return scrollHeight && scrollHeight + 1; // pages that are shown smaller are rounded
}

/** Replaces a PDF by a link to it, as browsers show none in such a restricted frame. */
function linkTo({ src, title }: HTMLIFrameElement) {
  const link = document.createElement("a");
  link.className = "document";
  link.href = src;
  link.textContent = `Open ${title || "the document"}`;
  return link;
}
