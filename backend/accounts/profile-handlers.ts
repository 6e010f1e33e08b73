import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { profileCalls } from "../../protocol/rest/profile-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Accounts } from "./accounts.ts";
import type { ProfilePictures } from "./profile-pictures.ts";

export const profileHandlers = (
  accounts: Accounts,
  pictures: ProfilePictures,
): RestHandlers<typeof profileCalls, UserRecord> => ({
  completeUserDetail: ({ firstName, lastName }, { id }) => ({ user: accounts.rename(id, firstName, lastName) }),
  saveProfile: ({ image }, { id }) => {
    pictures.set(id, image);
    return {};
  },
  removeProfile: (_, { id }) => {
    pictures.delete(id);
    return {};
  },
  changePassword: async ({ oldPassword, newPassword }, user, sender) => {
    await accounts.expectPassword(user, oldPassword, sender.address);
    await accounts.changePassword(user, newPassword, sender.token);
    return {};
  },
});
