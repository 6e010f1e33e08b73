/*
 * Gives public texts their common frame: the navigation bar, a heading and a narrow column into
 * which the using page projects its content. On creation it moves the window to the top, and once
 * its view is ready it passes the document's title and the page's summary to SeoService. Inside
 * the phone app it leaves out the bar and pads the title by the safe area instead.
 */
import { type AfterViewInit, ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { Title } from "@angular/platform-browser";
import { SeoService } from "../core/navigation/seo-service.ts";
import { Navbar } from "./navbar.ts";

/** A page with text for everyone: the bar, a title and one column. */
@Component({
  selector: "public-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Navbar],
  template: `
    @if (!isRNAppCondition) {
      <header><navbar /></header>
    }
    <main>
      <div class="title" [class.in-app]="isRNAppCondition">
        <h1>{{ heading }}</h1>
      </div>
      <div class="column"><ng-content /></div>
    </main>
  `,
  styles: `
    header {
      background: var(--mat-sys-surface);
      border-bottom: 1px solid var(--mat-sys-outline-variant);
    }
    .title {
      padding: var(--vimo-space-12) var(--vimo-space-4) var(--vimo-space-8);
      text-align: center;
    }
    .in-app {
      padding-block: calc(var(--vimo-space-6) + env(safe-area-inset-top)) var(--vimo-space-4);
    }
    h1 {
      font: var(--mat-sys-headline-large);
      letter-spacing: var(--mat-sys-headline-large-tracking);
      text-wrap: balance;
    }
    .column {
      max-width: 720px;
      margin: 0 auto;
      padding: 0 var(--vimo-space-4) calc(var(--vimo-space-12) + env(safe-area-inset-bottom));
      font: var(--mat-sys-body-large);
      overflow-wrap: anywhere;
    }
  `,
})
export class PublicPage implements AfterViewInit {
  /**
   * Receives the title and the summary once, after the first render. A later change of summary is
   * not passed on.
   */
  readonly #seo = inject(SeoService);
  /**
   * Read and not written here: the title comes from the route, so it can differ from the heading
   * on the page.
   */
  readonly #title = inject(Title);
  /**
   * Required, so a template that leaves it out doesn't compile. The empty string only stands until
   * Angular sets the input, which is after the constructor.
   */
  @Input({ required: true }) heading = "";
  /** The text in previews of a link. */
  @Input({ required: true }) summary = "";
  /** Whether this is inside the phone app, which has a bar of its own. */
  readonly isRNAppCondition = !!(window as { isIOSWebView?: unknown }).isIOSWebView;

  constructor() {
    // The window keeps its scroll position when the router swaps pages. Without this, somebody who
    // comes from far down a long page would start in the middle of the text.
    scrollTo(0, 0);
  }

  ngAfterViewInit() {
    // Too early in the constructor: summary is still empty there, and the router writes a route's
    // title after it has created the page.
    this.#seo.setMetaTags(this.#title.getTitle(), this.summary);
  }
}
