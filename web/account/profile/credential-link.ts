import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, type OnInit, Output } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatSelectModule } from "@angular/material/select";
import type { UserRecord } from "../../../protocol/user-record.ts";
import { AppState } from "../../core/app-state.ts";
import { fieldFocus } from "../../core/look/field-focus.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { refusalOf } from "../../core/rest/remote.ts";
import { parseOtpError } from "./otp-error.ts";
import { countries, countryOfUser, phoneNumber, readableNumber } from "../../core/phone-numbers.ts";
import { inOurDigits } from "../../core/typed-digits.ts";
import { ProfileRemote } from "./profile-remote.ts";

export type Credential = "email" | "mobile";

const texts = {
  email: {
    label: "Email",
    add: "Add Email",
    verify: "Verify Email",
    placeholder: "Enter email address",
    missing: "Enter your full email address.",
  },
  mobile: {
    label: "Mobile Number",
    add: "Add Mobile",
    verify: "Verify Mobile",
    placeholder: "Enter mobile number",
    missing: "Enter your mobile number with country code.",
  },
};

/** An email address or phone number of the signed-in user. To link one, they enter a code that is sent to it. */
@Component({
  selector: "credential-link",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatButton, MatFormField, MatIcon, MatInput, MatLabel, MatSelectModule],
  templateUrl: "./credential-link.html",
  styleUrl: "./credential-link.css",
})
export class CredentialLink implements OnInit {
  readonly #appState = inject(AppState);
  readonly #eventRemote = inject(EventRemote);
  readonly #remote = inject(ProfileRemote);
  readonly #focusField = fieldFocus();
  readonly countries = countries;

  @Input({ required: true }) kind!: Credential;
  @Input({ required: true }) user!: UserRecord;
  /** The row in which something is being linked, as only one can be. */
  @Input({ required: true }) linkMode!: Credential | null;
  @Output() readonly linkModeChange = new EventEmitter<Credential | null>();
  @Output() readonly linked = new EventEmitter<UserRecord>();

  linkStep: "input" | "otp" = "input";
  linkValue = "";
  linkOtp = "";
  linkLoading = false;
  linkError = "";
  country = countryOfUser();
  /** The address or number to which the code was sent. */
  #credential = "";
  /** How the code came. "outbox": in the mails that stay on the platform. */
  sentBy: "text" | "mail" | "outbox" = "text";

  get texts() {
    return texts[this.kind];
  }

  get stored() {
    const { email, mobileNumber } = this.user;
    return this.kind === "email" ? email : readableNumber(mobileNumber ?? "");
  }

  get isVerified() {
    return !!this.stored && (this.kind === "email" ? this.user.isEmailVerify : this.user.isMobileVerify);
  }

  get shownCredential() {
    return this.kind === "email" ? this.#credential : readableNumber(this.#credential);
  }

  /** Sends a code at once, if the dialog was opened for that. */
  ngOnInit() {
    if (this.linkMode !== this.kind || this.isVerified) return;
    this.linkValue = this.stored;
    if (this.linkValue) void this.sendLinkOtp();
  }

  startLink() {
    this.linkStep = "input";
    this.linkValue = this.stored;
    this.linkOtp = "";
    this.linkError = "";
    this.linkModeChange.emit(this.kind);
    this.#focusField("[name=value]");
  }

  cancelLink() {
    this.linkModeChange.emit(null);
  }

  async sendLinkOtp() {
    const credential = this.kind === "email" ? this.linkValue.trim() : phoneNumber(this.linkValue, this.country);
    this.linkError = credential ? "" : this.texts.missing;
    if (!credential) return;
    await this.#try(async () => {
      try {
        this.#expectCode(credential, (await this.#remote.sendLinkCredentialOtp(this.#bodyOf(credential))).sentBy);
      } catch (error) {
        const { code, sentTo, sentBy } = refusalOf(error);
        // A code was sent a moment ago: it is on its way, or there.
        if (code === "OTP_COOLDOWN" && sentTo === credential.toLowerCase())
          this.#expectCode(credential, sentBy as typeof this.sentBy);
        throw error;
      }
    });
  }

  #expectCode(credential: string, sentBy: typeof this.sentBy) {
    this.#credential = credential;
    this.sentBy = sentBy;
    this.linkStep = "otp";
    this.linkOtp = "";
    this.#focusField("[name=code]");
  }

  async verifyLinkOtp() {
    const otp = inOurDigits(this.linkOtp).trim();
    this.linkError = otp ? "" : "Enter the code.";
    if (!otp) return;
    await this.#try(async () => {
      this.linked.emit(await this.#remote.verifyLinkCredentialOtp({ otp, ...this.#bodyOf(this.#credential) }));
      this.cancelLink();
      if (this.kind === "email") this.#eventRemote.dialogClosed(); // invitations to it are the user's from now on
    });
  }

  #bodyOf = (credential: string) => (this.kind === "email" ? { email: credential } : { mobileNumber: credential });

  /** Does something, and shows why it failed. What was typed stays. */
  async #try(work: () => Promise<void>) {
    this.linkLoading = true;
    try {
      await work();
    } catch (error) {
      this.linkError = parseOtpError(error, this.#appState.UserPreference);
    }
    this.linkLoading = false;
  }
}
