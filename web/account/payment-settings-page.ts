/*
 * Connects a host's Stripe account by a pasted secret key, shows whether one is stored, and
 * disconnects it. Reading the status and saving a key return the same kind of reply, and `#show`
 * alone copies it into the fields on display. The page works on its own route or inside a dialog,
 * which decides how `goBack` leaves it. Failed reading stays on the page as `refusal`, while
 * failed saving or disconnecting is told in a toast.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialog, MatDialogRef } from "@angular/material/dialog";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { Router } from "@angular/router";
import type { ReplyOf } from "../../protocol/rest/call.ts";
import type { paymentKeyCalls } from "../../protocol/rest/payment-key-calls.ts";
import { AppState } from "../core/app-state.ts";
import { DeleteConfirmationDialog } from "../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../core/dialogs/says-yes.ts";
import { Logo } from "../core/look/logo.ts";
import { PaymentKeyRemote } from "../core/rest/payment-key-remote.ts";
import { reasonOf } from "../core/rest/remote.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { Named } from "../core/look/named.ts";
import { VerifyEmail } from "./profile/verify-email.ts";

/**
 * Checks only the beginning: "sk_live_" and "rk_test_" pass, a publishable key with "pk_" doesn't.
 * Whether the key works is found out when it is saved.
 */
const keyStart = /^[sr]k_(test|live)_/;

/** Where a host's ticket money goes: the key to their own account at the provider is pasted here, once. */
@Component({
  selector: "payment-settings-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FormsModule,
    Logo,
    MatButton,
    MatFormField,
    MatIcon,
    MatIconButton,
    MatInput,
    MatLabel,
    MatProgressSpinner,
    Named,
    VerifyEmail,
  ],
  templateUrl: "./payment-settings-page.html",
  styleUrl: "./payment-settings-page.css",
})
export class PaymentSettingsPageComponent {
  readonly appState = inject(AppState);
  readonly #dialog = inject(MatDialog);
  readonly #remote = inject(PaymentKeyRemote);
  readonly #router = inject(Router);
  readonly #toast = inject(ToastService);
  /** Null on its own page. Over a webinar that is being made it is a dialog, so that nothing typed there is lost. */
  readonly #opened = inject<MatDialogRef<unknown>>(MatDialogRef, { optional: true });
  /**
   * Has to stand below `#opened`, as fields are initialized in order.
   */
  readonly backText = this.#opened ? "Back to your webinar" : "Back to dashboard";

  /**
   * True from the start, so that "not connected" isn't shown before the first answer.
   */
  isLoading = true;
  isStripeConnected = false;
  /** Whether Stripe refuses the stored key. */
  isRefused = false;
  isConnecting = false;
  stripeSecretKey = "";
  /** The stored key with only its end readable. Nobody sees more of it again. */
  maskedKey = "";
  /** Why we don't know whether a key is connected, or empty. */
  refusal = "";

  constructor() {
    void this.checkStripeStatus();
  }

  async checkStripeStatus() {
    this.isLoading = true;
    this.refusal = "";
    try {
      this.#show(await this.#remote.readPaymentKeyStatus());
    } catch (error) {
      // The connection fields keep their former values here, so `refusal` has to be looked at
      // before they are believed.
      this.refusal = reasonOf(error, "Check your connection");
    }
    this.isLoading = false;
  }

  async authorizeStripe() {
    // Copied keys often bring spaces or a line break along, and the pattern below would refuse one
    // in front.
    const key = this.stripeSecretKey.trim();
    if (!key) return this.#toast.toast("Paste your secret key first.", ToastKind.Warning, 4000);
    // Catches a wrong paste before anything is sent.
    if (!keyStart.test(key))
      return this.#toast.toast(
        "This isn't a secret key. It should start with 'sk_test_' or 'sk_live_', a restricted one with 'rk_test_' or 'rk_live_'.",
        ToastKind.Danger,
        5000,
      );
    this.isConnecting = true;
    try {
      // The reply describes the key just stored, so the status needn't be read again.
      this.#show(await this.#remote.saveStripeSecretKey(key));
      // Emptied only after success, so that the secret doesn't stay in the field. After a failure
      // the input is still there to be corrected.
      this.stripeSecretKey = "";
      this.#toast.toast("Your Stripe account is connected.", ToastKind.Success, 4000);
    } catch (error) {
      const reason = reasonOf(error, "Failed to connect to Stripe. Please verify your API key.");
      this.#toast.toast(reason, ToastKind.Danger, 5000);
    }
    this.isConnecting = false;
  }

  async disconnectStripe() {
    // Nothing has changed up to here, so a "no" can simply return.
    if (!(await saysYes(this.#dialog, DeleteConfirmationDialog, { name: "paymentKey" }))) return;
    this.isLoading = true;
    try {
      await this.#remote.disconnectStripeIntegration();
      // Reset by hand, as the status isn't read again after disconnecting. If the call fails, this
      // is skipped and the account still shows as connected.
      this.isStripeConnected = this.isRefused = false;
      this.#toast.toast("Your Stripe account is disconnected.", ToastKind.Success, 4000);
    } catch (error) {
      this.#toast.toast(reasonOf(error, "An error occurred while disconnecting."), ToastKind.Danger, 4000);
    }
    this.isLoading = false;
  }

  goBack() {
    // Closing the dialog uncovers the webinar beneath it; navigating would leave that page.
    if (this.#opened) this.#opened.close();
    else void this.#router.navigateByUrl("/dashboard");
  }

  #show({ isConnected, keyKind, keyLast4, isRefused }: ReplyOf<typeof paymentKeyCalls.readPaymentKeyStatus>) {
    this.isStripeConnected = isConnected;
    this.isRefused = isRefused;
    // An ending of "1234" gives the kind, an ellipsis and "1234"; four asterisks stand in when
    // there is none.
    this.maskedKey = `${keyKind}…${keyLast4 || "****"}`;
  }
}
