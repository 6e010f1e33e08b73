import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { RouterLink } from "@angular/router";
import { AppState } from "../app-state.ts";
import { PageSettingsRemote } from "../rest/page-settings-remote.ts";

/** A link behind a text that sends people to their mails, where the platform keeps these itself. */
@Component({
  selector: "mail-link",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [RouterLink],
  template: `
    @if (keepsMails) {
      <a routerLink="/outbox">Open your emails</a>
      @if (!appState.CurrentUser) {
        in the Vimo account of this address. If there is none, create one.
      }
    }
  `,
})
export class MailLink {
  readonly appState = inject(AppState);
  keepsMails = false;

  constructor() {
    inject(PageSettingsRemote)
      .getPageSettings()
      .then(({ keepsMails }) => (this.keepsMails = keepsMails))
      .catch(() => {}); // then there is only the text
  }
}
