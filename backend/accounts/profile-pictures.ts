import type { Hono } from "hono";
import { profilePicturePath } from "../../protocol/rest/profile-calls.ts";
import { sendFile } from "../files/send-file.ts";
import type { KeptPictures } from "../pictures.ts";
import { callerOf } from "../rest.ts";
import type { Accounts } from "./accounts.ts";

/** What users look like. */
export function serveProfilePictures(app: Hono, accounts: Accounts, pictures: KeptPictures) {
  app.post(profilePicturePath, async (context) => {
    const path = pictures.pathOf((await callerOf(context, accounts)).id);
    return path ? sendFile(context, path, { caching: "no-store" }) : context.json({ success: true });
  });
}
