import * as v from "valibot";
import { groupRecord, type GroupRecord } from "./group-record.ts";
import { follow, newsOf } from "./news.ts";
import { shortId } from "./peer-record.ts";

const groupMarks = v.omit(groupRecord, ["peers"]);
export type GroupMarks = v.InferOutput<typeof groupMarks>;

/**
 * What is new in the groups that pages know: of the groups themselves, and the people who have moved, with the group in
 * which they are now, or none. In it they stand behind those who haven't moved, in this order.
 */
export const groupNews = v.object({
  ...newsOf(groupMarks).entries,
  moved: v.array(v.tuple([shortId, v.nullable(shortId)])),
});
export type GroupNews = v.InferOutput<typeof groupNews>;

/** The groups with these news. Applied twice, news change nothing. */
export function followGroups(groups: readonly GroupRecord[], { moved, ...news }: GroupNews): GroupRecord[] {
  const former = new Map(groups.map(({ id, peers }) => [id, peers]));
  const movers = new Set(moved.map(([peerId]) => peerId));
  const came = Map.groupBy(moved, ([, groupId]) => groupId);
  return follow<GroupMarks>(groups, news).map((marks) => {
    const stayed = former.get(marks.id)?.filter((peerId) => !movers.has(peerId)) ?? [];
    return { ...marks, peers: [...stayed, ...(came.get(marks.id) ?? []).map(([peerId]) => peerId)] };
  });
}
