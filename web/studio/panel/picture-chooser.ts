import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";

/** A button that takes a picture from a file, with a text below when something is wrong with it. */
@Component({
  selector: "picture-chooser",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  styles: `
    :host {
      display: grid;
      gap: 8px;
      width: 100%;
    }
    .tile {
      height: 60px;
      border-radius: var(--mat-sys-corner-small);
    }
    .tile mat-icon {
      margin: 0;
    }
    .refused {
      font: var(--mat-sys-body-small);
    }
  `,
  template: `
    <button
      matButton="tonal"
      class="vimo-plain"
      [class.tile]="isTile"
      [attr.aria-label]="label"
      [attr.aria-busy]="isBusy"
      [disabled]="isBusy"
      (click)="chooser.click()"
    >
      <mat-icon>add</mat-icon>{{ isTile ? "" : label }}
    </button>
    <input #chooser hidden type="file" accept="image/*" [attr.aria-label]="label" (change)="take(chooser)" />
    @if (error) {
      <p class="refused" role="alert">{{ error }}</p>
    }
  `,
})
export class PictureChooser {
  @Input({ required: true }) label = "";
  @Input() isTile = false;
  /** Adds the picture. Rejects with words for the user. */
  @Input({ required: true }) add!: (file: File) => Promise<void>;
  isBusy = false;
  error = "";

  async take(chooser: HTMLInputElement) {
    const file = chooser.files?.[0];
    chooser.value = ""; // the same file can be chosen again
    if (!file) return;
    this.isBusy = true;
    this.error = "";
    try {
      await this.add(file);
    } catch (error) {
      this.error = (error as Error).message;
    } finally {
      this.isBusy = false;
    }
  }
}
