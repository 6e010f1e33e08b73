/*
 * Switches between the list of recordings on this computer and a second list that serves both
 * other tabs. The key in `shown` picks the component, and unless it is "localRec" it is also
 * handed to the cloud list as `recType`. While either service has a recording open in its player,
 * the tabs are hidden.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatTabLink, MatTabNav, MatTabNavPanel } from "@angular/material/tabs";
import { PastRecordedEventService } from "./cloud/past-recorded-event-service.ts";
import { CloudRecordingsListComponent } from "./cloud/past-recorded-events.ts";
import { LocalRecordingsLibraryComponent } from "./library/local-recordings.ts";
import { RecordingsService } from "./recordings-service.ts";

/** The dashboard's page of recordings: on this computer, on the platform, and shared by others. */
@Component({
  selector: "recordings-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CloudRecordingsListComponent, LocalRecordingsLibraryComponent, MatTabLink, MatTabNav, MatTabNavPanel],
  template: `
    <h1 class="sr">Recordings</h1>
    <!-- The player needs the height. -->
    <nav mat-tab-nav-bar aria-label="Recordings" [tabPanel]="pane" [hidden]="isPlaying">
      @for (tab of tabs; track tab.key) {
        <button mat-tab-link [active]="shown === tab.key" (click)="shown = tab.key">
          {{ tab.label }}
          @if (tab.key === "localRec" && recordings.recordings().length) {
            <span class="count">{{ recordings.recordings().length }}</span>
          }
        </button>
      }
    </nav>
    <mat-tab-nav-panel #pane>
      @if (shown === "localRec") {
        <local-recordings />
      } @else {
        <past-recorded-events [recType]="shown" />
      }
    </mat-tab-nav-panel>
  `,
  styles: `
    :host,
    mat-tab-nav-panel {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 0;
    }
    nav {
      flex: none;
      margin-bottom: var(--vimo-space-4);
    }
    nav[hidden][hidden] {
      display: none;
    }
  `,
})
export class RecordingsPage {
  readonly recordings = inject(RecordingsService);
  readonly #cloud = inject(PastRecordedEventService);
  /**
   * The keys stay literal types, from which `shown` takes its own type. The template treats every
   * key but "localRec" as a kind of cloud recording, so a new tab of another sort needs its own
   * branch there.
   */
  readonly tabs = [
    { key: "localRec", label: "On this computer" },
    { key: "cloudRec", label: "Cloud" },
    { key: "sharedRec", label: "Shared with me" },
  ] as const;
  shown: (typeof this.tabs)[number]["key"] = "localRec";

  get isPlaying() {
    // The one is a signal and the other a plain property, which is read anew whenever the eager
    // change detection checks the page.
    return this.recordings.playing() !== null || this.#cloud.playing !== null;
  }
}
