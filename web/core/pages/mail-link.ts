import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { RouterLink } from "@angular/router";
import { PageSettingsRemote } from "../rest/page-settings-remote.ts";

/** To be read behind a text that sends people to their mails: where the platform keeps these, it leads there. */
@Component({
  selector: "mail-link",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [RouterLink],
  template: `
    @if (keepsMails) {
      <a routerLink="/outbox">Open your mail</a>
    }
  `,
})
export class MailLink {
  keepsMails = false;

  constructor() {
    inject(PageSettingsRemote)
      .getPageSettings()
      .then(({ keepsMails }) => (this.keepsMails = keepsMails))
      .catch(() => {}); // then the text has to do
  }
}
