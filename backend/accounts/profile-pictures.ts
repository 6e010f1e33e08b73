import type { Hono } from "hono";
import { profilePicturePath } from "../../protocol/rest/profile-calls.ts";
import { answerPicture, type KeptPictures } from "../pictures.ts";
import { callerOf } from "../rest.ts";
import type { Accounts } from "./accounts.ts";

/** What users look like. */
export function serveProfilePictures(app: Hono, accounts: Accounts, pictures: KeptPictures) {
  app.post(profilePicturePath, async (context) => {
    const { id } = await callerOf(context, accounts);
    const picture = pictures.pictureOf(id);
    return picture ? answerPicture(context, picture, "no-store") : context.json({ success: true });
  });
}
