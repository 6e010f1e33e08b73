import { inject, Service } from "@angular/core";
import { Title } from "@angular/platform-browser";
import { type RouterStateSnapshot, TitleStrategy } from "@angular/router";

const app = "Vimo";

/** The name of the screen, then of the app: windows and tabs are found by both. */
@Service()
export class PageTitle extends TitleStrategy {
  readonly #title = inject(Title);

  override updateTitle(state: RouterStateSnapshot) {
    const screen = this.buildTitle(state) ?? app;
    this.#title.setTitle(screen === app ? app : `${screen} · ${app}`);
  }
}
