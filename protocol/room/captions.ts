import * as v from "valibot";
import { count, shortText } from "../texts.ts";
import { nothing, request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

const reader = v.object({ peerID: shortId });

/** Who makes the text: the English that comes with the platform, another model of its own, or an outside service. */
export const captionSource = v.picklist(["english", "model", "service"]);
export type CaptionSource = v.InferOutput<typeof captionSource>;

/** On one line: in a transcript the next one is somebody else's. */
const spokenText = v.pipe(
  shortText(5000),
  v.transform((text) => text.replace(/\s+/g, " ")),
);

/** What somebody is saying, or has said: the text so far, until `is_final`. An empty one takes it back. */
const said = { id: shortId, text: spokenText, is_final: v.boolean() };

/** Everybody whose words are read is told, and what was missed is told anew. */
const rareRequest = requestUpTo({ times: 10 });

export const captions = {
  requests: {
    enableCC: rareRequest(reader, captionSource),
    disableCC: request(reader),
    /** I am back and still read: the room tells what I have missed. */
    registerCC: rareRequest(reader, captionSource),
    /** How many read, and how many of them hear me. */
    getCCCounts: request(nothing, v.object({ totalCCCount: v.number(), groupCCCount: v.number() })),
    ccSessionState: request(
      v.object({ active: v.boolean(), openStreams: count(100) }),
      v.object({ totalOpenStreams: v.number(), ccEnabled: v.number() }),
    ),
    /** Answered with the time by the room's clock. */
    sendCC: requestUpTo({ letters: 10_000, times: 300 })(v.object(said), v.object({ time: v.number() })),
  },
  notifications: {
    /** Somebody who hears me reads captions. */
    startCC: nothing,
    stopCC: v.object({ totalCC: v.number() }),
    newCC: v.object({
      ...said,
      peerId: shortId,
      peerName: v.string(),
      time: v.number(),
      /** The reader's group: what a host says to all stands in every group's transcript. */
      group_id: v.nullable(shortId),
    }),
  },
  snapshot: {
    /** Somebody who hears me reads captions. */
    isCaptioned: v.boolean(),
  },
};
export interface ReceivedCaption extends v.InferOutput<typeof captions.notifications.newCC> {}
