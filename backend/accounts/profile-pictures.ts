/*
 * Adds the route by which callers fetch their own picture. Nothing in the request names another
 * user: the id comes from `callerOf`.
 */
import type { Hono } from "hono";
import { profilePicturePath } from "../../protocol/rest/profile-calls.ts";
import type { KeptPictures } from "../files/kept-pictures.ts";
import { sendFile } from "../files/send-file.ts";
import { callerOf } from "../rest.ts";
import type { Accounts } from "./accounts.ts";

interface PictureParts {
  accounts: Accounts;
  profilePictures: KeptPictures;
}

/** Serves the pictures of users. */
export function serveProfilePictures(app: Hono, { accounts, profilePictures }: PictureParts) {
  app.post(profilePicturePath, async (context) => {
    const path = profilePictures.pathOf((await callerOf(context, accounts)).id);
    // Having no picture is no error: the answer is then JSON, which callers tell apart by its
    // content type.
    return path ? sendFile(context, path, { caching: "no-store" }) : context.json({ success: true });
  });
}
