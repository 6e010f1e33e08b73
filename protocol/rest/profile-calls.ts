import * as v from "valibot";
import { personName, readableName } from "../person-name.ts";
import { enteredCode, shortText } from "../texts.ts";
import { emailAddress } from "../email-address.ts";
import { userRecord } from "../user-record.ts";
import { signedIn } from "./call.ts";

/** Only letters, digits and the eight signs, with at least one capital, one small letter, one digit and one sign. */
export const passwordPattern = /^(?=.*[a-z])(?=.*[A-Z])(?=.*\d)(?=.*[@$!%*?&#])[A-Za-z\d@$!%*?&#]{8,}$/;

/** Where the signed-in user's picture is, asked for by POST. The reply is JSON when there is none. */
export const profilePicturePath = "/user/getProfile";

/** An address or a phone number. */
const credential = {
  email: v.optional(emailAddress),
  /** A phone number with its country's code: "+46701740605". */
  mobileNumber: v.optional(v.pipe(v.string(), v.regex(/^\+[1-9]\d{5,14}$/, "Enter the number with its country code"))),
};

export const profileCalls = {
  completeUserDetail: signedIn(
    "POST /user/completeUserDetail",
    {
      firstName: personName,
      /** May be empty, as many people have only one name. */
      lastName: v.pipe(v.string(), v.transform(readableName), v.maxLength(100, "Use a shorter name")),
      confirmAge: v.boolean(),
    },
    { user: userRecord },
  ),
  /** The picture's bytes in Base64. */
  saveProfile: signedIn("POST /user/saveProfile", { image: shortText(3_000_000) }, {}, { mostBytes: 3_000_000 }),
  removeProfile: signedIn("POST /user/removeProfile"),
  /** Sends a code to an address or a phone. `sentBy` is "outbox" where mails stay on the platform's own page. */
  sendLinkCredentialOtp: signedIn(
    "POST /user/sendLinkCredentialOtp",
    credential,
    { sentBy: v.picklist(["text", "mail", "outbox"]) },
    { once: true },
  ),
  verifyLinkCredentialOtp: signedIn(
    "POST /user/verifyLinkCredentialOtp",
    { otp: enteredCode, ...credential },
    { user: userRecord },
    { once: true },
  ),
  changePassword: signedIn("POST /user/changePassword", {
    oldPassword: shortText(300, "Wrong password"),
    newPassword: v.pipe(
      v.string(),
      v.regex(passwordPattern, "Must include uppercase, lowercase, a number and a special character."),
      v.maxLength(200, "Use a shorter password"),
    ),
  }),
};
