import * as v from "valibot";
import { nothing, request } from "./message.ts";

const status = v.object({ status: v.boolean() });
const cooldown = { startCooldown: v.optional(v.boolean()) };

/** What hosts allow of groups. */
export const groupFeatures = v.object({
  isBreakoutRoomEnabled: v.boolean(),
  isLockUnlockGroupEnabled: v.boolean(),
  isPrivateVideoEnabled: v.boolean(),
  isPrivateScreenShareEnabled: v.boolean(),
});
export interface GroupFeatures extends v.InferOutput<typeof groupFeatures> {}

/** What hosts allow of groups, and who comes in from the lobby. */
export const groupSwitches = {
  requests: {
    enableBreakoutRoom: request(),
    disableBreakoutRoom: request(nothing, nothing, cooldown),
    updateLockLobbyStatus: request(v.boolean()),
    updateLockUnlockGroupFeatureStatus: request(v.boolean(), nothing, cooldown),
    setPrivateVideoFeatureStatus: request(status),
    setPrivateScreenShareFeatureStatus: request(status),
  },
  notifications: {
    breakoutRoomStatusChanged: status,
    privateVideoFeatureStatusChanged: status,
    privateScreenShareFeatureStatusChanged: status,
    updateLockLobbyStatus: v.boolean(),
    updateLockUnlockGroupFeatureStatus: v.boolean(),
    groupLockFeatureDisabled: v.object({ message: v.string() }),
    /** A game or a break has changed what is allowed. No host has, so pages follow without a word. */
    groupFeaturesChanged: groupFeatures,
  },
  snapshot: {
    ...groupFeatures.entries,
    lockLobby: v.boolean(),
  },
};
