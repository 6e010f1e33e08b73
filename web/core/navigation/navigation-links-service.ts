import { inject, Service } from "@angular/core";
import { Router } from "@angular/router";

const links = { login: "/login", signup: "/signup", createEvent: "/dashboard" };

/** The ways between public pages, and which of them is open. */
@Service()
export class NavigationLinksService {
  readonly #router = inject(Router);
  isJoinEventAvailable = false;
  isVimoPastEventAvailable = false;
  /** The recording that a signed-out visitor asked for. */
  vimoPastEventId = 0;
  vimoPastlinktype = "";

  NavigationLinks(kind: keyof typeof links) {
    void this.#router.navigateByUrl(links[kind]);
  }
}
