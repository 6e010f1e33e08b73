import { inject } from "@angular/core";
import { type CanActivateFn, Router } from "@angular/router";
import { fromElsewhere } from "../../../protocol/page-policy.ts";

/** The address of the page that asks for a press before it leads into this room. */
export const invitationOf = (room: string) => room.replace(/^\/(room|viewWatchParty)(?=\/)/, "/home");

/**
 * Leads people to the invitation whom another site has sent into a room, as that is entered at once. Some browsers name
 * that site also when the room is loaded again. Whoever has been there has a state in the tab's history, which only our
 * page can leave.
 */
export const InvitationGuard: CanActivateFn = (_route, { url }) => {
  const router = inject(Router);
  const [visit] = performance.getEntriesByType("navigation") as Partial<PerformanceNavigationTiming>[];
  const isSent = history.state === null && visit?.serverTiming?.some(({ name }) => name === fromElsewhere);
  return router.navigated || !isSent || router.parseUrl(invitationOf(url));
};
