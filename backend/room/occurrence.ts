import * as v from "valibot";

export const visit = v.object({
  peerId: v.string(),
  peerName: v.string(),
  /** See `personKeyOf`. */
  personKey: v.optional(v.string(), ""),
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
/** One page of a person at one run of an event, however often it came and went. */
export interface Visit extends v.InferOutput<typeof visit> {}

/** Whether somebody was inside, and didn't only wait at the door. */
export const wasInside = ({ stays }: Pick<Visit, "stays">) => stays.length > 0;

export const occurrence = v.object({ startTime: v.number(), endTime: v.nullable(v.number()), visits: v.array(visit) });
export interface Occurrence extends v.InferOutput<typeof occurrence> {}

/** Makes one visit of all that each person's pages have made. Time on several pages at once counts once. */
export const visitsByPerson = (visits: readonly Visit[]) =>
  [...Map.groupBy(visits, keyOf).values()].map((pages) => pages.reduce(together)).map(withoutOverlap);

/** A guest is known by their window, which others may use under another name. Earlier versions kept no `personKey`. */
function keyOf({ personKey, accessCode, email, secretHash, peerId, peerName }: Visit) {
  const key = personKey || accessCode || email || secretHash;
  return key === secretHash ? `${key || peerId} ${peerName}` : key;
}

const together = (one: Visit, later: Visit): Visit => ({
  ...later,
  stays: [...one.stays, ...later.stays],
  isHost: one.isHost || later.isHost,
  isCoHost: one.isCoHost || later.isCoHost,
  isWebinarPresenter: one.isWebinarPresenter || later.isWebinarPresenter,
  isKickedOut: one.isKickedOut || later.isKickedOut,
  totalHandRaised: one.totalHandRaised + later.totalHandRaised,
});

function withoutOverlap(visit: Visit): Visit {
  const stays: Visit["stays"] = [];
  for (const { from, to } of visit.stays.toSorted((one, other) => one.from - other.from)) {
    const last = stays.at(-1);
    if (!last || (last.to !== null && last.to < from)) stays.push({ from, to });
    else if (last.to !== null) last.to = to === null ? null : Math.max(last.to, to);
  }
  return { ...visit, stays };
}
