import * as v from "valibot";
import { placeInRoom } from "../room/session.ts";
import { eventNumber } from "../texts.ts";
import { anyone } from "./call.ts";

/** One session with the speech recognition. */
const captionSessionConfig = v.object({
  /** Opens one socket, and only for a short time. */
  token: v.string(),
  model: v.string(),
  languageCodes: v.array(v.string()),
  /** The part of the socket's address before the token, without the platform's host. */
  address: v.string(),
  expireTime: v.string(),
});
export interface CaptionSessionConfig extends v.InferOutput<typeof captionSessionConfig> {}

const { peerId, secret } = placeInRoom.entries;

export const captionCalls = {
  /** For people who are in the event now. */
  getGeminiToken: anyone("POST /captions/geminiToken", { eventNumber, peerId, secret }, { data: captionSessionConfig }),
};
