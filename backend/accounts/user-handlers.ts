/*
 * Answers the calls about an account as a whole: signing up, in and out, its preferences and its
 * deletion. Most hand their arguments on to `accounts`. Deletion reaches into the other stores and
 * needs its order: first the password, then the events with their refunds, then mails, recordings
 * and the account itself, and last the picture and brand.
 */
import type { userCalls } from "../../protocol/rest/user-calls.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { oneByOne } from "../brakes/in-parts.ts";
import { deleteEvent, type EventParts } from "../events/event-handlers.ts";
import type { BrandStore } from "../brands.ts";
import type { KeptPictures } from "../files/kept-pictures.ts";
import type { Outbox } from "../outbox/outbox.ts";
import type { CloudRecordings } from "../recordings/cloud-recordings.ts";
import { type Accounts, provedEmailOf } from "./accounts.ts";

interface UserParts extends EventParts {
  accounts: Accounts;
  outbox: Outbox;
  profilePictures: KeptPictures;
  recordings: CloudRecordings;
  brands: BrandStore;
}

/**
 * `ofEvents` gathers the remaining parts, which `deleteEvent` needs as a whole.
 */
export const userHandlers = ({
  accounts,
  outbox,
  profilePictures,
  recordings,
  brands,
  ...ofEvents
}: UserParts): RestHandlers<typeof userCalls, UserRecord> => ({
  signUp: ({ fullName, email, password, device }, _, { network }) =>
    accounts.signUp(fullName, email, password, network, device),
  signIn: ({ email, password, device }, _, { network }) => accounts.signIn(email, password, network, device),
  getUserDetails: (_, user) => ({ user }),
  getPreferences: (_, user) => ({ preferences: accounts.preferencesOf(user.id) }),
  updatePreferences: (preferences, user) => {
    accounts.setPreferences(user.id, preferences);
    return { preferences };
  },
  deleteAccount: async ({ password }, user, { network }) => {
    // If this rejects, nothing has been deleted yet.
    await accounts.expectPassword(user, password, network);
    const { events, checkouts } = ofEvents;
    const refunds = await checkouts.closeAll({ userId: user.id }, async () => {
      let refunds = 0;
      // Events go one after the other, and what `deleteEvent` returns is added up: 2, 0 and 3 make
      // 5 refunds.
      for await (const { eventId } of oneByOne(events.keysOf(user.id))) {
        const event = events.eventById(eventId); // a team's goes with its tournament
        if (event) refunds += await deleteEvent(ofEvents, event);
      }
      // Mails and recordings are looked up by the proved email address, not by the user's id.
      outbox.forget(provedEmailOf(user));
      recordings.forget(provedEmailOf(user));
      accounts.delete(user);
      return refunds;
    });
    // Runs only after `closeAll` has resolved, so a failure in there leaves picture and brand in
    // place.
    profilePictures.forget(user.id);
    brands.forget(user.id);
    return { refunds };
  },
  logout: async (_, _user, { token }) => {
    await accounts.signOut(token);
    return {};
  },
});
