import * as v from "valibot";
import { shortText } from "../texts.ts";
import { nothing, request } from "./message.ts";
import { shortId } from "./peer-record.ts";

/** With a key one streams. Others get a name in its place, which only plays. */
const streamKey = shortText(100);

/** Each page has a connection for every game. */
export const mostGames = 16;

export const gaming = {
  requests: {
    /** The own one, for who has an account. */
    getGameStreamKey: request(nothing, streamKey),
    /** The former one opens nothing any more. */
    changeGameStreamKey: request(nothing, streamKey),
    /** Answered with the name that plays. */
    startGameStreaming: request(v.object({ streamKey }), streamKey),
    stopGameStreaming: request(),
  },
  notifications: {
    addGameStream: v.object({ peerId: shortId, streamKey }),
    removeGameStream: v.object({ peerId: shortId }),
  },
  /** By the players' peer ids, in the order in which they began. */
  snapshot: { gameStreamersInfo: v.record(shortId, streamKey) },
};
