import { Service } from "@angular/core";

/** What a webinar's host has switched on, and what is open on this page. */
@Service()
export class WebinarService {
  enablePublicChat = false;
  /** The participants panel is open. */
  isShowParticipants = false;
}
