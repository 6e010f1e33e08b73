import * as v from "valibot";
import { shortText } from "../texts.ts";
import { nothing, request } from "./message.ts";
import { shortId } from "./peer-record.ts";

/** The key with which somebody streams. Others get a name in its place, which can only play. */
const streamKey = shortText(100);

/** The most games at a time, as each page has a connection for every one. */
export const mostGames = 16;

export const gaming = {
  requests: {
    /** My own key, if I have an account. */
    getGameStreamKey: request(nothing, streamKey),
    /** Draws another key. The former one opens nothing any more. */
    changeGameStreamKey: request(nothing, streamKey),
    /** Shows my game. The answer has the name under which it plays. */
    startGameStreaming: request(v.object({ streamKey }), streamKey),
    stopGameStreaming: request(),
  },
  notifications: {
    addGameStream: v.object({ peerId: shortId, streamKey }),
    removeGameStream: v.object({ peerId: shortId }),
  },
  /** Names of games by their players' peer ids, in the order in which they began. */
  snapshot: { gameStreamersInfo: v.record(shortId, streamKey) },
};
