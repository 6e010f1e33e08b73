import type { userCalls } from "../../protocol/rest/user-calls.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { EventStore } from "../events/event-store.ts";
import type { Outbox } from "../outbox/outbox.ts";
import type { RunningEvents } from "../room/platform.ts";
import type { Accounts } from "./accounts.ts";

export const userHandlers = (
  accounts: Accounts,
  events: EventStore,
  running: RunningEvents,
  outbox: Outbox,
): RestHandlers<typeof userCalls, UserRecord> => ({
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
    for (const { eventNumber } of events.eventsOf(user.id)) running.end(eventNumber);
    outbox.forget(user.email);
    accounts.delete(user);
    return {};
  },
  logout: async (_, _user, { token }) => {
    await accounts.signOut(token);
    return {};
  },
});
