import { afterNextRender, ChangeDetectionStrategy, Component, type ElementRef, inject, Injector } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { type MatAutocomplete, MatAutocompleteModule } from "@angular/material/autocomplete";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatSelectModule } from "@angular/material/select";
import { dateFormats, timeFormats, type UserPreference } from "../../../protocol/user-record.ts";
import { AppState } from "../../core/app-state.ts";
import { buildTimeZoneOptions, findInLabel, timeZoneOption } from "../../core/dates/time-zones.ts";
import { reasonOf, unreachable } from "../../core/rest/remote.ts";
import { UserRemote } from "../../core/rest/user-remote.ts";

/** By whose clock, and in which form, all screens show times and dates. Closes with true when it was saved. */
@Component({
  selector: "app-general-settings-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [
    FormsModule,
    MatAutocompleteModule,
    MatButton,
    MatDialogModule,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatSelectModule,
  ],
  templateUrl: "./general-settings-dialog.html",
  styleUrl: "./general-settings-dialog.css",
})
export class GeneralSettingsDialog {
  readonly #dialog = inject<MatDialogRef<GeneralSettingsDialog, boolean>>(MatDialogRef);
  readonly #injector = inject(Injector);
  readonly #userRemote = inject(UserRemote);

  readonly timeZones = buildTimeZoneOptions();
  readonly timeFormats = timeFormats;
  readonly dateFormats = dateFormats;
  settings = this.withSelectableTimeZone(inject(AppState).UserPreference);
  isLoading = false;
  isSaving = false;
  errorMessage = "";

  /** The label of the chosen zone or, while the list is open, what is typed to find another one. */
  zoneText = this.chosenLabel;
  /** The zones in the list; none while it is closed, as there are many. */
  foundZones: { value: string; parts: string[] }[] = [];

  constructor() {
    void this.#load();
  }

  get chosenLabel() {
    return this.timeZones.find(({ value }) => value === this.settings.timeZone)?.label ?? "";
  }

  /** Opens the list at the chosen zone. */
  startSearch({ value }: HTMLInputElement, list: MatAutocomplete) {
    this.searchZone(value === this.chosenLabel ? "" : value);
    const read = () => {
      const { nativeElement } = list.panel as ElementRef<HTMLElement>;
      nativeElement.querySelector("[aria-current]")?.scrollIntoView({ block: "center" });
    };
    afterNextRender({ read }, { injector: this.#injector });
  }

  searchZone(typed: string) {
    this.zoneText = typed;
    this.foundZones = this.timeZones.flatMap(({ value, label }) => {
      const parts = findInLabel(label, typed);
      return parts ? [{ value, parts }] : [];
    });
  }

  endSearch() {
    this.zoneText = this.chosenLabel;
    this.foundZones = [];
  }

  async saveChanges() {
    this.errorMessage = "";
    this.isSaving = true;
    try {
      await this.#userRemote.updatePreferences(this.settings);
      this.#dialog.close(true);
    } catch (error) {
      this.errorMessage = reasonOf(error, unreachable);
    }
    this.isSaving = false;
  }

  close() {
    this.#dialog.close(false);
  }

  /** Puts a stored zone that isn't listed, such as "Etc/GMT-5", first. */
  withSelectableTimeZone(preference: UserPreference) {
    const { timeZone } = preference;
    if (!this.timeZones.some(({ value }) => value === timeZone)) this.timeZones.unshift(timeZoneOption(timeZone));
    return { ...preference };
  }

  /** Loads the preferences, as they may have been changed on another device. */
  async #load() {
    this.isLoading = true;
    this.settings = this.withSelectableTimeZone(await this.#userRemote.loadPreferencesToState());
    this.zoneText = this.chosenLabel;
    this.isLoading = false;
  }
}
