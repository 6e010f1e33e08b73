/*
 * Picks a guide by the name in the page's address and hands the PDF's address to the viewer, whose
 * events move the page from loading to shown or failed. The viewer stays in place between loading
 * and shown, and only the spinner goes. On failure it is removed, so "Try again" makes a new one
 * that loads from the start.
 */
import { ChangeDetectionStrategy, Component, inject, Input, type OnInit } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { Router } from "@angular/router";
import { AppEnvironment } from "../../core/environment.ts";
import { guides } from "../texts/questions.ts";
import { PdfViewer } from "./pdf-viewer.ts";

/** Shows a guide inside the page, as phones open no PDF in a window of their own. */
@Component({
  selector: "pdf-view-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton, MatProgressSpinner, PdfViewer],
  template: `
    <header>
      <button matIconButton aria-label="Back to my events" (click)="backToDashboard()">
        <mat-icon>arrow_back</mat-icon>
      </button>
      @if (content === "faq") {
        <h1>{{ guides.faq.title }}</h1>
      }
    </header>
    <main>
      @if (state === "failed") {
        <div class="empty" role="alert">
          <span class="art"><mat-icon>cloud_off</mat-icon></span>
          <b>The guide could not be loaded</b>
          <span class="muted">Check your connection</span>
          <button matButton="tonal" class="vimo-small" (click)="state = 'loading'">Try again</button>
        </div>
      } @else {
        @if (state === "loading") {
          <mat-spinner diameter="32" aria-label="Loading the guide" />
        }
        <pdf-viewer [src]="pdfSrc" (loaded)="state = 'shown'" (failed)="fail($event)" />
      }
    </main>
  `,
  styles: `
    :host {
      display: grid;
      grid-template: auto minmax(0, 1fr) / minmax(0, 1fr);
      height: 100dvh;
    }
    header {
      display: grid;
      grid-template-columns: 40px minmax(0, 1fr) 40px;
      align-items: center;
      min-height: 60px;
      padding: 0 var(--vimo-space-3);
      background: var(--mat-sys-surface);
      border-bottom: 1px solid var(--mat-sys-outline-variant);
    }
    h1 {
      font: var(--mat-sys-title-medium);
      text-align: center;
    }
    main {
      position: relative;
      display: grid;
      place-content: center;
    }
  `,
})
export class PdfViewPageComponent implements OnInit {
  readonly #router = inject(Router);
  readonly guides = guides;
  /** The guide's name, from the page's address. */
  @Input() content = "faq";
  /**
   * The FAQ is the fallback: an unknown name still shows this guide, though without the title,
   * which depends on the name itself.
   */
  pdfSrc = addressOf("faq");
  state: "loading" | "shown" | "failed" = "loading";

  ngOnInit() {
    // Inputs aren't set yet in the constructor, so the name can be read here at the earliest.
    if (isGuide(this.content)) this.pdfSrc = addressOf(this.content);
  }

  fail(error: unknown) {
    // The reason goes to the console only, as readers get a general message.
    console.error("The guide could not be loaded", error);
    this.state = "failed";
  }

  backToDashboard() {
    void this.#router.navigateByUrl("/dashboard");
  }
}

type Guide = keyof typeof guides;
/**
 * Looks at own keys only, so that an address with "toString" doesn't pass as a guide by an
 * inherited name.
 */
const isGuide = (key: string): key is Guide => Object.hasOwn(guides, key);
/**
 * Defined below the class that uses it, which works because the fields are set when a page is
 * made, after the whole module has run.
 */
const addressOf = (key: Guide) => `${AppEnvironment.downloadSite}/downloads/${guides[key].file}`;
