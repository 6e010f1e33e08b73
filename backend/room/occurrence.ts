import * as v from "valibot";

export const visit = v.object({
  peerId: v.string(),
  peerName: v.string(),
  /** The hash of the secret that goes with the id: somebody who takes the id later has another. */
  secretHash: v.optional(v.string(), ""),
  email: v.string(),
  accessCode: v.string(),
  stays: v.array(v.object({ from: v.number(), to: v.nullable(v.number()) })),
  isHost: v.boolean(),
  isCoHost: v.boolean(),
  isWebinarPresenter: v.boolean(),
  isKickedOut: v.boolean(),
  totalHandRaised: v.number(),
});
/** One person at one run of an event, however often they came and went. */
export interface Visit extends v.InferOutput<typeof visit> {}

/** Whether somebody was inside, and didn't only wait at the door. */
export const wasInside = ({ stays }: Pick<Visit, "stays">) => stays.length > 0;

export const occurrence = v.object({ startTime: v.number(), endTime: v.nullable(v.number()), visits: v.array(visit) });
export interface Occurrence extends v.InferOutput<typeof occurrence> {}
