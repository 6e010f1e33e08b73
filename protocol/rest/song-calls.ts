import * as v from "valibot";
import { placeInRoom } from "../room/session.ts";
import { shortText } from "../texts.ts";
import { anyone } from "./call.ts";

export const songCalls = {
  /** Copies a YouTube video to the platform, for who is in an event now. Its players are led to `copiesPath` and the id. */
  downloadYTVideo: anyone(
    "POST /event/downloadYTVideo",
    { url: shortText(500), ...placeInRoom.entries },
    { videoId: v.string() },
  ),
};
