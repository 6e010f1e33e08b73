/*
 * Lets the signed-in user change their names and picture, and link an address or number, in one
 * dialog. Opening it loads the user record and the picture side by side. Changes to names and
 * picture wait in the form, `croppedImageBase64` and `isProfileRemoved` until `saveProfileChanges`
 * sends them, while a link made in a `CredentialLink` is stored at once and only noted here by
 * `onLinked`.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialog, MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { firstValueFrom } from "rxjs";
import type { UserRecord } from "../../../protocol/user-record.ts";
import {
  type ImageCropData,
  ImageCropDialogComponent,
  type ImageCropResult,
} from "../../core/dialogs/image-crop-dialog.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { reasonOf, unreachable } from "../../core/rest/remote.ts";
import { UserRemote } from "../../core/rest/user-remote.ts";
import { type Credential, CredentialLink } from "./credential-link.ts";
import { isName } from "./name-rule.ts";
import { dataUrlOf, ProfilePicture } from "./profile-picture.ts";
import { ProfileRemote } from "./profile-remote.ts";

/** Name, picture, address and number of the signed-in user. Closes with true when something was saved. */
@Component({
  selector: "app-edit-profile-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [
    Avatar,
    CredentialLink,
    MatButton,
    MatDialogModule,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatProgressSpinner,
    ReactiveFormsModule,
  ],
  templateUrl: "./edit-profile-dialog.html",
  styleUrl: "./edit-profile-dialog.css",
})
export class EditProfileDialog {
  readonly dialogRef = inject<MatDialogRef<EditProfileDialog, boolean>>(MatDialogRef);
  readonly userRemote = inject(UserRemote);
  readonly #profileRemote = inject(ProfileRemote);
  readonly picture = inject(ProfilePicture);
  readonly #dialog = inject(MatDialog);

  user: UserRecord | null = null;
  readonly profileForm = new FormGroup({
    firstName: this.#nameField("firstName", [Validators.required]),
    lastName: this.#nameField("lastName"),
  });
  /**
   * The kind to link right away, or null. A `CredentialLink` of this kind sends its code on init
   * if a value is stored but not yet verified.
   */
  linkMode = inject<Credential | null>(MAT_DIALOG_DATA);
  /** Whether an address or number was linked: then there is nothing left to cancel. */
  hasLinked = false;
  isFetching = true;
  isSaving = false;
  errorMessage = "";
  showSuccessOverlay = false;
  /** A new picture that waits to be saved, in Base64. */
  croppedImageBase64 = "";
  /** Whether to delete the stored picture when the changes are saved. */
  isProfileRemoved = false;

  constructor() {
    void this.loadUserDetails();
    void this.picture.load();
  }

  /**
   * A new crop comes first, then a pending removal, which shows as empty although `picture.image`
   * keeps the stored picture until saving.
   */
  get currentProfileImage() {
    if (this.croppedImageBase64) return dataUrlOf(this.croppedImageBase64);
    return this.isProfileRemoved ? "" : this.picture.image;
  }

  get fullName() {
    return `${this.user?.firstName ?? ""} ${this.user?.lastName ?? ""}`.trim();
  }

  get isDone() {
    return this.hasLinked && !this.hasChanges && !this.linkMode;
  }

  /**
   * A name typed back to its old value still counts, as `dirty` stays set until the form is reset
   * or saved.
   */
  get hasChanges() {
    return this.profileForm.dirty || !!this.croppedImageBase64 || this.isProfileRemoved;
  }

  async loadUserDetails() {
    this.isFetching = true;
    this.errorMessage = "";
    try {
      this.user = await this.userRemote.loadUser();
      // `user` has to be set before this, because the reset runs the validators and they compare
      // with the stored names. It also makes the form pristine.
      this.profileForm.reset(this.user);
    } catch (error) {
      this.errorMessage = reasonOf(error, unreachable);
    }
    this.isFetching = false;
  }

  /** Saves a new picture. Without one everything stays as it was. */
  async onProfileSelect(chooser: HTMLInputElement) {
    // Taken before the chooser is cleared, since that empties `files`.
    const file = chooser.files?.[0];
    chooser.value = ""; // the same file can be chosen again
    if (!file) return;
    // The size is cut to whole thousands of bytes: 5,000,999 bytes count as 5000 and pass,
    // 5,001,000 are refused.
    if (!file.type.includes("image") || Math.floor(file.size / 1000) > 5000) {
      this.errorMessage = "Image size should not be above 5 MB and must be an image.";
      return;
    }
    this.errorMessage = "";
    // Shaped like the change event of a file input, with the file under `target.files`.
    const data: ImageCropData = { image: { target: { files: [file] } } };
    const crop = openDialog<unknown, ImageCropData, ImageCropResult>(this.#dialog, ImageCropDialogComponent, {
      width: "550px",
      data,
    });
    // The default keeps `firstValueFrom` from rejecting if the stream ends without a value.
    // Leaving without a crop then keeps an earlier crop or a pending removal.
    const result = await firstValueFrom(crop.afterClosed(), { defaultValue: undefined });
    if (!result) return;
    this.croppedImageBase64 = result.croppedImage;
    this.isProfileRemoved = false;
  }

  removeProfile() {
    this.croppedImageBase64 = "";
    // Without a stored picture there is nothing to delete, so only the unsaved crop is dropped.
    this.isProfileRemoved = !!this.picture.image;
  }

  /** Saves what has changed. After a failure, what was saved already isn't sent again. */
  async saveProfileChanges() {
    this.errorMessage = "";
    this.profileForm.markAllAsTouched();
    if (this.profileForm.invalid || this.isSaving) return;
    this.isSaving = true;
    const { firstName, lastName } = this.profileForm.getRawValue();
    try {
      // At most one of the two picture calls runs, as choosing a picture and removing it undo each
      // other. Each mark is cleared only once its call has succeeded, so it survives a failure for
      // the next try.
      if (this.isProfileRemoved) await this.picture.remove();
      this.isProfileRemoved = false;
      if (this.croppedImageBase64) await this.picture.save(this.croppedImageBase64);
      this.croppedImageBase64 = "";
      // The names are sent even if only the picture changed.
      await this.#profileRemote.completeUserDetail(firstName.trim(), lastName.trim(), true);
      this.profileForm.markAsPristine();
      this.#closeInTriumph();
    } catch (error) {
      this.errorMessage = reasonOf(error, unreachable);
    }
    this.isSaving = false;
  }

  /**
   * The form isn't reset here, so names typed but not saved stay.
   */
  onLinked(user: UserRecord) {
    this.user = user;
    this.hasLinked = true;
  }

  close() {
    // A link is stored already, so leaving without saving still reports true after one.
    this.dialogRef.close(this.hasLinked);
  }

  /**
   * The overlay shows for 1800 ms and the dialog closes 350 ms later, 2150 ms after saving.
   */
  #closeInTriumph() {
    this.showSuccessOverlay = true;
    setTimeout(() => {
      this.showSuccessOverlay = false;
      setTimeout(() => this.dialogRef.close(true), 350);
    }, 1800);
  }

  #nameField(name: "firstName" | "lastName", rules = [] as (typeof Validators.required)[]) {
    // Reads the stored name at each check, as the control is made while `user` is still null.
    // Blanks alone satisfy `Validators.required` but fail here, where a changed name needs a
    // letter.
    const isOwnName = isName(() => this.user?.[name] ?? "");
    return new FormControl("", { nonNullable: true, validators: [...rules, isOwnName] });
  }
}
