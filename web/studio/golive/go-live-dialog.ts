/*
 * Shows a form for server address, stream key and quality, and hands the result to whoever opened
 * the dialog. Values passed in as dialog data fill the form at first. The validators decide
 * through `canGoLive` whether the button is enabled and whether `goLive` may close with a choice.
 * Nothing is sent or stored here; that is left to the opener.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatSelectModule } from "@angular/material/select";
import { QUALITY_PRESETS } from "./quality.ts";

/**
 * Serves in both directions: as the result it is complete, with both texts trimmed, while as the
 * data that fills the form each part may be missing.
 */
export interface GoLiveChoice {
  rtmpUrl: string;
  streamKey: string;
  /** "auto", or the id of a quality. */
  qualityId: string;
}

/**
 * Makes a text field that must be filled. Both validators are needed: `Validators.pattern` accepts
 * an empty value, and `Validators.required` accepts one of spaces alone. A `RegExp` is used as it
 * stands, without added anchors, so a pattern for the whole text has to bring its own `^` and `$`.
 */
const text = (value: string, pattern: RegExp) =>
  new FormControl(value, { nonNullable: true, validators: [Validators.required, Validators.pattern(pattern)] });

/** Asks where the stream goes. Closes with the choice, or with null. */
@Component({
  selector: "youtube-go-live-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    MatButton,
    MatDialogModule,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatSelectModule,
    ReactiveFormsModule,
  ],
  styles: `
    mat-dialog-content {
      display: grid;
      align-content: start;
      gap: var(--vimo-space-4);
    }
    .step {
      display: block;
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
    .hints {
      display: grid;
      gap: 6px;
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
    .hints b {
      color: var(--mat-sys-on-surface);
      font-weight: 600;
    }
  `,
  template: `
    <h2 mat-dialog-title>Stream to YouTube <span class="step">Step 2 of 2</span></h2>
    <form [formGroup]="form" (ngSubmit)="goLive()">
      <mat-dialog-content>
        <mat-form-field>
          <mat-label>Server address</mat-label>
          <input
            matInput
            formControlName="rtmpUrl"
            placeholder="rtmp://a.rtmp.youtube.com/live2"
            spellcheck="false"
            autocomplete="off"
          />
          <mat-error>It begins with rtmp:// or rtmps://</mat-error>
        </mat-form-field>
        <mat-form-field>
          <mat-label>Stream key</mat-label>
          <input
            id="ytKey"
            matInput
            formControlName="streamKey"
            placeholder="xxxx-xxxx-xxxx-xxxx"
            spellcheck="false"
            autocomplete="off"
            [type]="showKey ? 'text' : 'password'"
          />
          <button matButton matSuffix type="button" class="vimo-small" (click)="showKey = !showKey">
            {{ showKey ? "Hide" : "Show" }}
          </button>
          <mat-error>Paste the key of your stream</mat-error>
        </mat-form-field>
        <mat-form-field>
          <mat-label>Quality</mat-label>
          <mat-select id="ytQuality" formControlName="qualityId">
            <mat-option value="auto">Auto — match this computer</mat-option>
            @for (preset of presets; track preset.id) {
              <mat-option [value]="preset.id">{{ preset.label }}</mat-option>
            }
          </mat-select>
        </mat-form-field>
        <div class="hints">
          <p><b>Your key stays on this computer</b>, sealed by its keystore.</p>
          <p>You find it in YouTube Studio under <b>Go Live → Stream</b>. Stream status then shows how it runs.</p>
        </div>
      </mat-dialog-content>
      <mat-dialog-actions align="end">
        <button matButton="tonal" class="vimo-plain" type="button" (click)="cancel()">Cancel</button>
        <button matButton="filled" [disabled]="!canGoLive"><mat-icon>sensors</mat-icon>Go live</button>
      </mat-dialog-actions>
    </form>
    <button matIconButton aria-label="Close" mat-dialog-close (click)="cancel()"><mat-icon>close</mat-icon></button>
  `,
})
export class YoutubeGoLiveDialogComponent {
  readonly #dialog = inject<MatDialogRef<unknown, GoLiveChoice | null>>(MatDialogRef);
  /**
   * Null when the dialog is opened without data, hence the `?.` at each use below.
   */
  readonly #data = inject<Partial<GoLiveChoice> | null>(MAT_DIALOG_DATA);
  readonly presets = QUALITY_PRESETS;
  /**
   * Switches only the type of the input between text and password; the value in the form stays the
   * same.
   */
  showKey = false;
  /**
   * The address may have spaces around it, as pasted text often does, but none inside; the key
   * needs just one character that isn't blank. The quality has no validator, since it starts at
   * "auto" when none is given.
   */
  readonly form = new FormGroup({
    rtmpUrl: text(this.#data?.rtmpUrl ?? "", /^\s*rtmps?:\/\/\S+\s*$/i),
    streamKey: text(this.#data?.streamKey ?? "", /\S/),
    qualityId: new FormControl(this.#data?.qualityId ?? "auto", { nonNullable: true }),
  });

  get canGoLive() {
    return this.form.valid;
  }

  /**
   * Trims what the patterns let through, so " abc " is handed on as "abc". With an invalid form
   * the dialog stays open and keeps what was typed.
   */
  goLive() {
    const { rtmpUrl, streamKey, qualityId } = this.form.getRawValue();
    if (this.canGoLive) this.#dialog.close({ rtmpUrl: rtmpUrl.trim(), streamKey: streamKey.trim(), qualityId });
  }

  cancel() {
    this.#dialog.close(null);
  }
}
