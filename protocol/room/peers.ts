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
    peerClosed: v.object({ peerId: shortId }),
    /** Of somebody whom not all know. */
    newVoiceActivity: v.object({ peerID: shortId, audioVolume: v.number() }),
    /** Of all others who speak, by their peer ids. */
    newVoiceActivities: v.record(shortId, v.number()),
  },
  snapshot: { peers: v.array(peerRecord) },
};
