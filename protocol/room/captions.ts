import * as v from "valibot";
import { count, shortText } from "../texts.ts";
import { nothing, request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

const reader = v.object({ peerID: shortId });

/** What makes the text: the English model that comes with the platform, another model, or an outside service. */
const captionSource = v.picklist(["english", "model", "service"]);
export type CaptionSource = v.InferOutput<typeof captionSource>;

/** Always one line, as in a transcript the next line is somebody else's. */
const spokenText = v.pipe(
  shortText(5000),
  v.transform((text) => text.replace(/\s+/g, " ")),
);

/** What somebody is saying: the text so far, until `is_final`. An empty one takes it back. */
const said = { id: shortId, text: spokenText, is_final: v.boolean() };

/** Few of them, as everybody whose words are read is told, and what was missed is sent again. */
const rareRequest = requestUpTo({ times: 10 });

export const captions = {
  requests: {
    enableCC: rareRequest(reader, captionSource),
    disableCC: request(reader),
    /** Says that I am back and still read captions, so that the room sends what I have missed. */
    registerCC: rareRequest(reader, captionSource),
    /** How many people read captions, and how many of them hear me. */
    getCCCounts: request(nothing, v.object({ totalCCCount: v.number(), groupCCCount: v.number() })),
    ccSessionState: request(
      v.object({ active: v.boolean(), openStreams: count(100) }),
      v.object({ totalOpenStreams: v.number(), ccEnabled: v.number() }),
    ),
    /** Sends what I say. The answer has the time by the room's clock. */
    sendCC: requestUpTo({ letters: 10_000, times: 300 })(v.object(said), v.object({ time: v.number() })),
  },
  notifications: {
    /** Somebody who hears me reads captions from now on. */
    startCC: nothing,
    stopCC: v.object({ totalCC: v.number() }),
    newCC: v.object({
      ...said,
      peerId: shortId,
      peerName: v.string(),
      time: v.number(),
      /** The reader's group. What a host says to all stands in every group's transcript. */
      group_id: v.nullable(shortId),
    }),
  },
  snapshot: {
    /** Whether somebody who hears me reads captions. */
    isCaptioned: v.boolean(),
  },
};
export interface ReceivedCaption extends v.InferOutput<typeof captions.notifications.newCC> {}
