import * as v from "valibot";
import { placeInRoom } from "../room/session.ts";
import { anyId, shortText } from "../texts.ts";
import { anyone } from "./call.ts";

const count = v.optional(v.pipe(v.number(), v.integer(), v.minValue(0)), 0);
const tokenUsage = v.object({ promptTokens: count, completionTokens: count, totalTokens: count });
export interface AiTokenUsage extends v.InferOutput<typeof tokenUsage> {}

export const summaryCalls = {
  /** Asks about a meeting, for people who are in it now. All questions for one summary have the same `aiRequestId`. */
  getMeetingSummary: anyone(
    "POST /intelligence/summary",
    { prompt: shortText(50_000), conversation: shortText(1_500_000), aiRequestId: anyId, ...placeInRoom.entries },
    { text: v.string(), usage: v.optional(tokenUsage, {}) },
    { mostBytes: 1_500_000 }, // a day's talk
  ),
};
