/*
 * Lists the mails that were kept for the user and handles clicks on links inside them. The
 * constructor starts `load`, which can be called again to refresh and leaves either mails or a
 * `refusal`. `follow` decides for each clicked link whether the router, the REST server or the
 * browser's own behaviour takes over.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatAccordion, MatExpansionModule } from "@angular/material/expansion";
import { MatIcon } from "@angular/material/icon";
import { Router, RouterLink } from "@angular/router";
import type { Mail } from "../../../protocol/rest/outbox-calls.ts";
import { calendarEntryPath } from "../../../protocol/rest/registration-calls.ts";
import { AppState } from "../../core/app-state.ts";
import { formatPreferredDate, formatPreferredTime } from "../../core/dates/format.ts";
import { Logo } from "../../core/look/logo.ts";
import { CleanMarkup } from "../../core/markup/clean-markup.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { OutboxRemote } from "./outbox-remote.ts";

/** Mail to the signed-in user's address that the local platform keeps instead of sending it. */
@Component({
  selector: "outbox-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CleanMarkup, Logo, MatAccordion, MatButton, MatExpansionModule, MatIcon, RouterLink],
  styleUrl: "./outbox-page.css",
  templateUrl: "./outbox-page.html",
})
export class OutboxPage {
  readonly appState = inject(AppState);
  readonly #remote = inject(OutboxRemote);
  readonly #router = inject(Router);
  /**
   * Null until a first load succeeds. A later failure keeps the mails that were already there.
   */
  mails: Mail[] | null = null;
  /** Whether mails leave the platform, so that none can be read here. */
  areSent = false;
  refusal = "";
  busy = false;

  constructor() {
    void this.load();
  }

  async load() {
    this.busy = true;
    this.refusal = "";
    try {
      // Sets both fields from one reply. The outer parentheses are needed, since a statement
      // starting with a brace would be read as a block.
      ({ mails: this.mails, areSent: this.areSent } = await this.#remote.getMails());
    } catch (error) {
      this.refusal = reasonOf(error, "Your emails can't be loaded. Check your connection and try again");
    } finally {
      this.busy = false;
    }
  }

  timeOf({ sentAt }: Mail) {
    const { UserPreference } = this.appState;
    return `${formatPreferredDate(sentAt, UserPreference)}, ${formatPreferredTime(sentAt, UserPreference)}`;
  }

  /** Follows a link into the page without loading it again. Files are left to the browser. */
  follow(click: Event) {
    // The click may land on an element within the link, such as an image.
    const link = (click.target as Element).closest("a");
    const path = link?.getAttribute("href");
    // Addresses outside the app go the browser's normal way. "//" also starts with a slash but
    // leads to another host.
    if (!link || !path?.startsWith("/") || path.startsWith("//")) return;
    if (path.startsWith(calendarEntryPath)) {
      // The click isn't cancelled, so the browser goes on to the address that is set here.
      link.href = this.appState.RestUrl + path;
      return;
    }
    // Without this the browser would load the whole app anew.
    click.preventDefault();
    void this.#router.navigateByUrl(path);
  }
}
