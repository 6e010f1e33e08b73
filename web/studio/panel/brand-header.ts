/*
 * Shows the name of the active brand, or "New look" without one, and lets the user save the look
 * under a name, start a new one or delete the brand. The menu follows studio.activeBrand: with a
 * brand it offers a new look and deletion, without one it offers saving, which opens a small form
 * below the header. The brand itself lives in StudioCanvasService, and the component keeps just
 * the state of the form. Saving goes straight to the service, while starting anew and deleting
 * first wait for a yes from preparedThings.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatMenuModule } from "@angular/material/menu";
import { fieldFocus } from "../../core/look/field-focus.ts";
import { Named } from "../../core/look/named.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { preparedThings } from "./prepared-things.ts";

/** The stage's brand, and the button that saves its look as one. */
@Component({
  selector: "brand-header",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [FormsModule, MatButton, MatFormFieldModule, MatIcon, MatIconButton, MatInput, MatMenuModule, Named],
  styles: `
    header {
      display: flex;
      align-items: center;
      gap: 8px;
      min-height: 40px;
      padding-bottom: 4px;
    }
    h2 {
      font: var(--mat-sys-title-medium);
    }
    form {
      padding: 4px 0 16px;
    }
    .buttons {
      display: flex;
      justify-content: end;
      gap: 8px;
      padding-top: 8px;
    }
  `,
  template: `
    <header>
      <mat-icon>palette</mat-icon>
      <h2 class="grow cut" [title]="studio.activeBrand?.name ?? ''">{{ studio.activeBrand?.name || "New look" }}</h2>
      <button matIconButton class="vimo-small" named="Brand options" [matMenuTriggerFor]="menu">
        <mat-icon>more_vert</mat-icon>
      </button>
    </header>
    <mat-menu #menu>
      @if (studio.activeBrand; as brand) {
        <button mat-menu-item (click)="beginNewLook()"><mat-icon>add</mat-icon>Create New Brand</button>
        <button mat-menu-item class="vimo-danger" (click)="deleteActiveBrand(brand.id)">
          <mat-icon>delete</mat-icon>Delete Brand
        </button>
      } @else {
        <button mat-menu-item (click)="openSaveBrand()"><mat-icon>bookmark_add</mat-icon>Save As Brand</button>
      }
    </mat-menu>
    @if (saveOpen) {
      <form (ngSubmit)="saveBrand()">
        <mat-form-field>
          <mat-label>Brand Name</mat-label>
          <input
            matInput
            name="name"
            class="brand-name"
            maxlength="100"
            autocomplete="off"
            placeholder="Brand Name"
            [(ngModel)]="tempBrandName"
            (keydown.escape)="saveOpen = false"
          />
        </mat-form-field>
        @if (error) {
          <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ error }}</p>
        }
        <div class="buttons">
          <button matButton type="button" (click)="saveOpen = false">Cancel</button>
          <button matButton="filled" [disabled]="!tempBrandName.trim() || isSaving" [attr.aria-busy]="isSaving">
            Save
          </button>
        </div>
      </form>
    }
  `,
})
export class BrandHeader {
  readonly studio = inject(StudioCanvasService);
  readonly #focusField = fieldFocus();
  readonly #prepared = preparedThings();
  saveOpen = false;
  /**
   * Bound to the name field. Cancel and Escape close the form without clearing it, so the typed
   * name is there again when the form reopens.
   */
  tempBrandName = "";
  /**
   * Makes the whole host inert as well as disabling Save, so a second submit cannot start from
   * here until the first has ended.
   */
  isSaving = false;
  error = "";

  openSaveBrand() {
    this.saveOpen = true;
    this.#focusField(".brand-name");
  }

  async saveBrand() {
    this.isSaving = true;
    this.error = "";
    try {
      // "  Show " is saved as "Show". A name of blanks does not get here, because the disabled
      // Save button also stops Enter from submitting.
      await this.studio.saveBrand(this.tempBrandName.trim());
      // Reached after a successful save. When it rejects, the form stays open with the name in it
      // and the reason below.
      this.tempBrandName = "";
      this.saveOpen = false;
    } catch (error) {
      this.error = reasonOf(error, "Your brand could not be saved. Try again");
    } finally {
      this.isSaving = false;
    }
  }

  async beginNewLook() {
    // With null there is no active brand, so the title and the menu switch to those of an unsaved
    // look. A no changes nothing.
    if (await this.#prepared.mayReplaceLook()) this.studio.setActiveBrand(null);
  }

  async deleteActiveBrand(id: number) {
    if (await this.#prepared.mayDeleteBrand(id)) await this.studio.deleteBrandById(id);
  }
}
