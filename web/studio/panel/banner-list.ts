/*
 * Lists the banners of the studio service and edits one of them in place. The row whose id is
 * selected turns into a form while the service holds a draft for it. Each change of a field goes
 * into that draft, and Save or Cancel ends it through the service. While a banner is selected, the
 * buttons for editing another and for a new one are hidden, so there is one draft at a time. Once
 * the list has reached its limit, a note takes the place of the button for a new one.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { longestBanner, mostBanners, noRoomForBanner } from "../../../protocol/brand-record.ts";
import { FieldPanel, type PanelChange, type PanelField } from "../../core/look/field-panel.ts";
import { Named } from "../../core/look/named.ts";
import { fontsList, ownFont } from "../programme/banners.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { preparedThings } from "./prepared-things.ts";

/**
 * The keys are the names of the draft's own properties: the panel reads its values from the draft
 * by them, and `change` writes back under the same names. Renaming one here alone would cut its
 * field off from the banner. The list stands outside the class, as it is the same for every
 * instance.
 */
const fields: PanelField[] = [
  {
    key: "text",
    label: "Text",
    kind: "area",
    rows: 3,
    longest: longestBanner,
    placeholder: "What your audience reads",
  },
  { key: "backgroundColor", label: "Background Color", kind: "colour", isHalf: true },
  { key: "textColor", label: "Text Color", kind: "colour", isHalf: true },
  { key: "fontSize", label: "Font Size (px)", kind: "number", least: 8, most: 400, isHalf: true },
  {
    key: "fontStyle",
    label: "Font Style",
    kind: "choice",
    options: fontsList.map((value) => ({ value, text: value === ownFont ? "Figtree" : value })),
    isHalf: true,
  },
];

/** The texts of the look, and the one that is being written. */
@Component({
  selector: "banner-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FieldPanel, MatButton, MatIcon, MatIconButton, Named],
  styleUrl: "./panel.css",
  template: `
    <h2 class="heading">Banners</h2>
    <ul>
      @for (banner of studio.bannersList; track banner.id) {
        @if (banner.id === studio.selectedEditBannerId && studio.tempBannerConfig; as config) {
          <li class="editor">
            <field-panel [fields]="fields" [values]="config" (changed)="change($event)" />
            <p class="muted">Drag it on the stage to its place.</p>
            <div class="actions end">
              <button matButton (click)="studio.discardEditBanner(banner.id)">Cancel</button>
              <button matButton="filled" [disabled]="!config.text.trim()" (click)="studio.saveEditBanner(banner.id)">
                Save
              </button>
            </div>
          </li>
        } @else {
          <li [class.on-air]="banner.isAdded">
            <b class="grow cut" [title]="banner.config.text">{{ banner.config.text }}</b>
            <button
              matIconButton
              class="vimo-small"
              [named]="banner.isAdded ? 'Remove From Stream' : 'Add To Stream'"
              [class.vimo-on]="banner.isAdded"
              (click)="studio.toggleBannerToStream(banner)"
            >
              <mat-icon>{{ banner.isAdded ? "remove_from_queue" : "add_to_queue" }}</mat-icon>
            </button>
            @if (studio.selectedEditBannerId === null) {
              <button matIconButton class="vimo-small" named="Edit" (click)="studio.editBanner(banner.id)">
                <mat-icon>edit</mat-icon>
              </button>
            }
            <button matIconButton class="vimo-small" named="Delete" (click)="deleteBanner(banner.id)">
              <mat-icon>delete</mat-icon>
            </button>
          </li>
        }
      }
    </ul>
    @if (studio.bannersList.length >= mostBanners) {
      <p class="muted">{{ noRoomForBanner }}</p>
    } @else if (studio.selectedEditBannerId === null) {
      <button matButton="tonal" class="wide" (click)="studio.createNewBanner()">
        <mat-icon>add</mat-icon>New Banner
      </button>
    }
  `,
})
export class BannerList {
  readonly studio = inject(StudioCanvasService);
  /**
   * This and the next two only make module values reachable for the template.
   */
  readonly fields = fields;
  readonly mostBanners = mostBanners;
  readonly noRoomForBanner = noRoomForBanner;
  readonly #prepared = preparedThings();

  /**
   * Works on banners that are on the stream as well as on others. The banner is left alone unless
   * the question is answered with yes, and the id is fixed before the wait, so a change of the
   * list meanwhile doesn't turn the deletion to another banner.
   */
  async deleteBanner(id: number) {
    if (await this.#prepared.mayDelete("banner")) this.studio.deleteBanner(id);
  }

  /**
   * Hands on just the changed property, under its own name: a font size of 40 arrives as `{
   * fontSize: 40 }`. It goes to the draft and not to the list, so the banner's row keeps its saved
   * text until Save is pressed.
   */
  change({ key, value }: PanelChange) {
    this.studio.updatePreviewBanner({ [key]: value });
  }
}
