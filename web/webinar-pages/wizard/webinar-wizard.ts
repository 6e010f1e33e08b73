import { Location } from "@angular/common";
import { inject, Injectable } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { Router } from "@angular/router";
import { firstValueFrom } from "rxjs";
import { daysOf } from "../../../protocol/mailed-times.ts";
import { linkOnPage } from "../../../protocol/webinar/host-links.ts";
import { deadButtonIn } from "../../../protocol/webinar/mail-markup.ts";
import { mailRules } from "../../../protocol/webinar/mail-template.ts";
import type { BlockOf } from "../../../protocol/webinar/registration-page.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { rules } from "../emails/email-fields.ts";
import { validateSchema } from "../feedback/question-kinds.ts";
import { tellsOwnDay } from "../page-blocks/event-blocks.ts";
import { SavedDialog, type SavedData } from "./saved-dialog.ts";
import { WebinarLoading } from "./webinar-loading.ts";
import { savingFailure, WebinarSaving } from "./webinar-saving.ts";
import { type TabId, tabIds, type WizardTab } from "./wizard-tab.ts";
import { WizardState } from "./wizard-state.ts";

/** What the tabs of the wizard share: the webinar with its documents, the way to other tabs, and saving. */
@Injectable()
export class WebinarWizard extends WizardState {
  readonly #dialog = inject(MatDialog);
  readonly #location = inject(Location);
  readonly #router = inject(Router);
  readonly #toast = inject(ToastService);
  readonly #saving = new WebinarSaving(this);
  readonly source = new WebinarLoading(this);

  tabs: readonly WizardTab[] = [];
  activeTab: TabId = "details";
  /** Whether one tab is open alone, without the others beside it. */
  isRegistrationsOnly = false;
  /** Checks before the webinar is saved. One that returns false stops the save, and has shown why. */
  readonly checks = new Set<() => boolean>([
    () => this.#isPageSound(),
    () => this.#areQuestionsWritten(),
    () => this.#areButtonsLinked(),
  ]);
  /** The last save. Resolves when it has ended, well or not. */
  running: Promise<unknown> = Promise.resolve();

  get shownTabs() {
    return this.tabs.filter((tab) => tab.isShown?.(this.webinar) ?? true);
  }

  /** The next tab for a new webinar. */
  get next() {
    return this.#tabFrom(tabIds.indexOf(this.activeTab) + 1);
  }

  /** Opens a tab, or the next one if it isn't there. Without a registration page the mails follow the details. */
  setTab(wanted: TabId) {
    const isMissing = wanted === "registration" && !this.webinar.enableRegistrationForm;
    const tab = this.#tabFrom(tabIds.indexOf(isMissing ? "email" : wanted));
    if (tab) this.activeTab = tab.id;
  }

  /** Leads to the dashboard, after a question if something isn't saved. */
  onCancel() {
    void this.#router.navigateByUrl("/dashboard");
  }

  /** Opens the payment settings over the webinar, so that nothing has to be saved or given up. */
  async connectPayments() {
    const { PaymentSettingsPageComponent } = await import("../../account/payment-settings-page.ts");
    const config = { id: "payment-settings", width: "760px", ariaLabel: "Payment settings" };
    await firstValueFrom(openOnce(this.#dialog, PaymentSettingsPageComponent, config).afterClosed());
  }

  /** Saves for the button of the header. */
  async updateWebinar() {
    if (!this.webinar.name.trim()) {
      this.activeTab = "details";
      this.#toast.toast("Please enter a webinar name", ToastKind.Danger);
      return;
    }
    const isNew = !this.isEditMode;
    if (await this.submitEvent().catch(() => false)) this.showSaved(isNew);
  }

  /**
   * Saves everything. Resolves with whether all files are stored too, and rejects if nothing is. The host has been
   * told.
   */
  async submitEvent() {
    if (this.loading || this.source.state !== "ready" || ![...this.checks].every((check) => check())) return false;
    const saving = this.#submit();
    this.running = saving.catch(() => {});
    return saving;
  }

  async #submit() {
    this.loading = true;
    try {
      await this.files.ready;
      const refused = await this.#saving.save();
      const names = refused.map(({ name, reason }) => `<b>${escapeMarkup(name)}</b>: ${escapeMarkup(reason)}`);
      if (refused.length) this.#toast.toast(`Saved without ${names.join("<br>")}`, ToastKind.Warning, 15_000);
      return !refused.length;
    } catch (error) {
      if (this.idError) this.activeTab = "details";
      console.error("Webinar:", error);
      this.#toast.toast(escapeMarkup(savingFailure(error)), ToastKind.Danger, 7000);
      throw error;
    } finally {
      this.loading = false;
      this.#leadReloadTo(this.webinar.eventId);
    }
  }

  /** Shows the link to share, and then leads to the dashboard. */
  showSaved(isNew = false) {
    const days = daysOf(this.webinar, this.appState.UserPreference.timeZone, "en-US", "long");
    const data: SavedData = {
      isNew,
      name: this.webinar.name,
      days,
      banner: this.bannerPreview,
      link: this.generatedLink,
    };
    const dialog = openDialog(this.#dialog, SavedDialog, { width: "480px", data });
    dialog.afterClosed().subscribe(() => {
      this.onCancel();
    });
  }

  /** Shows the block of the page that does nothing, or that may tell people to come on another day. */
  #isPageSound() {
    const { webinar } = this;
    const blocks = webinar.enableRegistrationForm ? (this.registrationData?.blocks ?? []) : [];
    const dead = blocks.find(
      (block): block is BlockOf<"button"> => block.type === "button" && !linkOnPage(block.data.url ?? ""),
    );
    const ownDays = blocks.filter((one) => tellsOwnDay(one) && this.isOutdated(one));
    const block = dead ?? ownDays[0];
    if (!block) return true;
    this.activeTab = "registration";
    this.blockToSee = block.id;
    if (dead) {
      const words = escapeMarkup(dead.data.text ?? "");
      this.#toast.toast(
        `The button "${words}" on the registration page has no link. Add one, or delete the button`,
        ToastKind.Danger,
        7000,
      );
      return false;
    }
    this.markPageAsTold(); // the host has read it, and may leave it so
    const names = ownDays.map(({ title }) => `"${escapeMarkup(title)}"`).join(", ");
    const text = `The webinar's time has changed, but its registration page still says what you wrote in ${names}. Check it, then save again`;
    this.#toast.toast(text, ToastKind.Warning, 15_000);
    return false;
  }

  /** Opens the feedback tab if a question can't be asked. That tab checks them itself while it is open. */
  #areQuestionsWritten() {
    if (this.activeTab === "feedback" || !this.feedbackData || !validateSchema(this.feedbackData).length) return true;
    this.activeTab = "feedback";
    return false;
  }

  /** Whether every button has a link. One without would go out to everybody. */
  #areButtonsLinked() {
    const { settings, templates } = this.emailData ?? {};
    for (const { key, name } of rules) {
      const template = settings?.[mailRules[key]] ? templates?.[key] : undefined;
      const button = template && deadButtonIn(template);
      if (!button) continue;
      this.activeTab = "email";
      const words = escapeMarkup(button.data.text ?? "");
      this.#toast.toast(
        `${name}: the button "${words}" has no link. Add one, or delete the button`,
        ToastKind.Danger,
        7000,
      );
      return false;
    }
    return true;
  }

  /** Puts the webinar's own address into the browser. The router would make the page anew. */
  #leadReloadTo(eventId: number | null) {
    if (!eventId) return;
    this.source.hasBecome(eventId);
    this.#location.replaceState(`/paid-webinar/manage/${String(eventId)}`);
  }

  #tabFrom(index: number) {
    const ids = tabIds.slice(Math.max(0, index));
    return ids.flatMap((id) => this.shownTabs.find((tab) => tab.id === id) ?? [])[0];
  }
}
