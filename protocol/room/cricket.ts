import * as v from "valibot";
import { anyId, shortText } from "../texts.ts";
import { request } from "./message.ts";

const address = shortText(500);
const match = { clubId: anyId, matchId: anyId };
/** Where score card and clips are. What begins with "/" is on the platform itself. */
const place = { liveCricketScorecardUrl: address };
const status = v.object({ status: v.boolean() });

/** The match that a studio shows live, and what hosts let others do with it. */
export const cricket = {
  requests: {
    shareClubIdMatchIdToPeer: request(v.object(match), v.object(place)),
    allowLiveHighlightStatus: request(status),
    allowScorecardStatus: request(status),
    /** Starts a copy of the studio's programme that any player can show. Sent by whoever makes the programme. */
    startRTC2HLS: request(),
    stopRTC2HLS: request(),
  },
  notifications: {
    shareClubIdMatchIdToPeerCase: v.object({ ...match, ...place }),
    allowLiveHighlightStatusChange: status,
    allowScorecardStatusChange: status,
  },
  snapshot: {
    cricketStudioScorecardData: v.object({
      clubId: v.nullish(anyId, null),
      matchId: v.nullish(anyId, null),
      liveCricketScorecardUrl: v.nullish(address, null),
      allowLiveHighlights: v.nullish(v.boolean(), false),
      allowScorecard: v.nullish(v.boolean(), true),
    }),
  },
};
export type StudioMatch = v.InferOutput<typeof cricket.snapshot.cricketStudioScorecardData>;
