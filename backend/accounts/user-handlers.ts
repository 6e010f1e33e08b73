import type { userCalls } from "../../protocol/rest/user-calls.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Outbox } from "../outbox/outbox.ts";
import type { Accounts } from "./accounts.ts";

export const userHandlers = (accounts: Accounts, outbox: Outbox): RestHandlers<typeof userCalls, UserRecord> => ({
  signUp: ({ fullName, email, password }) => accounts.signUp(fullName, email, password),
  signIn: ({ email, password }) => accounts.signIn(email, password),
  getUserDetails: (_, user) => ({ user }),
  getPreferences: (_, user) => ({ preferences: accounts.preferencesOf(user.id) }),
  updatePreferences: (preferences, user) => {
    accounts.setPreferences(user.id, preferences);
    return { preferences };
  },
  deleteAccount: async ({ password }, user) => {
    await accounts.delete(user, password);
    outbox.forget(user.email);
    return {};
  },
  logout: async (_, _user, token) => {
    await accounts.signOut(token);
    return {};
  },
});
