import * as v from "valibot";
import { placeInRoom } from "../room/session.ts";
import { shortText } from "../texts.ts";
import { anyone } from "./call.ts";

export const songCalls = {
  /** Copies a YouTube video for people who are in an event now. Players find it under `copiesPath` and its id. */
  downloadYTVideo: anyone(
    "POST /event/downloadYTVideo",
    { url: shortText(500), ...placeInRoom.entries },
    { videoId: v.string() },
  ),
};
