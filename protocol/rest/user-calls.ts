/*
 * Describes the calls by which somebody gets an account, signs in and out, keeps preferences and
 * deletes the account. Signing up and signing in need no session and give the same reply, whose
 * token and user start one; the other calls are for people signed in.
 */
import * as v from "valibot";
import { personName } from "../person-name.ts";
import { shortText } from "../texts.ts";
import { emailAddress } from "../email-address.ts";
import { userPreference, userRecord } from "../user-record.ts";
import { anyone, signedIn } from "./call.ts";

/**
 * Shared by both sign-in fields, so the message doesn't tell which of them was wrong.
 */
const wrong = "Wrong email address or password";
/** `device` goes with the next sign-in there: others' guesses don't hold it up, and nobody gets two accounts. */
const session = { token: v.string(), user: userRecord, device: v.optional(v.string(), "") };

/**
 * Sign-in checks passwords more loosely than sign-up: one of 200 characters, the longest allowed
 * there, stays within the 300 here. Preferences are sent as top-level fields but come back under
 * `preferences`, null if there are none.
 */
export const userCalls = {
  signUp: anyone(
    "POST /user/signup",
    {
      fullName: personName,
      email: emailAddress,
      password: v.pipe(
        v.string(),
        v.minLength(8, "Use at least 8 characters"),
        v.maxLength(200, "Use a shorter password"),
      ),
      device: v.optional(shortText(1000), ""),
    },
    session,
  ),
  signIn: anyone(
    "POST /user/login",
    {
      email: v.pipe(shortText(300, wrong), v.trim(), v.toLowerCase(), v.nonEmpty("Enter your email address")),
      password: v.pipe(shortText(300, wrong), v.nonEmpty("Enter your password")),
      device: v.optional(shortText(1000), ""),
    },
    session,
  ),
  getUserDetails: signedIn("GET /user/getUserDetails", {}, { user: userRecord }),
  getPreferences: signedIn("GET /user/preferences", {}, { preferences: v.nullable(userPreference) }),
  updatePreferences: signedIn("POST /user/preferences", userPreference.entries, { preferences: userPreference }),
  logout: signedIn("POST /user/logout"),
  deleteAccount: signedIn(
    "POST /user/deleteAccount",
    { password: shortText(300, "Wrong password") },
    /** As when one event is deleted, for all of them together. */
    { refunds: v.optional(v.number(), 0) },
    { once: true },
  ),
};
