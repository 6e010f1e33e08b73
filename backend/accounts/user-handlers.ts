import type { userCalls } from "../../protocol/rest/user-calls.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { addressOf } from "../events/event-rights.ts";
import type { EventStore } from "../events/event-store.ts";
import type { Outbox } from "../outbox/outbox.ts";
import type { KeptPictures } from "../pictures.ts";
import type { CloudRecordings } from "../recordings/cloud-recordings.ts";
import type { RunningEvents } from "../room/platform.ts";
import type { Accounts } from "./accounts.ts";

interface UserParts {
  accounts: Accounts;
  events: EventStore;
  runningEvents: RunningEvents;
  outbox: Outbox;
  profilePictures: KeptPictures;
  recordings: CloudRecordings;
}

export const userHandlers = ({
  accounts,
  events,
  runningEvents,
  outbox,
  profilePictures,
  recordings,
}: UserParts): RestHandlers<typeof userCalls, UserRecord> => ({
  signUp: ({ fullName, email, password }, _, { address }) => accounts.signUp(fullName, email, password, address),
  signIn: ({ email, password }, _, { address }) => accounts.signIn(email, password, address),
  getUserDetails: (_, user) => ({ user }),
  getPreferences: (_, user) => ({ preferences: accounts.preferencesOf(user.id) }),
  updatePreferences: (preferences, user) => {
    accounts.setPreferences(user.id, preferences);
    return { preferences };
  },
  deleteAccount: async ({ password }, user, { address }) => {
    await accounts.expectPassword(user, password, address);
    for (const { eventId, eventNumber } of events.keysOf(user.id)) {
      runningEvents.end(eventNumber);
      events.delete(eventId);
    }
    outbox.forget(addressOf(user));
    recordings.forget(addressOf(user));
    accounts.delete(user);
    profilePictures.forget(user.id);
    return {};
  },
  logout: async (_, _user, { token }) => {
    await accounts.signOut(token);
    return {};
  },
});
