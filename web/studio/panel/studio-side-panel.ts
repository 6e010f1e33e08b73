/*
 * Hosts the sections beside the stage and switches between three tabs: the current look, the
 * banners and the saved brands. On start it marks the room's side panel as in use and loads the
 * brands; on destruction it undoes what would outlast it, the mixer dialog included. The service
 * is told whether the banner tab is showing, so tabs have to be changed through setActivePanel and
 * not by setting activePanelName.
 */
import {
  ChangeDetectionStrategy,
  Component,
  inject,
  Input,
  type OnDestroy,
  type OnInit,
  ViewChild,
} from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { RoomClient } from "../../room/room-client.ts";
import { FoldSection } from "../fold-section.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { AudioMixerDialogComponent } from "./audio-mixer.ts";
import { BackgroundSection } from "./background-section.ts";
import { BannerList } from "./banner-list.ts";
import { BrandHeader } from "./brand-header.ts";
import { BrandList } from "./brand-list.ts";
import { ClipSection } from "./clip-section.ts";
import { LayoutSection } from "./layout-section.ts";
import { LogoSection } from "./logo-section.ts";
import { ScoreSection } from "./score-section.ts";
import { WebInputSection } from "./web-input-section.ts";

type PanelName = "brand" | "banner" | "brands";

/** The panel beside the stage: everything that can be put on it, and how it looks. */
@Component({
  selector: "studio-side-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    BackgroundSection,
    BannerList,
    BrandHeader,
    BrandList,
    ClipSection,
    FoldSection,
    LayoutSection,
    LogoSection,
    MatButton,
    MatIcon,
    ScoreSection,
    WebInputSection,
  ],
  templateUrl: "./studio-side-panel.html",
  styleUrl: "./studio-side-panel.css",
  host: { class: "panel", role: "complementary", "aria-label": "Studio panel" },
})
export class StudioSidePanel implements OnInit, OnDestroy {
  readonly studio = inject(StudioCanvasService);
  readonly roomClient = inject(RoomClient);
  readonly #dialog = inject(MatDialog);
  readonly #panel = inject(SidePanel);
  /** False for a cricket studio. */
  @Input() isNormalStudio = false;
  activePanelName: PanelName = "brand";
  /**
   * Set by Angular from the rendered view, and undefined while no header is in it.
   */
  @ViewChild(BrandHeader) brandHeader?: BrandHeader;
  readonly tabs: { name: PanelName; label: string; icon: string }[] = [
    { name: "brand", label: "Brand", icon: "palette" },
    { name: "banner", label: "Banners", icon: "title" },
    { name: "brands", label: "Saved", icon: "bookmarks" },
  ];

  ngOnInit() {
    this.#panel.isInUse = true;
    // Not awaited: BrandList reads the result, or the failure text, from the service.
    void this.studio.getAllBrands();
  }

  ngOnDestroy() {
    this.studio.isBannerListOpen = false;
    // Dialogs live in an overlay outside this component, so Angular does not remove them with it.
    // The dialog is found by its fixed id, and nothing happens when it is not open.
    this.#dialog.getDialogById(AudioMixerDialogComponent.config.id)?.close();
    this.#panel.isInUse = false;
  }

  setActivePanel(name: PanelName) {
    this.activePanelName = name;
    // Any tab but "banner" sets this to false.
    this.studio.isBannerListOpen = name === "banner";
  }

  saveBrand() {
    this.setActivePanel("brand");
    // Does nothing when no header is rendered at this moment.
    this.brandHeader?.openSaveBrand();
  }

  openAudioMixerDialog() {
    this.studio.openAudioMixer();
    const mixer = openOnce(this.#dialog, AudioMixerDialogComponent, AudioMixerDialogComponent.config);
    // Tells the service however the dialog was closed, also from ngOnDestroy. afterClosed
    // completes after it emits, so there is nothing to unsubscribe.
    mixer.afterClosed().subscribe(() => this.studio.closeAudioMixer());
  }
}
