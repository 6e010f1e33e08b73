/*
 * Answers the calls with which users change their own account: name, picture, linked email address
 * or number, and password. The user comes as an argument of its own beside the body, so the
 * handlers work on that user's id and take none from the body. Linking goes in two calls, one that
 * sends a code and one that proves it, and both read the credential from their body through
 * `credentialOf`.
 */
import { Readable } from "node:stream";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { profileCalls } from "../../protocol/rest/profile-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { KeptPictures } from "../files/kept-pictures.ts";
import { megabyte, tooLarge } from "../files/take-file.ts";
import { Refusal } from "../refusal.ts";
import type { Accounts, Credential } from "./accounts.ts";
import type { CredentialLinks } from "./credential-links.ts";

interface ProfileParts {
  accounts: Accounts;
  profilePictures: KeptPictures;
  credentialLinks: CredentialLinks;
}

export const profileHandlers = ({
  accounts,
  profilePictures,
  credentialLinks,
}: ProfileParts): RestHandlers<typeof profileCalls, UserRecord> => ({
  completeUserDetail: ({ firstName, lastName }, { id }) => ({ user: accounts.rename(id, firstName, lastName) }),
  saveProfile: async ({ image }, { id }) => {
    const file = Buffer.from(image, "base64");
    // Measured after decoding, as base64 is about a third longer than the bytes it carries. A
    // picture of exactly two megabytes still passes.
    if (file.length > 2 * megabyte) throw tooLarge(2 * megabyte);
    await profilePictures.set(id, id, Readable.from([file]));
    return {};
  },
  removeProfile: (_, { id }) => {
    profilePictures.delete(id);
    return {};
  },
  sendLinkCredentialOtp: async (body, user, sender) => ({
    sentBy: await credentialLinks.sendCode(user, credentialOf(body), sender),
  }),
  // `otp` is split off, and what remains names the credential by the same rule as when the code
  // was sent.
  verifyLinkCredentialOtp: ({ otp, ...body }, user) => ({ user: credentialLinks.link(user, credentialOf(body), otp) }),
  changePassword: async ({ oldPassword, newPassword }, user, sender) => {
    await accounts.expectPassword(user, oldPassword, sender.network, newPassword);
    // Reached only when the check above resolves. The caller's token goes along because the
    // session that asks has to outlive the change, while the user's others end.
    await accounts.changePassword(user, newPassword, sender.token);
    return {};
  },
});

function credentialOf({ email, mobileNumber }: { email?: string | undefined; mobileNumber?: string | undefined }) {
  // An empty string counts as missing, and the email address wins if both are given: `{ email: "",
  // mobileNumber: "+4670" }` gives the number.
  const credential: Credential | undefined = email ? { email } : mobileNumber ? { mobileNumber } : undefined;
  if (!credential) throw new Refusal("Enter an email address or a mobile number");
  return credential;
}
