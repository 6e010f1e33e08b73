/*
 * Joins the canvas, the panels and the preview around one PageEditor, and exports or imports the
 * page as a template. The editor and PageVisit are provided by this component, so its child
 * components share the same instances. The page itself and its undo steps are kept by the wizard,
 * which the editor reads and writes. The wizard can also ask for a block to be shown, and the next
 * change detection picks that up.
 */
import { CdkScrollable } from "@angular/cdk/scrolling";
import { ChangeDetectionStrategy, Component, type DoCheck, inject, viewChild } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggleModule } from "@angular/material/button-toggle";
import { MatIcon } from "@angular/material/icon";
import { download } from "../../core/export/download.ts";
import { Named } from "../../core/look/named.ts";
import { UndoButtons } from "../../core/look/undo-buttons.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { mediaAddress } from "../files/media-address.ts";
import { PageLayout } from "../page-blocks/page-layout.ts";
import { PageVisit } from "../page-blocks/page-visit.ts";
import { DesignPanel } from "./design-panel.ts";
import { PageCanvas } from "./page-canvas.ts";
import { PageEditor } from "./page-editor.ts";
import { PropertiesPanel } from "./properties-panel.ts";
import { packTemplate, templateName, UnfitTemplate, unpackTemplate } from "./template-archive.ts";

/** The tab in which a host makes the page on which people register. */
@Component({
  selector: "app-registration-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    CdkScrollable,
    DesignPanel,
    MatButton,
    MatButtonToggleModule,
    MatIcon,
    MatIconButton,
    Named,
    UndoButtons,
    PageCanvas,
    PageLayout,
    PropertiesPanel,
  ],
  providers: [PageEditor, PageVisit],
  templateUrl: "./registration-page-tab.html",
  styleUrls: ["../wizard/editor-frame.css", "./registration-page-tab.css"],
})
export class RegistrationPageTab implements DoCheck {
  readonly editor = inject(PageEditor);
  readonly parent = this.editor.parent;
  readonly #toast = inject(ToastService);
  readonly canvas = viewChild(PageCanvas);
  readonly properties = viewChild(PropertiesPanel);
  previewViewport: "desktop" | "mobile" = "desktop";

  constructor() {
    const { startTime, ticketPrice, currency } = this.parent.webinar;
    const { timeZone } = this.parent.appState.UserPreference;
    // Read once when the tab is created, with the time zone from the user's preferences.
    inject(PageVisit).event = { startTime, ticketPrice, currency, clientInfo: { timeZone } };
  }

  /** Selects the block that a save wants looked at. */
  ngDoCheck() {
    const { blockToSee: id } = this.parent;
    if (!id) return;
    // Cleared before anything else, so that the following checks don't select and reveal the block
    // again.
    this.parent.blockToSee = null;
    // Preview has to end first, because `selectBlock` does nothing while it is on.
    if (this.editor.previewMode) this.editor.togglePreviewMode();
    this.editor.selectBlock(id);
    // This hook runs before the tab's view is updated, so the canvas may not show the block yet.
    // The timeout waits until it is drawn.
    setTimeout(() => this.canvas()?.reveal(id));
  }

  get background() {
    const { backgroundType, backgroundColor, backgroundImage } = this.editor.page;
    // The colour also stands in when an image background is chosen but no image is set.
    if (backgroundType !== "image" || !backgroundImage) return backgroundColor;
    // `JSON.stringify` adds the quotes and escapes those inside, so a bracket or quote in the
    // address can't end the `url()` early.
    return `url(${JSON.stringify(mediaAddress(backgroundImage, this.parent.appState.RestUrl))}) center/cover`;
  }

  /** Opens the page's settings after a click beside all blocks. */
  onCanvasClick({ target }: Event) {
    if (this.editor.previewMode || !(target instanceof Element)) return;
    // `closest` also covers clicks on anything nested in a block or in the selection's overlay.
    if (target.closest(".canvas-element, .selection-overlay-wrapper")) return;
    this.editor.clearSelection();
    // Needed in addition, since clearing the selection leaves the right tab as it was.
    this.editor.activeRightTab = "design";
  }

  goNext() {
    this.parent.setTab("feedback");
  }

  async exportRegistrationTemplate() {
    const archive = await packTemplate(this.editor.page, async (address) => {
      // A file still held by the wizard is taken from there; only other addresses are fetched.
      const held = this.parent.files.fileAt(address);
      if (held) return held;
      const answer = await fetch(mediaAddress(address, this.parent.appState.RestUrl));
      // `fetch` doesn't reject on an error status, so without this an error page would be packed
      // as if it were the picture.
      if (!answer.ok) throw new Error(`${address} can't be loaded`);
      return answer.blob();
    });
    download(archive, templateName(this.parent.webinar.name));
  }

  async importRegistrationTemplate(file: File | undefined) {
    if (!file) return;
    try {
      // The page is replaced only after the whole archive is unpacked, so a template that fails
      // leaves the current page as it is. The replacement is one recorded change, which is why the
      // message can promise undo.
      this.editor.replace(await unpackTemplate(file, (one) => this.parent.files.hold(one)));
      this.#toast.toast("The template's page was imported. Undo brings the old one back", ToastKind.Success, 5000);
    } catch (error) {
      console.error("Registration template import failed", error);
      const text = "Unable to import this registration page template. Please check the ZIP file and try again.";
      // An UnfitTemplate carries a message meant for the host. Other errors get the general text,
      // with their details in the console.
      this.#toast.toast(error instanceof UnfitTemplate ? error.message : text, ToastKind.Danger, 7000);
    }
  }
}
