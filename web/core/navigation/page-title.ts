import { inject, Service } from "@angular/core";
import { Title } from "@angular/platform-browser";
import { type RouterStateSnapshot, TitleStrategy } from "@angular/router";

const app = "Vimo";

/** Titles of windows and tabs: the name of the screen, and then of the app. */
@Service()
export class PageTitle extends TitleStrategy {
  readonly #title = inject(Title);

  override updateTitle(state: RouterStateSnapshot) {
    const screen = this.buildTitle(state) ?? app;
    this.#title.setTitle(screen === app ? app : `${screen} · ${app}`);
  }
}
