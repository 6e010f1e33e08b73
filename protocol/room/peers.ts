import * as v from "valibot";
import { count } from "../texts.ts";
import { peerRecord, shortId } from "./peer-record.ts";
import { requestUpTo } from "./message.ts";

export const peers = {
  requests: {
    /** Pages measure five times a second. */
    voiceActivity: requestUpTo({ times: 100 })(v.object({ peerID: shortId, audioVolume: count(9) })),
  },
  notifications: {
    newPeer: peerRecord,
    /** `isRemoved`: a host has put them out, so their place in a studio's programme is free. Only its maker is told. */
    peerClosed: v.object({ peerId: shortId, isRemoved: v.exactOptional(v.boolean()) }),
    /** How loud somebody is whom not everybody knows. */
    newVoiceActivity: v.object({ peerID: shortId, audioVolume: v.number() }),
    /** How loud all others are who speak, by their peer ids. */
    newVoiceActivities: v.record(shortId, v.number()),
  },
  snapshot: { peers: v.array(peerRecord) },
};
