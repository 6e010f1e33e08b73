/*
 * Loads the PDF library on demand, reads the document in a worker and draws its pages into the
 * container. Success or failure is reported once, by one of two events. The component may be
 * destroyed during any wait, so a flag stops the steps that follow and a replaceable function
 * frees what exists by then.
 */
import {
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  EventEmitter,
  Input,
  type OnDestroy,
  type OnInit,
  Output,
  ViewChild,
  ViewEncapsulation,
} from "@angular/core";

/** Shows a PDF as wide as there is room, with text that can be selected and read aloud. */
@Component({
  selector: "pdf-viewer",
  changeDetection: ChangeDetectionStrategy.Eager,
  encapsulation: ViewEncapsulation.None, // the library makes the pages
  template: `<div #container><div class="pdfViewer"></div></div>`,
  styleUrl: "./pdf-viewer.css",
})
export class PdfViewer implements OnInit, OnDestroy {
  /**
   * Static, as the container is needed in `ngOnInit`, before the view is first checked.
   */
  @ViewChild("container", { static: true }) container!: ElementRef<HTMLDivElement>;
  /**
   * Read once at the start; a later change loads nothing.
   */
  @Input({ required: true }) src = "";
  @Output() readonly loaded = new EventEmitter<void>();
  @Output() readonly failed = new EventEmitter<unknown>();
  #close = () => {};
  #isClosed = false;

  ngOnInit() {
    this.#show().then(
      () => this.loaded.emit(),
      (error: unknown) => this.failed.emit(error),
    );
  }

  ngOnDestroy() {
    this.#isClosed = true;
    this.#close();
  }

  async #show() {
    const { getDocument, PDFWorker } = await import("pdfjs-dist/legacy/build/pdf.mjs");
    const { EventBus, PDFLinkService, PDFViewer } = await import("pdfjs-dist/legacy/web/pdf_viewer.mjs");
    if (this.#isClosed) return;
    const port = new Worker(new URL("./pdf.worker", import.meta.url), { type: "module" });
    const reading = getDocument({ url: this.src, worker: PDFWorker.create({ port }) });
    // Uses the viewer made further below, which is fine as nothing is observed until the first
    // page is ready.
    const width = new ResizeObserver(() => (viewer.currentScaleValue = "auto"));
    // Set before waiting for the document, so that leaving early also ends the download and then
    // the worker.
    this.#close = () => {
      width.disconnect();
      void reading.destroy().finally(() => port.terminate());
    };

    const eventBus = new EventBus();
    const linkService = new PDFLinkService({ eventBus });
    const container = this.container.nativeElement;
    const viewer = new PDFViewer({ container, eventBus, linkService });
    linkService.setViewer(viewer);
    const pages = await reading.promise;
    if (this.#isClosed) return;
    viewer.setDocument(pages);
    await viewer.firstPagePromise;
    width.observe(container);
  }
}
