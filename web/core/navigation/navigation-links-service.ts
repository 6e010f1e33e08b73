import { inject, Service } from "@angular/core";
import { Router } from "@angular/router";

const links = { login: "/login", signup: "/signup", createEvent: "/dashboard" };

/** Ways that public pages share, and which of these pages is open. */
@Service()
export class NavigationLinksService {
  readonly #router = inject(Router);
  isJoinEventAvailable = false;
  isVimoPastEventAvailable = false;
  /** The highlight that a signed-out visitor asked for. */
  vimoPastEventId = 0;
  vimoPastlinktype = "";

  NavigationLinks(kind: keyof typeof links) {
    void this.#router.navigateByUrl(links[kind]);
  }
}
