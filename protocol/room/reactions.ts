import * as v from "valibot";
import { EventKind, ReactionKind } from "../enumerations.ts";
import { nothing, request } from "./message.ts";
import { shortId } from "./peer-record.ts";

/** The sign for each mark on a person's record. */
export const reactionSigns = { isRaiseHand: "✋", isWaveHand: "👋", isUpVote: "👍", isDownVote: "👎" } as const;
export type ReactionFlag = keyof typeof reactionSigns;

/** The mark that `updateReactionsStatus` sets. A raised hand has requests of its own. */
export const flagOfReaction = {
  [ReactionKind.WaveHand]: "isWaveHand",
  [ReactionKind.UpVote]: "isUpVote",
  [ReactionKind.DownVote]: "isDownVote",
} as const satisfies Record<ReactionKind, ReactionFlag>;

/** The name of one person's mark, and of all of them in the room. */
const names: Record<ReactionFlag, { one: string; all: string }> = {
  isRaiseHand: { one: "Hand raised", all: "Raised hands" },
  isWaveHand: { one: "Wave", all: "Waves" },
  isUpVote: { one: "Up-vote", all: "Up-votes" },
  isDownVote: { one: "Down-vote", all: "Down-votes" },
};
/** What votes mean in a webinar, to whoever speaks. */
const webinarNames: Partial<Record<ReactionFlag, string>> = { isUpVote: "Love it", isDownVote: "Slow down" };

export const reactionName = (flag: ReactionFlag, kind: EventKind, number: "one" | "all" = "one") =>
  (kind === EventKind.Webinar && webinarNames[flag]) || names[flag][number];

const reaction = { reactionType: v.enum(ReactionKind), status: v.boolean() };

export const reactions = {
  requests: {
    /** Raises my hand. The answer has the moment that counts. */
    raiseHand: request(nothing, v.number()),
    downHand: request(),
    updateReactionsStatus: request(v.object(reaction)),
    lowerAllHands: request(),
    lowerAllWaveHands: request(),
    lowerAllUpVotes: request(),
    lowerAllDownVotes: request(),
    clearAllReactions: request(),
  },
  notifications: {
    peerRaiseHandChanged: v.object({ peerId: shortId, mode: v.boolean(), raisedAt: v.optional(v.number()) }),
    peerReactionChanged: v.object({ peerId: shortId, ...reaction }),
    /** The number of new marks of each kind, for people who may not know whose they are. */
    audienceReactions: v.record(v.string(), v.number()),
    lowerAllHands: nothing,
    lowerAllWaveHands: nothing,
    lowerAllUpVotes: nothing,
    lowerAllDownVotes: nothing,
    clearAllReactions: nothing,
  },
  snapshot: {},
};
