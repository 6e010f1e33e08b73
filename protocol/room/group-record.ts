import * as v from "valibot";
import { shortId } from "./peer-record.ts";

/** A group of people. `peers` are its members' ids in the order they came. */
export const groupRecord = v.object({
  id: shortId,
  name: v.string(),
  peers: v.array(shortId),
  lockStatus: v.boolean(),
  isAnonymous: v.boolean(),
  isPanelGroup: v.boolean(),
});
export interface GroupRecord extends v.InferOutput<typeof groupRecord> {}

/** Every group request answers with the room's whole list. */
export const groupList = v.array(groupRecord);
