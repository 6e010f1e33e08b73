import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { Router } from "@angular/router";
import { AppState } from "../../core/app-state.ts";
import { Logo } from "../../core/look/logo.ts";
import { UserRemote } from "../../core/rest/user-remote.ts";

@Component({
  selector: "dashboard",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Logo, MatButton],
  template: `
    <app-logo />
    <h1>{{ appState.CurrentUser?.firstName }} {{ appState.CurrentUser?.lastName }}</h1>
    <button matButton (click)="signOut()">Sign out</button>
  `,
})
export class Dashboard {
  readonly appState = inject(AppState);
  readonly #userRemote = inject(UserRemote);
  readonly #router = inject(Router);

  async signOut() {
    await this.#userRemote.logout().catch(() => undefined);
    this.appState.signout();
    await this.#router.navigateByUrl("/login");
  }
}
