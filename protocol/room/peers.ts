import * as v from "valibot";
import { peerRecord, shortId } from "./peer-record.ts";
import { requestUpTo } from "./message.ts";

export const peers = {
  requests: {
    /** Pages measure five times a second. */
    voiceActivity: requestUpTo({ times: 100 })(
      v.object({ peerID: shortId, audioVolume: v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(9)) }),
    ),
  },
  notifications: {
    newPeer: peerRecord,
    peerClosed: v.object({ peerId: shortId }),
    newVoiceActivity: v.object({ peerID: shortId, audioVolume: v.number() }),
  },
  snapshot: { peers: v.array(peerRecord) },
};
