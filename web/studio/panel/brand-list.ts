/*
 * Lists the saved brands, marks the active one and lets the user apply or delete the others; the
 * active one can be deleted too. The list comes from studio.myBrands; while that is missing, a
 * failure text with a retry button takes its place, or nothing but the heading as long as there is
 * no failure either. Applying and deleting both run through #try, which owns the busy flag and the
 * error text. Questions to the user come from preparedThings and are asked inside that run, so the
 * buttons stay disabled while a dialog is open.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Named } from "../../core/look/named.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { preparedThings } from "./prepared-things.ts";

/** All brands of the broadcaster. */
@Component({
  selector: "brand-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton, Named],
  styleUrl: "./panel.css",
  template: `
    <h2 class="heading">My brands</h2>
    @if (studio.myBrands) {
      <ul [attr.aria-busy]="isBusy">
        @for (brand of studio.myBrands; track brand.id) {
          <li>
            <b class="grow cut" [title]="brand.name">{{ brand.name }}</b>
            @if (brand.id === studio.activeBrand?.id) {
              <span class="chip">Active</span>
            } @else {
              <button
                matButton="tonal"
                class="vimo-small"
                [attr.aria-label]="'Apply Brand ' + brand.name"
                [disabled]="isBusy"
                (click)="applyBrand(brand.id)"
              >
                Apply
              </button>
            }
            <button
              matIconButton
              class="vimo-small"
              [named]="'Delete ' + brand.name"
              [disabled]="isBusy"
              (click)="deleteBrand(brand.id)"
            >
              <mat-icon>delete</mat-icon>
            </button>
          </li>
        } @empty {
          <li class="empty">
            <span class="art"><mat-icon>bookmarks</mat-icon></span>
            <b>No brands yet</b>
            @if (canSave) {
              <small>Save the look of your stage to use it again</small>
              <button matButton="tonal" (click)="saved.emit()"><mat-icon>bookmark_add</mat-icon>Save As Brand</button>
            }
          </li>
        }
      </ul>
    } @else if (studio.brandsFailure) {
      <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ studio.brandsFailure }}</p>
      <button matButton="tonal" (click)="studio.getAllBrands()">Try again</button>
    }
    @if (error) {
      <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ error }}</p>
    }
  `,
})
export class BrandList {
  readonly studio = inject(StudioCanvasService);
  @Input({ required: true }) canSave = false;
  /**
   * Emits once the service has applied a brand, not when the user says no or the call fails.
   */
  @Output() readonly applied = new EventEmitter<void>();
  /** Emits when the current look is to become the first brand. */
  @Output() readonly saved = new EventEmitter<void>();
  readonly #prepared = preparedThings();
  /**
   * One flag for the whole list: work on one brand disables the Apply and Delete buttons of all
   * rows.
   */
  isBusy = false;
  error = "";

  applyBrand(id: number) {
    return this.#try(async () => {
      // A no ends the work as a success: no error appears, and applied stays silent.
      if (!(await this.#prepared.mayReplaceLook())) return;
      await this.studio.applyBrand(id);
      this.applied.emit();
    });
  }

  deleteBrand(id: number) {
    return this.#try(async () => {
      if (await this.#prepared.mayDeleteBrand(id)) await this.studio.deleteBrandById(id);
    });
  }

  /**
   * Runs one piece of work at a time for the buttons. It turns a rejection into text below the
   * list instead of passing it on, so callers get a promise that resolves either way.
   */
  async #try(work: () => Promise<void>) {
    this.isBusy = true;
    this.error = "";
    try {
      await work();
    } catch (error) {
      this.error = reasonOf(error, "That didn't work. Try again");
    } finally {
      // In finally, so that the buttons come back after a no, a success and a failure alike.
      this.isBusy = false;
    }
  }
}
