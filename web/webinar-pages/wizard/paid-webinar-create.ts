/*
 * Hosts the webinar wizard: it reads from the address which webinar and tab to open, and brings in
 * the code of a tab when that tab is shown. The state lives in `WebinarWizard`, provided here, so
 * it begins and ends with this page and is shared with the tabs inside it. Each change of the
 * route's path or query runs `#open`, which chooses the tab first and then has the wizard's source
 * copy, fetch or start a webinar.
 */
import { CdkScrollable } from "@angular/cdk/scrolling";
import { NgComponentOutlet } from "@angular/common";
import { ChangeDetectionStrategy, Component, DestroyRef, ErrorHandler, inject, type Type } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { ActivatedRoute, type ParamMap, Router } from "@angular/router";
import { combineLatest } from "rxjs";
import { askBeforeReload } from "../../core/losses.ts";
import { DeleteConfirmationDialog } from "../../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { insist } from "../../core/insist.ts";
import { Logo } from "../../core/look/logo.ts";
import { Named } from "../../core/look/named.ts";
import { untilDestroyed } from "../../core/until-destroyed.ts";
import { BannerChoice } from "../../events/create/banner-choice.ts";
import { DetailsTab } from "../details/details-tab.ts";
import { tabs } from "./tabs.ts";
import { WebinarBanner } from "./webinar-banner.ts";
import { WebinarWizard } from "./webinar-wizard.ts";
import type { TabId, WizardTab } from "./wizard-tab.ts";

/** Tabs that are opened alone, from the menu of an event. */
const views: Partial<Record<string, TabId>> = {
  "registrations-only": "registrations",
  "feedback-responses-only": "feedback-responses",
};

/** Makes and manages a premium webinar. */
@Component({
  selector: "app-paid-webinar-create",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    CdkScrollable,
    DetailsTab,
    Logo,
    MatButton,
    MatIcon,
    MatIconButton,
    MatProgressSpinner,
    Named,
    NgComponentOutlet,
  ],
  providers: [WebinarWizard, WebinarBanner, { provide: BannerChoice, useExisting: WebinarBanner }],
  templateUrl: "./paid-webinar-create.html",
  styleUrl: "./paid-webinar-create.css",
})
export class PaidWebinarCreateComponent {
  readonly wizard = inject(WebinarWizard);
  readonly #dialog = inject(MatDialog);
  readonly #router = inject(Router);
  readonly #failures = inject(ErrorHandler);
  readonly #ending = untilDestroyed();
  /** The tabs whose code has come. */
  readonly #loaded = new Map<TabId, Type<unknown> | null>();

  constructor() {
    // Has to come before the subscription below: the route's parameters are there at once, and
    // `#open` looks the tab up in `wizard.tabs`.
    this.wizard.tabs = tabs;
    // Passed as a function, so that the state is read when the page is about to reload and not
    // now.
    askBeforeReload(() => this.wizard.isChanged);
    const route = inject(ActivatedRoute);
    combineLatest([route.paramMap, route.queryParamMap])
      .pipe(takeUntilDestroyed())
      .subscribe(([path, query]) => void this.#open(path.get("id"), query));
    inject(DestroyRef).onDestroy(() => this.wizard.files.forget());
  }

  get title() {
    const { isEditMode, webinar } = this.wizard;
    return isEditMode ? `Edit - ${webinar.name.trim() || "Webinar"}` : "New webinar";
  }

  /** Whether the tab has something to save. Those about people don't. */
  get hasSaveButton() {
    // The view of a single tab has no save button either, whichever tab it shows.
    const { activeTab, isRegistrationsOnly } = this.wizard;
    return !isRegistrationsOnly && activeTab !== "registrations" && activeTab !== "feedback-responses";
  }

  /**
   * A tab's name may depend on the webinar, and is then a function of it.
   */
  nameOf({ name }: WizardTab) {
    return typeof name === "string" ? name : name(this.wizard.webinar);
  }

  /** The open tab's component, or null while its code is on its way. */
  get activeComponent() {
    // Read again on each change detection, so the null stored before the import marks it as under
    // way and stops a second one from starting. The component takes its place when it comes. After
    // a failure the mark is removed, so the next reading tries again, and the error goes to the
    // app's handler. A tab without `load` stays null.
    const { activeTab } = this.wizard;
    const tab = tabs.find(({ id }) => id === activeTab);
    if (tab?.load && !this.#loaded.has(activeTab)) {
      this.#loaded.set(activeTab, null);
      insist(tab.load, this.#ending).then(
        (component) => this.#loaded.set(activeTab, component),
        (error: unknown) => {
          this.#loaded.delete(activeTab);
          this.#failures.handleError(error);
        },
      );
    }
    return this.#loaded.get(activeTab) ?? null;
  }

  /** Asks whether unsaved changes may be lost, whatever way the host leaves by. */
  async mayLeave() {
    // Work under way may still save the changes, so `isChanged` is read after it has ended.
    await this.wizard.running;
    if (!this.wizard.isChanged) return true;
    return saysYes(this.#dialog, DeleteConfirmationDialog, { name: "discardChanges" });
  }

  async #open(id: string | null, query: ParamMap) {
    const { wizard } = this;
    // With a known `view` the page shows that tab alone, and `view` wins over `tab`. "attendees"
    // is taken as another word for "registrations", and an unknown or absent tab leads to
    // "details".
    const view = views[query.get("view") ?? ""];
    const tab = query.get("tab") === "attendees" ? "registrations" : query.get("tab");
    wizard.isRegistrationsOnly = view !== undefined;
    wizard.activeTab = view ?? wizard.tabs.find((known) => known.id === tab)?.id ?? "details";

    const source = query.get("cloneFrom");
    // A source to copy goes before an id in the path. With neither, the wizard starts from
    // defaults.
    if (source) {
      if (await wizard.source.fetchCloneSource(Number(source)))
        await this.#router.navigate([], {
          queryParams: { cloneFrom: null },
          queryParamsHandling: "merge",
          replaceUrl: true,
        });
    } else if (id) await wizard.source.fetchEventDetails(Number(id));
    else wizard.source.initDefaults();
  }
}
